/*
 * Lists the calendar's events for people who write incident reports, and records which event a
 * report belongs to. Both ways go through eventsFor(), so an event can be linked only by somebody
 * who would also find it in the list.
 */
import { modules } from '../../src/core/modules'
import { addDays } from '../../src/shared/time/calendar/days'
import { receiveForm } from '../receivedForms'
import { Refusal } from '../refusal'
import { visibleVenues } from '../rights'
import type { Service, With } from '../server'
import type { SignedIn } from '../sessions'
import { dayIn } from './calendar/times'

/** Events to which an incident may belong. */
export default function routes(app: Service): void {
  const { store } = app

  /** Those that somebody may link: at the venues that they see, or everywhere. */
  function eventsFor(user: SignedIn, test: string, values: (string | number)[]) {
    // Either right is enough; only people with neither are refused.
    if (!user.may(modules.incidentReport, 'add') && !user.may(modules.incidentReport, 'edit')) {
      throw new Refusal(403, 'You are not allowed to write incident reports.')
    }
    const visible = visibleVenues(store, user)
    // The test becomes part of the SQL, so callers pass fixed conditions and put input into the
    // values. Those come last because their placeholders do.
    return store.all(
      `SELECT events.id, start AS startdate_cal, end AS enddate_cal, title AS title_cal, venues.name AS venue_name
       FROM events LEFT JOIN venues ON venues.id = venue_id
       WHERE events.org_id = ? AND (venue_id IS NULL OR ${visible.sql}) AND ${test} ORDER BY start, events.id`,
      [user.organisation, ...visible.values, ...values],
    )
  }

  // The last day counts in full: up to 5 March means a start before 6 March.
  app.post<With<'from' | 'to'>>('/api/v1/getevents/:from/:to', async ({ user, params }) => ({
    data: eventsFor(user, 'start >= ? AND start < ?', [dayIn(params.from), addDays(dayIn(params.to), 1)]),
  }))

  // Unlinking stores a row with 0 instead of removing one.
  for (const [path, linked] of [
    ['Link_the_events', 1],
    ['unLink_the_events', 0],
  ] as const) {
    app.post<With<'report' | 'event'>>(`/api/v1/${path}/:report/:event`, async (request) =>
      receiveForm(store, request, undefined, () => {
        const { user, params } = request
        const event = Number(params.event) || 0
        if (!eventsFor(user, 'events.id = ?', [event]).length) {
          throw new Refusal(404, 'This event is no longer in the calendar.')
        }
        // The report itself may arrive much later.
        store.run(
          'INSERT OR REPLACE INTO report_events (user_id, temporary_id, event_id, linked) VALUES (?, ?, ?, ?)',
          [user.id, params.report, event, linked],
        )
        return { data: true }
      }),
    )
  }
}
