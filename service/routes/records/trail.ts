/*
 * Turns the stored changes of a record into entries for display: the kind of a change picks its
 * text and colour. The creation comes from the record itself, not from record_trail, and closes
 * the list as its oldest entry.
 */
import { readMoment, shownDate } from '../../../src/core/dates'
import type { RecordChange } from '../../data/recordTrail'
import type { Store } from '../../store'
import { fullName } from '../../texts'

/** A change as trails show it. */
export const trailEntry = (status: string, colour: string, user: string, added: string) => ({
  status,
  colour,
  user,
  time: readMoment(added)!.format('HH:mm'),
  date_changed: shownDate(added),
})

export const calm = '#5b6b79'

/** Who did what with a record since somebody made it, the newest first. Its module says how a status is shown. */
export function changesOf(
  store: Store,
  module: number,
  record: { id: number; created: string; created_by: number },
  statusOf: (id: number) => readonly [text: string, colour: string],
) {
  // The inner join drops a change whose user no longer exists.
  const changes = store.all<Required<RecordChange> & { user: string }>(
    `SELECT record_trail.*, ${fullName} AS user FROM record_trail JOIN users ON users.id = user_id
     WHERE module = ? AND record_id = ? ORDER BY record_trail.id DESC`,
    [module, record.id],
  )
  const { name } = store.one<{ name: string }>(`SELECT ${fullName} AS name FROM users WHERE id = ?`, [
    record.created_by,
  ])!
  // Keyed by the stored kind of a change; a kind without a function here would make the mapping
  // below throw, so a new kind needs its own line.
  const told = {
    status: (value: unknown) => statusOf(Number(value)),
    answers: () => ['Answers saved', calm] as const,
    changed: (value: unknown) => [`Changed: ${value}`, calm] as const,
  }
  return [
    ...changes.map(({ kind, value, user, added }) => {
      const [text, colour] = told[kind](value)
      return trailEntry(text, colour, user, added)
    }),
    trailEntry('Added', calm, name, record.created),
  ]
}
