import { modules } from '../../../src/core/modules'
import type { Store } from '../../store'
import { levels } from '../fixed/levels'
import { sendMessage } from './send'

interface Told {
  org_id: number
  reference: string
  title: string
  created: string
  reporter_id: number
  category_id: number
  venue_id: number | null
  type: string | null
  venue: string | null
}

/** Codes with which somebody sees the incidents of a category. */
const SEEING = '1, 2, 3, 7'

/** Puts a new incident on the walls of its venue's people and the control room, as far as they may see it. */
export function tellOfReport(store: Store, incident: number): void {
  const { org_id, reference, title, created, reporter_id, category_id, venue_id, type, venue } =
    store.one<Told>(
      `SELECT incidents.*, (SELECT name FROM types WHERE id = type_id) AS type,
         ifnull((SELECT name FROM venues WHERE id = venue_id), place) AS venue FROM incidents WHERE id = ?`,
      [incident],
    )!
  const there = 'id IN (SELECT user_id FROM staff_venues WHERE venue_id = :venue_id)'
  const readers = store.all<{ id: number }>(
    `SELECT id FROM users WHERE org_id = :org_id AND active = 1 AND (access_level = ${levels.controlRoom.id} OR ${there})
       AND (${there} OR ifnull(user_config ->> 'restrict_accessto_venues', 0) <> 1)
       AND ifnull(permissions ->> :category, permissions ->> :module) IN (${SEEING})`,
    {
      org_id,
      venue_id,
      category: `$."${modules.incidentReport}.${Number(category_id)}"`,
      module: `$."${modules.incidentReport}"`,
    },
  )
  const message = {
    org_id,
    type: 'report' as const,
    sender_id: reporter_id,
    date: created,
    subject: [type ?? title, venue].filter(Boolean).join(', '),
    content: [reference, title].filter(Boolean).join(' '),
    module: modules.incidentReport,
    record_id: incident,
  }
  const id = sendMessage(
    store,
    message,
    readers.map((reader) => reader.id),
  )
  store.run('UPDATE message_copies SET read = 1 WHERE message_id = ?', [id])
}
