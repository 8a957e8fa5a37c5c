import { promisifyRequest } from 'idb-keyval'
import { device } from '@/core/device/store'
import type { Queue, Tables } from './queue'
import type { ReportRow } from './types'

/** What only the sending of a report needs: its larger answers, its signature, what its form held. */
type Rest = Pick<ReportRow, 'json_data' | 'state'>

const LARGE = 500
/**
 * The report's own id goes with them: without it the server refuses what a page of a build until 2.0, which knows of the
 * table alone, would send of the report.
 */
const isApart = ([name, value]: [string, unknown]) =>
  name === 'incidentTempId' || (typeof value === 'object' && JSON.stringify(value).length > LARGE)

/**
 * Keeps the larger part of each report beside the table, which is written anew with every change: hundreds may wait,
 * each with a signature.
 */
export function setApart(queue: Queue, before: Tables): void {
  queue.createIncidentRequest = queue.createIncidentRequest.map((row) => {
    if (row.rest) return row
    const { state, json_data, ...others } = row
    const rest = `report rest ${row.temp_id} ${row.written}`
    const part = (apart: boolean) =>
      Object.fromEntries(Object.entries(json_data).filter((member) => isApart(member) === apart))
    queue.keep(rest, { state, json_data: part(true) })
    return { ...others, json_data: part(false) as unknown as ReportRow['json_data'], rest }
  })
  const kept = new Set(queue.createIncidentRequest.map(({ rest }) => rest))
  for (const { rest } of before.createIncidentRequest) if (rest && !kept.has(rest)) queue.drop(rest)
}

/** The rows with all that was set apart, without those that were sent or written anew meanwhile. */
export function wholeRows(rows: ReportRow[]): Promise<ReportRow[]> {
  return device('readonly', async (store) => {
    const rests = await Promise.all(
      rows.map(({ json_data, rest }) =>
        rest ? promisifyRequest<Rest | undefined>(store.get(rest)) : { json_data },
      ),
    )
    return rows.flatMap((row, index) => {
      const rest = rests[index]
      return rest ? [{ ...row, ...rest, json_data: { ...rest.json_data, ...row.json_data } }] : []
    })
  })
}
