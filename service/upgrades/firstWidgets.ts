import type { Store } from '../store'
import { incidentStatuses, OVERDUE, taskStatus } from '../data/fixed/choices'

export const after = ['widgets']
export const always = true

/** By their numbers in widgets, of whatever kind of record. */
const categories = { type: 1, incidentStatus: 2, taskStatus: 7, venue: 37 }

/** Lets widgets made until 2.0 count what was missing from them. */
export function upgrade(store: Store): void {
  // As people were given them: a form puts the filter first.
  const isUnchanged = `definition LIKE '{"builder"%'`
  const counts = (...by: number[]) => `module IS NOT NULL AND definition ->> 'category' IN (${by.join()})`
  const count = (options: number[], where: string) =>
    store.run(`UPDATE widgets SET definition = json_set(definition, '$.specific', json(?)) WHERE ${where}`, [
      JSON.stringify(options.map(String)),
    ])

  store.run(
    `UPDATE widgets SET definition = json_remove(definition, '$.specific')
     WHERE ${isUnchanged} AND ${counts(categories.type, categories.venue)}`,
  )
  const statuses = incidentStatuses.map(({ id_it }) => id_it)
  count(statuses, `${isUnchanged} AND ${counts(categories.incidentStatus)}`)
  // Overdue tasks were counted as assigned or in progress.
  const { assigned, inProgress, completed } = taskStatus
  const earlier = [assigned, inProgress, completed]
  const hasAll = `(SELECT count(*) FROM json_each(definition, '$.specific') WHERE value IN ('${earlier.join("','")}')) = 3`
  count([...earlier, OVERDUE], `(${isUnchanged} OR ${hasAll}) AND ${counts(categories.taskStatus)}`)
}
