import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { dataBaseObj } from '@/core/tables'
import type { ColumnState } from '@/elements/grid/column'
import {
  getIncidentColumnDefination,
  incidentColumns,
  type IncidentColumnDefinition,
} from '@/shared/search/rows/columns'
import { getSharedService } from '@/shared/device/store/itemStore'
import { ratings, type Rating } from '../category'

/** A column as somebody's order names it, in the item store. */
interface OrderEntry {
  id: Id | undefined
  type: string
  hidden: boolean | undefined
}

/** The spelling is that of the orders that are stored already. */
const ORDER = 'IncidentColoumnOrder'

/** Columns made from questions on this device have no number of their own. */
const entryOf = ({ field, hidden }: IncidentColumnDefinition): OrderEntry => ({
  id: field.id ?? field.question_id,
  type: field.type,
  hidden,
})

/** Takes from the columns what each wish names, in the order of the wishes. */
function taken<Wish>(
  columns: readonly IncidentColumnDefinition[],
  wishes: readonly Wish[],
  fits: (column: IncidentColumnDefinition, wish: Wish) => boolean,
  hidden: (wish: Wish) => boolean | undefined,
) {
  const left = [...columns]
  const found = wishes.flatMap((wish) => {
    const place = left.findIndex((column) => fits(column, wish))
    return place < 0 ? [] : left.splice(place, 1).map((column) => ({ ...column, hidden: hidden(wish) }))
  })
  return { found, left }
}

/** The columns in somebody's order, with those that it doesn't name behind. */
export function inOrder(columns: readonly IncidentColumnDefinition[], order: readonly OrderEntry[]) {
  const fits = (column: IncidentColumnDefinition, { id, type }: OrderEntry) =>
    same(entryOf(column).id, id) && same(column.field.type, type)
  const { found, left } = taken(columns, order, fits, ({ hidden }) => hidden)
  return [...found, ...left]
}

const cached = () => dataBaseObj.firstRow<IncidentColumnDefinition[]>('incidentColumnInfo')
/** A device without room for them asks for them anew the next time. */
const cache = (columns: IncidentColumnDefinition[]) =>
  dataBaseObj
    .replaceDocuments({ incidentColumnInfo: columns })
    .catch(() => dataBaseObj.deleteTableData('incidentColumnInfo'))

/** The order that the person chose, on whatever device. */
async function storedOrder(): Promise<OrderEntry[]> {
  const answer = await getSharedService()?.getItem({ id: keys.get('userId') })
  const { order } = (answer?.data.get?.payload ?? {}) as { order?: unknown }
  return Array.isArray(order) ? (order as OrderEntry[]) : []
}

/** The columns of the list of all incidents as the person arranged them. */
export async function ownColumns(signal?: AbortSignal): Promise<IncidentColumnDefinition[]> {
  const known = await cached()
  if (known?.length) return incidentColumns(known)
  // Nobody goes without columns because their order can't be had; it is asked for again the next time.
  const [configured, order] = await Promise.all([
    getIncidentColumnDefination(signal),
    storedOrder().catch(() => undefined),
  ])
  const columns = inOrder(await incidentColumns(configured), order ?? [])
  if (order && columns.length) await cache(columns)
  return columns
}

/** The columns of a category's list, which nobody arranges for later. */
export async function categoryColumns(
  rating: Rating | undefined,
  signal?: AbortSignal,
): Promise<IncidentColumnDefinition[]> {
  const columns = await incidentColumns(await getIncidentColumnDefination(signal))
  // The category would be the same in every row.
  const hidden = new Map<string, boolean>([
    ['category', true],
    ...ratings.map((one) => [one, one !== rating] as const),
  ])
  return columns.map((column) => ({ ...column, hidden: hidden.get(column.field.path) ?? column.hidden }))
}

let saving = Promise.resolve()

/** Keeps the columns as the grid shows them now: at once on this device, and for the others in the item store. */
export function saveColumns(states: readonly ColumnState[]): Promise<void> {
  // A later change must not be overtaken by an earlier one.
  const save = async () => {
    const fits = ({ field }: IncidentColumnDefinition, { colId }: ColumnState) => field.path === colId
    const { found } = taken(await ownColumns(), states, fits, ({ hide }) => hide)
    await cache(found)
    const input = { key: keys.get('userId'), type: ORDER, payload: { order: found.map(entryOf) } }
    await getSharedService()?.putItem({ input })
  }
  const saved = saving.then(save)
  saving = saved.catch(() => {})
  return saved
}

/** Goes back to the organisation's own order. */
export async function resetColumns(): Promise<void> {
  await saving
  await getSharedService()?.deleteItem({ id: keys.get('userId') })
  await cache([])
}
