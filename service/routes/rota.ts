/*
 * Serves the rota: who can be planned, shifts by the week, default shifts, and work on whole
 * weeks. Requests first pass a hook that asks for the right to edit the rota. Handlers then turn a
 * week and year into days and leave the reading and writing to the helpers under ./rota. Forms
 * that save or copy shifts go through receiveForm, and a single shift is changed or deleted only
 * after own has found it in the user's organisation.
 */
import { modules } from '../../src/core/modules'
import { receiveForm } from '../receivedForms'
import { declined, Refusal } from '../refusal'
import { visibleVenues } from '../rights'
import type { Service, With } from '../server'
import type { SignedIn } from '../sessions'
import { defaultShiftColumns, sentDay, shiftColumns, type KnownDuty } from './rota/receive'
import { departments, rolesOf, rotaStaff, staffByGroup } from './rota/staff'
import { planned, warningOf } from './rota/warning'
import { daysOf, defaultShifts, publishedShifts, publishedWeek, shiftsOf, staffDays } from './rota/weeks'
import { clearWeek, copyWeek, insertDefaults, publishWeek } from './rota/wholeWeeks'

type WithWeek = With<'week' | 'year'>

/** Who works when: shifts by the week, and the default shifts that weeks are made of. */
export default function routes(guarded: Service): void {
  // Registering opens a scope of its own, so the hook covers the routes that planning adds and not
  // others on the same server.
  void guarded.register(async (app) => {
    // Whoever may open the rota plans it; it isn't there to be read.
    app.addHook('preHandler', async ({ user }) => user.must(modules.rota_management, 'edit'))
    planning(app)
  })
}

