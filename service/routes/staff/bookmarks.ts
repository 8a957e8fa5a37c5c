/*
 * Collects one person's starred messages and bookmarks with a single query and prepares them for
 * display. Rights are applied in two stages: conditions inside the query leave out messages and
 * incidents that the person may not see, and the loop afterwards drops the other kinds when their
 * module may not be viewed.
 */
import { shownTime } from '../../../src/core/dates'
import { modules } from '../../../src/core/modules'
import { visibleIncidents } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { mailbox, stillSeen } from '../messages/detail'

/** Where bookmarked things are kept, and the module that shows them. */
const resources = {
  document: [modules.documentsLibrary, 'Document'],
  faq: [modules.faqManager, 'Question'],
  news: [modules.newsManager, 'News'],
  video: [modules.videoGalleryManager, 'Video'],
  link: [modules.linksManager, 'Link'],
} as const

interface Row {
  message_type: string
  message_id: number
  /**
   * Null for an incident whose type is not found, since the subquery for its name then gives
   * nothing.
   */
  message_subject: string | null
  message_date: string
  ref: string
}

/** All that somebody bookmarked and may still see, the newest first. */
export function ownBookmarks(store: Store, user: SignedIn) {
  const incidents = visibleIncidents(store, user)
  const messages = stillSeen(store, user)
  // The values follow the question marks from top to bottom: those of the message condition, the
  // user's id for resources, offenders and incidents, then those of the incident condition. Moving
  // a SELECT means moving its values too.
  const rows = store.all<Row>(
    `SELECT 'inmail' AS message_type, id AS message_id, subject AS message_subject, date AS message_date, '' AS ref
     FROM ${mailbox(user)} WHERE starred = 1 AND ${messages.sql}
     UNION ALL SELECT kind, resources.id, title, added, '' FROM bookmarks
     JOIN resources USING (kind) WHERE resources.id = record_id AND user_id = ?
     UNION ALL SELECT kind, id, trim(first_name || ' ' || last_name), updated, '' FROM bookmarks
     JOIN offenders ON id = record_id WHERE kind = 'offender' AND user_id = ?
     UNION ALL SELECT 'incident', id, (SELECT name FROM types WHERE id = type_id), date, reference FROM incidents
     WHERE id IN (SELECT record_id FROM bookmarks WHERE kind = 'incident' AND user_id = ?) AND ${incidents.sql}
     ORDER BY message_date DESC`,
    [...messages.values, user.id, user.id, user.id, ...incidents.values],
  )
  return rows.flatMap((row) => {
    const [module_id, display_message_type] = kindOf(row.message_type)
    if (!isChecked(row.message_type) && !user.may(module_id, 'view')) return []
    // Dates are put into their shown form only here, because the query sorts by the stored ones.
    return { ...row, module_id, display_message_type, message_date: shownTime(row.message_date) }
  })
}

/** Who may see messages and incidents differs from one to the next, and was asked with them. */
const isChecked = (type: string) => type === 'inmail' || type === 'incident'

function kindOf(type: string): readonly [module: number, name: string] {
  if (type === 'inmail') return [modules.inMail, 'Message']
  if (type === 'incident') return [modules.incidentReport, 'Incident']
  if (type === 'offender') return [modules.offender, 'Offender']
  // Each kind of resource that can be bookmarked needs an entry in resources: ownBookmarks takes
  // the result apart and would throw on undefined.
  return resources[type as keyof typeof resources]
}
