import { constanObject } from '@/core/addresses'
import { listOf, same } from '@/core/compare'
import { checkFeature } from '@/core/config'
import { webRequestObject } from '@/core/requests'
import { CachedList } from '@/shared/device/lists/cachedList'
import type { Operand, SearchColumn } from './builderQuery'

const columnList = (
  table: 'elasticSearchConfig' | 'elasticSearchTaskConfig',
  url: 'advancedSearchConfig' | 'advancedSearchTaskConfig',
) =>
  new CachedList<SearchColumn[]>(table, async (options) => {
    const { data } = await webRequestObject.postRequest<{ data: SearchColumn[] }>(
      'GET',
      constanObject[url],
      null,
      101,
      options,
    )
    return listOf(data)
  })

const incidentColumns = columnList('elasticSearchConfig', 'advancedSearchConfig')
const tasksColumns = columnList('elasticSearchTaskConfig', 'advancedSearchTaskConfig')

/** What incidents can be searched by; the device keeps it. */
export const searchColumns = () => incidentColumns.get()

/** The same of tasks. */
export const taskColumns = () => tasksColumns.get()

/** The column of a condition: the same field may be offered in several ways. */
export const columnOf = (columns: readonly SearchColumn[], { colName, fieldtype }: Operand) =>
  columns.find((column) => column.column === colName && same(column.fieldtype, fieldtype))

export const choicesOf = (column: SearchColumn | undefined) => listOf(column?.values)

/** The directories that have the names behind the ids of some columns. */
export const directoryBehind: Record<string, 'venue' | 'staff' | undefined> = {
  siteId: 'venue',
  incidentReporterId: 'staff',
  userLinkedId: 'staff',
  taskAssignedById: 'staff',
  taskAssignedToId: 'staff',
}

/** The directory that a column's values are chosen from, unless the deployment has a list for it. */
export const directoryOf = (column: SearchColumn | undefined) =>
  column && (checkFeature('upgrade_dropdown_v2') || !choicesOf(column).length)
    ? directoryBehind[column.column]
    : undefined
