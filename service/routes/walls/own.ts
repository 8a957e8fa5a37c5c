/*
 * Lists what one person did, newest first, in pages of 50. A single query unites incidents,
 * trails, notes and sent messages into rows of the same shape, and the filters for module and
 * place are laid around it. The rows are then given module names, plain text and times for
 * display.
 */
import { shownTime } from '../../../src/core/dates'
import { modules } from '../../../src/core/modules'
import { everything } from '../../clauses'
import { pageOf } from '../../conditions'
import { incidentStatus } from '../../data/fixed/choices'
import { moduleNames } from '../../data/fixed/menu'
import { isAlert } from '../../data/messages/send'
import { all, among, venuesAt, type Search } from '../../registers'
import { originOf, type Asked } from '../../server'
import type { Store } from '../../store'
import { plain } from '../../texts'
import { sentTime } from '../../times'
import { atVenues } from '../incidents/list'
import { idsIn } from './wall'

const { incidentReport, taskCheckLists, inMail, alertNotification } = modules

/**
 * The argument is a piece of SQL, such as a column name, and not a value. Where no incident has
 * that id the result is null, which ownActivity turns into an empty string.
 */
const incident = (id: string) => `(SELECT reference FROM incidents WHERE id = ${id})`

/** All that somebody did, each kind with the same columns. Reminders of tasks and notes go out by themselves. */
const done = `
  SELECT reference AS ref, id AS item_id, ${incidentReport} AS module, 'Reported: ' || coalesce(nullif(title, ''), (SELECT name FROM types WHERE id = type_id), '') AS text, created AS time
    FROM incidents WHERE reporter_id = :user AND status <> ${incidentStatus.draft}
  UNION ALL SELECT ${incident('incident_id')}, incident_id, ${incidentReport}, 'Changed the ' || CASE
      WHEN kind = 'recovery' THEN 'civil recovery' WHEN kind IN ('link', 'unlink') THEN 'linked incidents' ELSE kind END, added
    FROM incident_trail WHERE user_id = :user
  UNION ALL SELECT CASE module WHEN ${taskCheckLists} THEN (SELECT reference FROM tasks WHERE id = record_id)
      ELSE (SELECT title FROM bridges WHERE id = record_id) END,
    record_id, module, CASE kind WHEN 'answers' THEN 'Saved answers' WHEN 'changed' THEN 'Changed the ' || value ELSE 'Changed the status' END,
    added FROM record_trail WHERE user_id = :user
  UNION ALL SELECT iif(module = ${incidentReport}, ${incident('record_id')}, ''), record_id, module, 'Added a note: ' || text, added
    FROM comms_notes WHERE author_id = :user
  UNION ALL SELECT '', id, iif(type = 'inmail', ${inMail}, ${alertNotification}), 'Sent: ' || subject, date
    FROM messages WHERE sender_id = :user AND is_draft = 0 AND (type = 'inmail' OR ${isAlert}) AND date <= :now
      AND ifnull(module, 0) <> ${taskCheckLists} AND NOT EXISTS (SELECT 1 FROM comms_notes WHERE reminder_id = messages.id)`

/**
 * Flattens the sections into one table from module number to name, taking the first entry of each
 * module's list. A module that stands in two sections keeps the name from the later one.
 */
const names: Record<number, string | undefined> = Object.fromEntries(
  Object.values(moduleNames).flatMap((section) =>
    Object.entries(section).map(([module, [name]]) => [Number(module), name]),
  ),
)

const PAGE = 50

/**
 * A row of the united query. SQL takes the column names from the first SELECT and matches the rest
 * by position, so every branch must keep this order: ref, item_id, module, text, time.
 */
interface Activity {
  ref: string | null
  item_id: number
  module: number
  text: string
  time: string
}

/** A page of what somebody did lately, the latest first. */
export function ownActivity(store: Store, request: Asked) {
  const { user, url, input } = request
  const search = (input.search ?? {}) as Search
  // The places may come under either of two names, and the first one is preferred when both are
  // sent.
  const venues = venuesAt({
    ...search,
    country: idsIn(search.country ?? search.countrySelect, 'id_cnt'),
    region: idsIn(search.region ?? search.selectedregion, 'id_rgs'),
    zone: idsIn(search.zone ?? search.selectedzone, 'pk_zone'),
    venue: idsIn(search.venue ?? search.selectedvanue, 'id'),
  })
  const there = atVenues(venues)
  // A place filter leaves only rows of the incident module, since their item_id can be looked up
  // in incidents. That includes changes and notes, which carry the incident's id too. The
  // comparison with everything is by identity, so it depends on venuesAt returning that very
  // object when no place is chosen.
  const { sql, values } = all(
    among('module', idsIn(search.moduleSelect, 'Id')),
    venues === everything
      ? everything
      : {
          sql: `module = ${incidentReport} AND EXISTS (SELECT 1 FROM incidents WHERE id = item_id AND ${there.sql})`,
          values: there.values,
        },
  )
  const page = pageOf(input)
  // The user and the time are written into the text, so that only positional placeholders remain
  // for the values. The time bound hides messages dated in the future until they are due. One row
  // more than a page is read: page 3 skips 100 rows and reads up to 51. The item_id settles the
  // order of rows with the same time.
  const found = store.all<Activity>(
    `SELECT * FROM (${done.replaceAll(':user', String(Number(user.id))).replaceAll(':now', `'${sentTime(new Date())}'`)})
     WHERE ${sql} ORDER BY time DESC, item_id DESC LIMIT ? OFFSET ?`,
    [...values, PAGE + 1, (page - 1) * PAGE],
  )
  // The extra row only tells that another page follows and is cut off here. With exactly 50 rows
  // found, there is no next address.
  return {
    data: found.slice(0, PAGE).map(({ ref, item_id, module, text, time }) => ({
      ref: ref ?? '',
      item_id,
      module_id: module,
      module_name: names[module] ?? '',
      text: plain(text),
      time: shownTime(time),
    })),
    next_page_url: found.length > PAGE ? `${originOf(request)}${url.split('?')[0]}?page=${page + 1}` : null,
  }
}
