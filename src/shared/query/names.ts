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
  private readonly known: Record<string, string | undefined> = {}

  constructor(private readonly columns: () => readonly SearchColumn[]) {
    return reactive(this) as this
  }

  /** Something is said for each id, also while its name is on its way. */
  of(operand: Operand): string {
    return this.named(operand) ?? 'unknown'
  }

  add(column: string, { id, label }: Named): void {
    this.known[key(column, id)] = label.trim()
  }

  /** Asks for the names that are not known yet, once for all of a column. */
  async learn(query: Partial<BuilderQuery>): Promise<void> {
    const unknown = new Map<string, Id[]>()
    for (const { operand } of joinedOperands(query)) {
      const { colName, fieldtype, value } = operand
      if (!['2', '8'].includes(String(fieldtype)) || value === '' || this.named(operand)) continue
      unknown.set(colName, [...(unknown.get(colName) ?? []), value])
    }
    await Promise.all([...unknown].map(([column, ids]) => this.ask(column, ids)))
  }

  private named(operand: Operand): string | undefined {
    const listed = choicesOf(columnOf(this.columns(), operand)).find(({ id }) => same(id, operand.value))
    return listed?.label ?? this.known[key(operand.colName, operand.value)]
  }

  private async ask(column: string, ids: Id[]): Promise<void> {
    for (const id of ids) this.add(column, { id, label: '…' })
    const directory = directoryOf(column)
    const find = directory ? directories[directory] : others[column]
    try {
      const found = (await find?.(ids)) ?? []
      for (const id of ids)
        this.add(column, found.find((one) => same(one.id, id)) ?? { id, label: 'unknown' })
    } catch {
      // The search works without the names; they are asked for again with its next change.
      for (const id of ids) delete this.known[key(column, id)]
    }
  }
}

const key = (column: string, id: Id) => `${column} ${id}`
