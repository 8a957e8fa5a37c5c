import { visibleIncidents } from '../../../rights'
import type { DetailPart } from '../details'

/** The incidents before and after it in the order of lists, among those that this person may see; 0 where there is none. */
const neighbours: DetailPart = ({ store, user, incident: { id, date } }) => {
  const { sql, values } = visibleIncidents(store, user)
  const first = (test: string, order: string) =>
    store.one<{ id: number }>(`SELECT id FROM incidents WHERE ${sql} AND ${test} ORDER BY ${order} LIMIT 1`, [
      ...values,
      date,
      date,
      id,
    ])?.id ?? 0
  return {
    link: {
      previous: first('date >= ? AND (date > ? OR id < ?)', 'date, id DESC'),
      next: first('date <= ? AND (date < ? OR id > ?)', 'date DESC, id'),
    },
  }
}
export default neighbours
