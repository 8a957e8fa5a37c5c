import { reactive } from 'vue'
import { same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import type { Id } from '@/core/ids'
import { staffUtilService } from '@/shared/directory/staff'
import { venueService } from '@/shared/directory/venues'
import { venueAreas } from '@/shared/lists/venueAreas'
import { joinedOperands, type BuilderQuery, type Operand, type SearchColumn } from './builderQuery'
import { choicesOf, columnOf, directoryOf } from './columns'

interface Named {
  id: Id
  label: string
}

const directories = {
  venue: async (ids: Id[]): Promise<Named[]> =>
    (await venueService.getVenuesById(ids)).map(({ id, venue_name }) => ({ id, label: venue_name ?? '' })),
  staff: async (ids: Id[]): Promise<Named[]> =>
    (await staffUtilService.getStaffsById(ids)).map(({ id, name }) => ({ id, label: name })),
}

interface Categories {
  category?: { pk_incident_category: Id; name: string }[]
}

/** Where names come from that a column doesn't list. */
const others: Record<string, ((ids: Id[]) => Promise<Named[]>) | undefined> = {
  incidentCategoryId: async () =>
    (configuration.get<Categories>('reportCategories')?.category ?? []).map((category) => ({
      id: category.pk_incident_category,
      label: category.name,
    })),
  products: async () =>
    (await venueAreas.get()).map(({ id_vna, title_vna }) => ({ id: id_vna, label: title_vna })),
}

/** The names that the ids in conditions stand for. */
export class ValueNames {
  /** Some are still on their way. */
  asking = false
  private readonly known: Record<string, string | undefined> = {}

  constructor(private readonly columns: () => readonly SearchColumn[]) {
    return reactive(this) as this
  }

  of(operand: Operand): string | undefined {
    const listed = choicesOf(columnOf(this.columns(), operand)).find(({ id }) => same(id, operand.value))
    return listed?.label ?? this.known[key(operand.colName, operand.value)]
  }

  add(column: string, { id, label }: Named): void {
    this.known[key(column, id)] = label.trim()
  }

  /** Asks for the names that are not known yet, those of one column together. */
  async learn(query: Partial<BuilderQuery>): Promise<void> {
    const unknown = new Map<string, Id[]>()
    for (const { operand } of joinedOperands(query)) {
      const { colName, fieldtype, value } = operand
      if (!['2', '8'].includes(String(fieldtype)) || value === '' || this.of(operand) !== undefined) continue
      unknown.set(colName, [...(unknown.get(colName) ?? []), value])
    }
    if (!unknown.size) return
    this.asking = true
    // A name that doesn't come leaves the others and the search as they are.
    await Promise.allSettled([...unknown].map(([column, ids]) => this.ask(column, ids)))
    this.asking = false
  }

  private async ask(column: string, ids: Id[]): Promise<void> {
    const directory = directoryOf(column)
    const find = directory ? directories[directory] : others[column]
    for (const one of (await find?.(ids)) ?? []) this.add(column, one)
  }
}

const key = (column: string, id: Id) => `${column} ${id}`
