import { reactive } from 'vue'
import { same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import type { Id } from '@/core/ids'
import { staffUtilService } from '@/shared/directory/staff'
import { venueService } from '@/shared/directory/venues'
import { venueAreas } from '@/shared/device/lists/venueAreas'
import { joinedOperands, type BuilderQuery, type Operand, type SearchColumn } from './builderQuery'
import { choicesOf, columnOf, directoryBehind } from './columns'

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

const key = (column: string, id: Id) => `${column} ${id}`

/** Names that somebody has seen on this page already, by column and id. */
const known = reactive<Record<string, string | undefined>>({})

export function addName(column: string, { id, label }: Named): void {
  known[key(column, id)] = label.trim()
}

function named(columns: readonly SearchColumn[], operand: Operand): string | undefined {
  const listed = choicesOf(columnOf(columns, operand)).find(({ id }) => same(id, operand.value))
  return listed?.label ?? known[key(operand.colName, operand.value)]
}

/** What the id in a condition stands for; something is said also while its name is on its way. */
export const nameIn = (columns: readonly SearchColumn[], operand: Operand) =>
  named(columns, operand) ?? 'unknown'

/** Asks for the names that are not known yet, once for all of a column. */
export async function learnNames(
  columns: readonly SearchColumn[],
  query: Partial<BuilderQuery>,
): Promise<void> {
  const unknown = new Map<string, Id[]>()
  for (const { operand } of joinedOperands(query)) {
    const { colName, fieldtype, value } = operand
    if (!['2', '8'].includes(String(fieldtype)) || value === '' || named(columns, operand)) continue
    unknown.set(colName, [...(unknown.get(colName) ?? []), value])
  }
  await Promise.all([...unknown].map(([column, ids]) => ask(column, ids)))
}

async function ask(column: string, ids: Id[]): Promise<void> {
  for (const id of ids) addName(column, { id, label: '…' })
  const directory = directoryBehind[column]
  const find = directory ? directories[directory] : others[column]
  try {
    const found = (await find?.(ids)) ?? []
    for (const id of ids) addName(column, found.find((one) => same(one.id, id)) ?? { id, label: 'unknown' })
  } catch {
    // The search works without the names; they are asked for again with its next change.
    for (const id of ids) delete known[key(column, id)]
  }
}
