/*
 * Reads and writes working hours, both the dated ones in working_hours and the usual ones per
 * weekday in default_hours, and gathers the other entries of a calendar. Each route first turns
 * the person in the request into a permitted id: shown for reading, writable for changing, both
 * built on colleague. own and placeOfWork add checks on an existing row and on the venue. Forms
 * that create or change something run inside receiveForm, while the two delete routes for single
 * rows work directly.
 */
import { modules } from '../../src/core/modules'
import { addDays, weekdays } from '../../src/shared/time/calendar/days'
import { withChanges } from '../changes'
import { enterUsualHours, usualHours, type Hours } from '../data/workingHours'
import { receiveForm } from '../receivedForms'
import { declined, Refusal } from '../refusal'
import { colleagueId } from '../rights'
import type { Service, With } from '../server'
import type { SignedIn } from '../sessions'
import { entriesOf, mayChangeHours, workEntry } from './calendar/entries'
import { dayIn, filledDays, momentsIn, timesIn, windowIn } from './calendar/times'

/** When people work, usually and on each day, and what else their calendars show. */
export default function routes(app: Service): void {
  const { store } = app

  app.post<With<'staff'>>('/api/v1/getstaffvenue/:staff', async ({ user, params }) => ({
    data: store.all(
      `SELECT id, name FROM staff_venues JOIN venues ON id = venue_id WHERE user_id = ? AND active = 1 ORDER BY name`,
      [shown(user, params.staff)],
    ),
  }))

  app.post('/api/v1/getallevents', async ({ user, input }) => {
    const window = windowIn(input.starttime, input.endtime)
    return entriesOf(store, user, shown(user, input.userid), window, input)
  })

  app.post<With<'staff' | 'start' | 'end'>>('/api/v1/default_view/:staff/:start/:end', async (request) => {
    const { user, params } = request
    user.must(modules.work, 'open')
    user.must(modules.work, 'view')
    const { first, after } = windowIn(params.start, params.end)
    // The first morning may belong to the night before.
    const hours = usualHours(store, shown(user, params.staff), addDays(first, -1), after)
    // The days are compared as text. With first at 2030-05-06, hours ending '2030-05-06 06:00'
    // stay, because the longer text sorts later, and hours ending '2030-05-05 17:00' are left out.
    return {
      data: hours
        .filter(({ end }) => end > first)
        .map((row) => ({ ...workEntry(row), classname: 'default' })),
    }
  })

  app.post<With<'staff' | 'venue' | 'start' | 'end'>>(
    '/api/v1/createworkinghours/:staff/:venue/:start/:end/1',
    async (request) =>
      receiveForm(store, request, 'working_hours', (making) => {
        const { user, params } = request
        // The place holds user_id and venue_id, so spreading it fills both columns with a pair
        // that was checked together.
        const place = placeOfWork(user, params.staff, params.venue)
        return { data: making.put({ ...place, ...momentsIn(params.start, params.end) }) }
      }),
  )

  app.post('/api/v1/createdefault', async (request) =>
    receiveForm(store, request, 'default_hours', (making) => {
      const { user, input } = request
      const place = placeOfWork(user, input.userid, input.venue_id)
      // The day must equal one of the known ids exactly; anything else is declined before a row is
      // written.
      const weekday = weekdays.find(({ id }) => id === input.date)?.id
      if (!weekday) throw declined('Please choose a day of the week.')
      return { data: making.put({ ...place, weekday, ...timesIn(input.start, input.end) }) }
    }),
  )

  // Both tables get the same pair of routes and differ only in their paths and in how start and
  // end are read: momentsIn for dated hours, timesIn for weekly ones. The table names that go into
  // the SQL text come from this list and not from the request.
  for (const [table, change, remove, read] of [
    ['working_hours', 'Updateworkinghours', 'deleteworkingHourEvent/:id/:staff', momentsIn],
    ['default_hours', 'Updatedefault', 'deletedefault/:id', timesIn],
  ] as const) {
    app.post<With<'id' | 'start' | 'end' | 'staff'>>(
      `/api/v1/${change}/:id/:start/:end/:staff`,
      async (request) =>
        receiveForm(store, request, table, (making) => {
          const { user, params, input } = request
          const { id, user_id, ...times } = own(user, table, params.id)
          // The stored person and times are the starting point, and what was sent is laid over
          // them. A field in the body wins over one of the same name in the path.
          const hours = withChanges({ staff: user_id, ...times }, { ...params, ...input })
          // own has already checked the person who has the hours now; this checks the one who gets
          // them. Moving hours to somebody else therefore needs the right to both calendars.
          const columns = { user_id: writable(user, hours.staff), ...read(hours.start, hours.end) }
          return { data: making.change(id, columns) }
        }),
    )
    app.post<With<'id'>>(`/api/v1/${remove}`, async ({ user, params }) => {
      // own throws if the row is gone or belongs to somebody whose hours the user may not write,
      // so the DELETE below is not reached.
      const { id } = own(user, table, params.id)
      store.run(`DELETE FROM ${table} WHERE id = ?`, [id])
      return { data: id }
    })
  }

  // Hours that somebody took out or entered meanwhile stay so when one of these comes late.
  app.post('/api/v1/default_week', async (request) =>
    receiveForm(store, request, undefined, () => {
      // These hours span many rows, so no table is named to receiveForm and no making is used.
      const { user, input } = request
      const person = writable(user, input.userid)
      const { first, after } = filledDays(input.start, input.end)
      enterUsualHours(store, person, first, after)
      return { data: true }
    }),
  )

  app.post('/api/v1/clearworkinghours', async (request) =>
    receiveForm(store, request, undefined, () => {
      const { user, input } = request
      const range = [writable(user, input.userid), dayIn(input.start), dayIn(input.end)]
      // Only the beginning of the hours counts, and the end day is left out. For 2030-05-06 to
      // 2030-05-13, a night that begins '2030-05-12 22:00' is deleted whole, while hours from
      // '2030-05-13 08:00' stay.
      const sql = 'DELETE FROM working_hours WHERE user_id = ? AND start >= ? AND start < ?'
      // The client gets the number of deleted rows, which is 0 if there was nothing to clear.
      return { data: store.run(sql, range).changes }
    }),
  )

  /** The id of somebody in the same organisation. */
  function colleague(user: SignedIn, id: unknown): number {
    const person = colleagueId(store, user, id)
    if (!person) throw new Refusal(404, 'We know nobody with this number.')
    return person
  }

  /** The id of somebody whose calendar the user may see: their own, or with the right to calendars anybody's. */
  function shown(user: SignedIn, id: unknown): number {
    // The person is looked up before any right is checked, so an unknown id gives 404 even to
    // somebody without the right to calendars.
    const person = colleague(user, id)
    if (person !== user.id) user.must(modules.working_hours, 'view')
    return person
  }

  /** The id of somebody whose working hours the user may write. */
  function writable(user: SignedIn, id: unknown): number {
    const person = colleague(user, id)
    if (!mayChangeHours(user, person)) {
      throw new Refusal(403, 'You are not allowed to change these working hours.')
    }
    return person
  }

  /** Hours that the user may write. */
  function own(user: SignedIn, table: 'working_hours' | 'default_hours', id: string) {
    // An id that is not a number is looked up as 0. The table name can go into the text because
    // its type allows just two values.
    const hours = store.one<Pick<Hours, 'id' | 'user_id' | 'start' | 'end'>>(
      `SELECT id, user_id, start, end FROM ${table} WHERE id = ?`,
      [Number(id) || 0],
    )
    if (!hours) throw new Refusal(404, 'These working hours no longer exist.')
    // Called for its refusal alone; the id it returns is the one already in the row.
    writable(user, hours.user_id)
    return hours
  }

  // Finds the pairing of a person with a venue where they work, after checking that the user may
  // write that person's hours. The returned row holds exactly the two columns that new hours need,
  // taken from the table and not from the request.
  function placeOfWork(user: SignedIn, staff: unknown, venue: unknown) {
    const user_id = writable(user, staff)
    const place = store.one<{ user_id: number; venue_id: number }>(
      'SELECT user_id, venue_id FROM staff_venues WHERE user_id = ? AND venue_id = ?',
      [user_id, Number(venue) || 0],
    )
    if (!place) throw declined('Please choose a venue where this person works.')
    return place
  }
}