function planning(app: Service): void {
  const { store } = app

  app.get('/api/v1/listRotaStaff', async ({ user }) => ({ data: rotaStaff(store, user) }))
  app.get('/api/v1/listDepartments', async () => ({ data: departments }))
  app.get('/api/v1/groupListRotaStaff', async ({ user }) => ({ data: staffByGroup(store, user) }))
  app.get('/api/v1/getRoleList', async ({ user }) => rolesOf(store, user))
  app.get<With<'staff'>>('/api/v1/getRoleList/:staff', async ({ user, params }) =>
    rolesOf(store, user, params.staff),
  )
  app.get<With<'venue'>>('/api/v1/ListVenueArea/:venue', async ({ user, params }) => {
    // The condition comes with its own values, which have to follow the venue's id in the order of
    // the placeholders.
    const { sql, values } = visibleVenues(store, user)
    // A venue keeps the ids of its areas as one text with commas. The commas put around both sides
    // make whole ids match: area 1 is found in ',1,12,' but not in ',12,'.
    const data = store.all(
      `SELECT areas.id AS id_vna, areas.name AS title_vna FROM venues JOIN areas
         ON excluded = 0 AND ',' || areas || ',' LIKE '%,' || areas.id || ',%'
       WHERE venues.id = ? AND ${sql} ORDER BY areas.name`,
      [Number(params.venue) || 0, ...values],
    )
    return { data }
  })

  app.post<WithWeek>('/api/v1/getShiftInfoList/:week/:year', async ({ user, params }) => {
    const days = daysOf(params.week, params.year)
    const week = {
      weeks: [],
      events: staffDays(store, user, days),
      publishedShifts: publishedShifts(store, user, days),
    }
    return { data: [week] }
  })
  app.post<WithWeek>('/api/v1/getShiftInfoListWithGroups/:week/:year', async ({ user, params }) => {
    const days = staffDays(store, user, daysOf(params.week, params.year))
    const events = Object.entries(staffByGroup(store, user)).map(([group, staff]) => {
      // Only staff with something in these days are listed. A group in which nobody has anything
      // still appears, with an empty object.
      const own = staff.filter(({ id_usr }) => days[id_usr]).map(({ id_usr }) => [id_usr, days[id_usr]])
      return [group, [Object.fromEntries(own)]]
    })
    return { data: [{ weeks: [], events: Object.fromEntries(events) }] }
  })
  app.get<WithWeek>('/api/v1/getShiftsByWeek/:week/:year', async ({ user, params }) => ({
    data: shiftsOf(store, user, daysOf(params.week, params.year)),
  }))

  app.post('/api/v1/setShiftInfo', async (request) =>
    receiveForm(store, request, 'shifts', (making) => {
      const { user, input } = request
      // The organisation is taken from whoever is signed in, not from the form. The warning below
      // needs the id, so the shift is saved before it is checked and a clash doesn't stop it.
      const id = making.put(shiftColumns(store, user, input), { org_id: user.organisation })
      return { data: { id_ssi: id }, warning: warningOf(store, id) }
    }),
  )
  app.post<With<'id'>>('/api/v1/setShiftInfo/:id', async (request) =>
    receiveForm(store, request, 'shifts', (making) => {
      const { user, params, input } = request
      const known = own('shifts', user, params.id)
      // The shift as it stands goes along, which lets a change pass where a new shift would be
      // refused, as for somebody who has left since.
      const id = making.change(known.id, shiftColumns(store, user, input, known))
      return { data: { id_ssi: id }, warning: warningOf(store, id) }
    }),
  )
  app.post('/api/v1/insertDefaultShiftInfoStaff', async (request) =>
    receiveForm(store, request, 'default_shifts', (making) => {
      const { user, input } = request
      const columns = defaultShiftColumns(store, user, input)
      return { data: { id_ssi: making.put(columns, { org_id: user.organisation }) } }
    }),
  )
  app.post<With<'id'>>('/api/v1/insertDefaultShiftInfoStaff/:id', async (request) =>
    receiveForm(store, request, 'default_shifts', (making) => {
      const { user, params, input } = request
      const known = own('default_shifts', user, params.id)
      const id = making.change(known.id, defaultShiftColumns(store, user, input, known))
      return { data: { id_ssi: id } }
    }),
  )
  // The table's name goes into the SQL text, so it comes from this fixed list; `as const` keeps it
  // to the two names that own accepts.
  for (const [path, table] of [
    ['delShiftInfo', 'shifts'],
    ['delDefaultShiftInfo', 'default_shifts'],
  ] as const) {
    app.post<With<'id'>>(`/api/v1/${path}/:id`, async ({ user, params }) => {
      // own throws before anything is deleted if the shift is gone or belongs to another
      // organisation.
      store.run(`DELETE FROM ${table} WHERE id = ?`, [own(table, user, params.id).id])
      return { data: true }
    })
  }
  app.get('/api/v1/getDefaultShiftInfoList', async ({ user }) => ({ data: defaultShifts(store, user) }))

  // When one of these comes late, shifts that somebody took out or planned since stay so.
  app.post('/api/v1/insertShiftInfoStaffFromDefault', async (request) =>
    receiveForm(store, request, undefined, () => {
      const { user, input } = request
      const [first, last] = [sentDay(input.start_date), sentDay(input.end_date)]
      // The work is passed as a function that planned runs itself, handing back a warning about
      // what was planned. Repeating the request adds no second shift where one exists.
      const warning = planned(store, () => insertDefaults(store, user, input.staff_id, first, last))
      return { data: true, warning }
    }),
  )
  app.post('/api/v1/copyStaffWeek', async (request) =>
    receiveForm(store, request, undefined, () => {
      const { user, input } = request
      // Checked before any days are worked out, so that a paste without a copied week gets this
      // answer.
      if (!input.copy_from_week) throw declined('Copy a week first.')
      const from = daysOf(input.copy_from_week, input.copy_from_year)
      const to = daysOf(input.copy_to_week, input.copy_to_year)
      const warning = planned(store, () => copyWeek(store, user, input.staff_id, from, to))
      return { data: true, warning }
    }),
  )
  app.post<WithWeek>('/api/v1/deleteShiftFromCurrentWeek/:week/:year', async (request) =>
    receiveForm(store, request, undefined, () => {
      const { user, params, input } = request
      // Left out, shift_ids means all shifts of the named staff in that week; an empty list means
      // none. Shifts of staff who aren't named stay, even when their ids are sent.
      clearWeek(store, user, input.staff_id, daysOf(params.week, params.year), input.shift_ids)
      return { data: true }
    }),
  )
  app.post('/api/v1/publishWeekEvents', async ({ user, input }) => {
    const days = publishedWeek(input.week)
    // Compared as text, so the number 1 and the string '1' count alike. The answer is read after
    // publishing and shows the new state.
    publishWeek(store, user, input.eventsTobePublished, days, String(input.id) === '1')
    return { data: publishedShifts(store, user, days) }
  })

  // Finds a shift or default shift within the user's organisation. One that belongs elsewhere gets
  // the same 404 as one that doesn't exist. An id that isn't a number is looked up as 0.
  function own(table: 'shifts' | 'default_shifts', user: SignedIn, id: string): KnownDuty {
    const found = store.one<KnownDuty>(`SELECT * FROM ${table} WHERE id = ? AND org_id = ?`, [
      Number(id) || 0,
      user.organisation,
    ])
    if (!found) throw new Refusal(404, 'This shift no longer exists.')
    return found
  }
}
