/*
 * Tests a Rota without a page, against the test service. Forms are opened through the rota, filled
 * by plain assignment and sent with submit; results are read from the rows of rota.weeks or
 * straight from the service's store. Each test starts with a new Rota on an emptied week of March
 * 2030 and leaves it at the end. Much of what is tested is what happens between request and
 * answer: the service is told to refuse or lose answers, or rows are changed in the store behind
 * the rota's back. Hence some promises are deliberately awaited late, and many results are polled.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { today } from '@/shared/time/calendar/days'
import type { RotaShift } from '@/shared/time/rota/records'
import { questions } from '@/ui/dialogs'
import { notices } from '@/ui/notices'
import { cutOff, reconnect, service, signIn } from '../../tests/support/service'
import type { DefaultShiftForm } from './defaultShiftForm'
import { sharedNames, timesOf, type StaffRow } from './grid'
import { rotaService } from './requests'
import { Rota } from './rota'
import type { ShiftForm } from './shiftForm'

/** A week that nobody has planned yet. */
const [MON, TUE] = ['04/03/2030', '05/03/2030']

/**
 * Replaced before each test. The helpers below read it when they are called, so they work on the
 * current one.
 */
let rota: Rota
beforeEach(async () => {
  await signIn()
  // Days are stored as text like "2030-03-04", which sorts after its own beginning "2030". So this
  // clears that year and later ones, and has to come before the week is loaded.
  service.store.run("DELETE FROM shifts WHERE day > '2030'")
  rota = new Rota()
  await rota.weeks.choose('2030-03-04')
  // Emptied in place, because the array is shared with the module it comes from, and last, so that
  // nothing said during the setup counts in a test.
  notices.length = 0
})
afterEach(() => rota.leave())

const staff = (name: string) => rota.weeks.staffList.find((one) => one.firstname_usr === name)!
/**
 * Rows of groups have no staff, hence the "?." behind the cast. The day has to be a column key
 * such as "04/03/2030", not an ISO date.
 */
function shiftsOf(name: string, day = MON) {
  const rows = rota.weeks.rows as StaffRow[]
  const row = rows.find((row) => row.staff?.firstname_usr === name)!
  return row.day(day).shift_info as RotaShift[]
}
const timesAt = (name: string, day = MON) => shiftsOf(name, day).map(timesOf)

/**
 * Plans a shift through the form, as a user would, and waits until the row has one more than
 * before. The count is taken before submit, so this also works for a day that has shifts already;
 * the last one of the day is returned as the new one.
 */
async function add(name: string, day = MON, [start, end] = ['08:00', '16:00']) {
  rota.actions.ofDays!.openDay(staff(name), day)
  Object.assign(rota.form!, { start, end })
  const before = timesAt(name, day).length
  await rota.submit()
  await expect.poll(() => timesAt(name, day)).toHaveLength(before + 1)
  return shiftsOf(name, day).at(-1)!
}

describe('what fails is put back and said', () => {
  test('a week that does not come', async () => {
    await add('Mara')
    // The refused step leaves week 10 on show, with its columns and its shifts, and gives one
    // notice.
    service.refuseNext('getShiftInfoList', 503, { error: 'Too busy.' })
    await rota.weeks.addDays()
    expect(notices.map(({ text }) => text)).toEqual(['Too busy.'])
    expect([rota.weeks.shown!.week, rota.weeks.columns[0].key, timesAt('Mara')]).toEqual([
      10,
      MON,
      ['08:00 - 16:00'],
    ])
    // What is done now is done to the week that is seen.
    await rota.weeks.addDays()
    // One step from week 10 leads to 11. Had the failed step been counted, this would be 12.
    expect([rota.weeks.shown!.week, timesAt('Mara', '11/03/2030')]).toEqual([11, []])
  })

  test('a shift that was moved, copied or deleted', async () => {
    const shift = await add('Mara')
    const drop = (copied: boolean) => rota.weeks.drop({ shift, copied }, staff('Joel'), TUE)
    // Each entry has the request to refuse, the change, and how many shifts the two cells show
    // while it is under way: a move gives [0, 1], a copy [1, 1], a deletion [0, 0].
    for (const [path, change, meanwhile] of [
      ['setShiftInfo', () => drop(false), [0, 1]],
      ['setShiftInfo', () => drop(true), [1, 1]],
      ['delShiftInfo', () => rota.weeks.deleteEvent(shift), [0, 0]],
    ] as const) {
      service.refuseNext(path, 503)
      // Not awaited yet: the rows must show the change before the service has answered, and go
      // back to [1, 0] once it has refused.
      const changing = change()
      expect([timesAt('Mara').length, timesAt('Joel', TUE).length]).toEqual(meanwhile)
      await changing
      expect([timesAt('Mara').length, timesAt('Joel', TUE).length]).toEqual([1, 0])
    }
    // Three refusals in a row leave a single notice.
    expect(notices).toHaveLength(1)
  })

  test('a shift that is not saved stays in its form', async () => {
    rota.actions.ofDays!.openDay(staff('Mara'), MON)
    Object.assign(rota.form!, { start: '08:00', end: '16:00' })
    cutOff()
    const sending = rota.submit()
    // Whoever is let go by a slow server goes on, but not in the place of what may still be refused.
    rota.actions.ofDays!.openDay(staff('Joel'), MON)
    // The form opened for somebody else meanwhile must not have replaced the first one, which
    // comes back with its times and the reason.
    await sending
    expect([rota.dialog, rota.form!.start, rota.form!.offline]).toEqual([
      'form',
      '08:00',
      expect.stringContaining('connection'),
    ])
    await reconnect()
    // Sent again from the same form, with nothing entered anew.
    await rota.submit()
    expect(rota.dialog).toBeUndefined()
    await expect.poll(() => timesAt('Mara')).toEqual(['08:00 - 16:00'])
  })
})

test('a shift moves from day to day and to others, and a copy leaves it where it is', async () => {
  const shift = await add('Mara')
  await rota.weeks.drop({ shift, copied: false }, staff('Joel'), TUE)
  expect([timesAt('Mara'), timesAt('Joel', TUE)]).toEqual([[], ['08:00 - 16:00']])
  const [moved] = shiftsOf('Joel', TUE)
  // The same id shows that a move changes the stored shift and doesn't replace it with a new one.
  expect(moved.id_ssi).toBe(shift.id_ssi)
  // Two copies at once, as when cells are chosen quickly: neither may push the other out of the
  // rows.
  await Promise.all([
    rota.weeks.drop({ shift: moved, copied: true }, staff('Mara'), MON),
    rota.weeks.drop({ shift: moved, copied: true }, staff('Mara'), TUE),
  ])
  const places = () => [timesAt('Mara'), timesAt('Mara', TUE), timesAt('Joel', TUE)]
  expect(places()).toEqual(Array(3).fill(['08:00 - 16:00']))
  // Loads the week again, so the second check is about what was stored and not just about what the
  // rows were showing.
  await rota.weeks.init()
  expect(places()).toEqual(Array(3).fill(['08:00 - 16:00']))
})

test('a copy whose answer got lost shows as soon as the server answers again', async () => {
  const shift = await add('Mara')
  // The copy is stored but its answer is lost, and loading the week is refused as well, so at
  // first the rota can't learn what became of it.
  service.loseNextAnswer('setShiftInfo')
  service.refuseNext('getShiftInfoList', 503)
  await rota.weeks.drop({ shift, copied: true }, staff('Joel'), TUE)
  // Refreshes the list of default shifts, which has nothing to do with the week. Its answer is the
  // sign that the service can be reached again, upon which the missing copy has to appear.
  const afterAnswer = async () => {
    await rota.defaults.list.refresh()
    return timesAt('Joel', TUE)
  }
  await expect.poll(afterAnswer).toEqual(['08:00 - 16:00'])
})

test('a warning stays for half a minute, or until a shift is saved without one', async () => {
  await add('Mara')
  // Just the timeouts are faked, and they still move along with real time, so that polls and
  // requests waiting on them don't hang.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  try {
    await add('Mara')
    expect(rota.weeks.warning).toContain('Mara Osei has another shift')
    vi.advanceTimersByTime(20_000)
    await add('Mara')
    // Now 40 seconds have passed since the first warning but 20 since the latest, so it still
    // stands. Ten more complete its half minute.
    vi.advanceTimersByTime(20_000)
    expect(rota.weeks.warning).not.toBe('')
    vi.advanceTimersByTime(10_000)
    expect(rota.weeks.warning).toBe('')
  } finally {
    // In "finally", since fake timers would otherwise outlast a failed test and disturb the next
    // ones.
    vi.useRealTimers()
  }
})

test('another venue takes the area with it, another member the role', async () => {
  rota.addShifts()
  const form = rota.form as ShiftForm
  await form.show()
  await form.staffChange(staff('Mara'))
  await form.locationChange(form.venues.find(({ venue_name }) => venue_name === 'Harbour Gate Centre'))
  form.event.shift_venue_area_ssi = form.areas[0].id_vna
  const [{ id_rlp: shift_job_role_ssi }] = form.jobRole
  Object.assign(form.event, { shift_job_role_ssi })
  const { shift_venue_area_ssi } = form.event
  const { location } = form
  // Both change at the same time, to a member and a venue that the chosen role and area don't
  // belong to, so both choices are dropped.
  await Promise.all([form.staffChange(staff('Joel')), form.locationChange(form.venues[0])])
  expect([form.event.shift_venue_area_ssi, form.role]).toEqual([undefined, undefined])
  // Back at the first pair, the form brings back what had been chosen for it.
  await Promise.all([form.staffChange(staff('Mara')), form.locationChange(location)])
  expect(form.event).toMatchObject({ shift_venue_area_ssi, shift_job_role_ssi })
  // Another venue has the same area, too.
  await form.locationChange(form.venues.find(({ venue_name }) => venue_name === 'Lockside Centre'))
  expect(form.event).toMatchObject({ shift_venue_area_ssi })
  // A different area is chosen at this venue. Returning to the first venue must bring back the
  // choice made there, not this one.
  form.event.shift_venue_area_ssi = form.areas[1].id_vna
  await form.locationChange(location)
  expect(form.event).toMatchObject({ shift_venue_area_ssi })
  // Equal times are accepted here, unlike an end before the start. The form takes the date as
  // "2030-03-05", while the column is "05/03/2030".
  Object.assign(form, { start: '09:00', end: '09:00', clickedDate: '2030-03-05' })
  await rota.submit()

  await expect.poll(() => timesAt('Mara', TUE)).toEqual(['09:00 - 09:00'])
  const [shift] = shiftsOf('Mara', TUE)
  // The shift holds ids, so the names have to be loaded before about() can put the venue and the
  // role into words.
  await rota.loadNames()
  expect(rota.about(shift)).toBe(`Harbour Gate Centre, ${form.role!.title_rlp}, not published yet`)
  rota.actions.openShift(staff('Mara'), TUE, shift)
  const opened = rota.form as ShiftForm
  await opened.show()
  await expect.poll(() => opened.SWASArea).toEqual(form.SWASArea)
  await expect.poll(() => opened.location?.venue_name).toBe('Harbour Gate Centre')
  // Filling the form from a stored shift must not count as something the user has begun.
  expect([opened.role, opened.begun]).toEqual([form.role, false])
  // Neither the area nor the role fits the new venue and member. Both must be sent as cleared, so
  // that the stored shift ends up with null and doesn't keep its old values.
  await opened.locationChange(opened.venues[0])
  await opened.staffChange(staff('Joel'))
  await rota.submit()
  await expect
    .poll(() => shiftsOf('Joel', TUE)[0])
    .toMatchObject({
      id_ssi: shift.id_ssi,
      shift_location_ssi: opened.venues[0].id,
      shift_venue_area_ssi: null,
      shift_job_role_ssi: null,
    })
})

test('a role that the next member can have too stays, also for whoever saves at once', async () => {
  rota.addShifts()
  const form = rota.form as ShiftForm
  // Who is quick chooses before the device has answered.
  await Promise.all([form.show(), form.staffChange(staff('Ada'))])
  const [{ id_rlp: role }] = form.jobRole
  Object.assign(form.event, { shift_job_role_ssi: role })
  Object.assign(form, { start: '09:00', end: '17:00', clickedDate: '2030-03-05' })
  // Neither change is awaited, so submit itself has to wait until the roles of the new member are
  // known. The role stays because this member can have it too.
  void form.staffChange(staff('Mara'))
  void form.locationChange()
  await rota.submit()
  await expect.poll(() => shiftsOf('Mara', TUE)).toMatchObject([{ shift_job_role_ssi: role }])
})

test('default shifts of one member come into the chosen days', async () => {
  service.store.run('DELETE FROM default_shifts')
  rota.addDefaultShifts()
  const form = rota.form as DefaultShiftForm
  await rota.submit()
  // An untouched form names the four fields that are missing, in this order.
  expect(Object.keys(form.wrong)).toEqual(['staff', 'start', 'end', 'day'])
  await form.staffChange(staff('Mara'))
  Object.assign(form, { start: '10:00', end: '12:00', day: 'Tuesday' })
  await rota.submit()
  await expect.poll(() => rota.defaults.list.value).toBeDefined()
  // Rows of usual weeks are asked for by the name of the weekday instead of a date.
  const defaults = () => (rota.defaults.rows([staff('Mara')])[0] as StaffRow).day('Tuesday').shift_info
  expect(defaults().map(timesOf)).toEqual(['10:00 - 12:00'])
  // Opened from an existing default shift, so submit changes that one: the list still has one
  // entry, now until 13:00.
  rota.actions.openShift(staff('Mara'), 'Tuesday', defaults()[0])
  rota.form!.end = '13:00'
  await rota.submit()
  await expect.poll(() => defaults().map(timesOf)).toEqual(['10:00 - 13:00'])

  rota.viewShifts()
  rota.actions.ofDays!.openDay(staff('Mara'), MON)
  await rota.form!.show()
  rota.form!.start = '09:00'
  // The form has a start typed in, so leaving it for the default shifts asks first. "No" stays in
  // the form, "yes" goes on to the range of days.
  for (const [sure, dialog] of [
    [false, 'form'],
    [true, 'range'],
  ] as const) {
    // Awaited only after the answer, because it doesn't settle before the question is answered.
    const asked = rota.addDefaultEvent()
    questions[0].answer(sure)
    await asked
    expect(rota.dialog).toBe(dialog)
  }
  Object.assign(rota.range!, { first: '2030-03-05', last: '2030-03-04' })
  await rota.getDefaultEvent()
  expect(rota.range!.wrong.last).toBe('The last day is before the first.')
  // The first and the last day may be the same. 5 March 2030 is a Tuesday, so the default shift of
  // Tuesdays lands on it.
  rota.range!.last = '2030-03-05'
  await rota.getDefaultEvent()
  expect(rota.dialog).toBeUndefined()
  await expect.poll(() => timesAt('Mara', TUE)).toEqual(['10:00 - 13:00'])
})

test('a week is published for everybody of a large organisation', async () => {
  // A week of 2030 would be taken for one of this year.
  expect(rota.tools.mayPublish).toBe(false)
  await rota.weeks.choose(today())
  expect(rota.tools.mayPublish).toBe(true)
  const shift = await add('Mara', rota.weeks.columns[0].key)
  // Ids from 1,000,000 to 1,019,999 make a selection of 20,000 people. The one with a shift comes
  // last, so a selection that was cut short would miss it.
  const crowd = Array.from({ length: 20_000 }, (_, index) => ({ ...staff('Joel'), id_usr: 1e6 + index }))
  rota.weeks.selectedStaff = [...crowd, staff('Mara')]
  await rota.tools.publishSelected('1')
  expect(service.store.count(`shifts WHERE published AND id = ${shift.id_ssi}`)).toBe(1)
})

test('a week that is cleared late keeps what was planned since', async () => {
  await add('Mara')
  const stored = () =>
    service.store
      .all<{ start_time: string }>("SELECT start_time FROM shifts WHERE day > '2030'")
      .map(({ start_time }) => start_time)
  const clear = async () => {
    // The question is answered before the clearing is awaited, which would otherwise wait forever.
    const clearing = rota.tools.yesClearShifts()
    questions[0].answer(true)
    await clearing
  }
  // The request is on its way for long.
  const send = vi.spyOn(rotaService, 'clear')
  // The refusal keeps the shift in the store, while the spy, which still calls the real method,
  // records what was sent.
  service.refuseNext('deleteShiftFromCurrentWeek', 503)
  await clear()
  await add('Mara', TUE, ['10:00', '12:00'])
  // The recorded request arrives late. It names the ids known when it was made, so the shift of
  // 08:00 goes and the one planned since for 10:00 stays.
  await rotaService.clear(...send.mock.lastCall!)
  expect(stored()).toEqual(['10:00:00'])
  // After loading the week again, clearing covers the later shift too.
  await rota.weeks.init()
  await clear()
  expect(stored()).toEqual([])
})

test('availability stays hidden in other weeks, but not in groups', async () => {
  const { weeks } = rota
  // Collects the hours of all rows and skips the headings of groups. Hidden hours must be an empty
  // list: an undefined one would add an entry and not equal [].
  const hours = () =>
    weeks.rows.flatMap((row) =>
      'day' in row ? weeks.columns.flatMap(({ key }) => row.day(key).working_hours!) : [],
    )
  await weeks.choose(today())
  expect(hours()).not.toEqual([])
  const everybody = weeks.selectedStaff
  // With nobody selected the switch must do nothing, so the hours are there again once the
  // selection is put back.
  weeks.staffSelected([])
  weeks.checkWorkHr()
  weeks.staffSelected(everybody)
  expect(hours()).not.toEqual([])
  // With people selected it does hide them, and they stay hidden in the next week.
  weeks.checkWorkHr()
  await weeks.addDays()
  expect(hours()).toEqual([])
  await weeks.showGroups()
  expect(hours()).not.toEqual([])
})

test('groups show the same week, and close', async () => {
  await add('Joel')
  await rota.weeks.showGroups()
  const groups = () => rota.weeks.rows.flatMap((row) => ('group' in row ? row.group : []))
  expect(groups()).toEqual(['Control room', 'Security', 'Contractors'])
  const joel = () =>
    rota.weeks.rows.find((row) => 'staff' in row && row.staff.firstname_usr === 'Joel') as StaffRow
  expect(joel().day(MON).shift_info.map(timesOf)).toEqual(['08:00 - 16:00'])
  // Closing a group takes away its members' rows but keeps its heading, so there are still three.
  rota.weeks.hidegrouptable('Control room')
  expect([joel(), groups().length]).toEqual([undefined, 3])
})

test('a form and a row that were there earlier leave what a colleague changed meanwhile', async () => {
  const shift = await add('Mara')
  // Writes to the store directly, so the rota and the shift object in hand keep the old values.
  const ofColleague = (changes: string) =>
    service.store.run(`UPDATE shifts SET ${changes} WHERE id = ?`, [shift.id_ssi])
  const stored = () =>
    service.store.one('SELECT day, start_time, break_time, notes FROM shifts WHERE id = ?', [shift.id_ssi])
  rota.actions.openShift(staff('Mara'), MON, shift)
  await rota.form!.show()
  ofColleague("start_time = '07:30:00', notes = 'Brings the keys'")
  // The form was filled before the colleague's change and still has the old start and notes. Just
  // the break was edited here, so just the break may be overwritten.
  rota.form!.event.shift_break_time_ssi = '45'
  await rota.submit()
  const now = { start_time: '07:30:00', break_time: '45', notes: 'Brings the keys' }
  await expect.poll(stored).toEqual({ day: '2030-03-04', ...now })

  ofColleague("start_time = '06:00:00', notes = 'Ill'")
  // The shift object still says 08:00. Moving it changes the day and must leave the 06:00 that is
  // stored.
  await rota.weeks.drop({ shift, copied: false }, staff('Mara'), TUE)
  expect(stored()).toEqual({ ...now, day: '2030-03-05', start_time: '06:00:00', notes: 'Ill' })

  // It comes to where it was put, whoever had it by then.
  ofColleague(`staff_id = ${staff('Joel').id_usr}, start_time = '05:00:00'`)
  await rota.weeks.drop({ shift, copied: false }, staff('Mara'), TUE)
  await rota.weeks.init()
  // The shift is back with the member it was dropped on, yet with the colleague's start of 05:00.
  expect([timesAt('Mara', TUE), timesAt('Joel', TUE)]).toEqual([['05:00 - 16:00'], []])
})

test('whoever changes only the role leaves a shift with whom and where a colleague put it', async () => {
  const shift = await add('Mara')
  rota.addDefaultShifts()
  await (rota.form as DefaultShiftForm).staffChange(staff('Mara'))
  Object.assign(rota.form!, { start: '08:00', end: '16:00', day: 'Monday' })
  await rota.submit()
  await expect.poll(() => rota.defaults.list.value).toBeDefined()
  // The last of that Monday is taken, as the member may have had default shifts before.
  const usual = rota.defaults.list.value![staff('Mara').id_usr].Monday.at(-1)!
  rota.viewShifts()
  const [owen, joel] = [staff('Owen'), staff('Joel')].map(({ id_usr }) => id_usr)
  // Runs the same steps for planned and for default shifts; "place" is the day or weekday that the
  // colleague moves the shift to.
  for (const [table, duty, day, place] of [
    ['shifts', shift, MON, { day: '2030-03-05' }],
    ['default_shifts', usual, 'Monday', { weekday: 1 }],
  ] as const) {
    if (table === 'default_shifts') rota.viewdefaltShifts()
    const stored = () =>
      service.store.one(`SELECT staff_id, role_id, ${Object.keys(place)[0]} FROM ${table} WHERE id = ?`, [
        duty.id_ssi,
      ])
    rota.actions.openShift(staff('Mara'), day, duty)
    const form = rota.form!
    await form.show()
    const [one, other] = form.jobRole.filter(({ title_rlp }) => title_rlp !== 'Shift supervisor')
    // The form is already open when the colleague gives the shift to somebody else on another day,
    // so what it shows is out of date.
    service.store.update(table, Number(duty.id_ssi), { staff_id: owen, ...place })
    form.event.shift_job_role_ssi = one.id_rlp
    await rota.submit()
    expect(stored()).toEqual({ staff_id: owen, role_id: one.id_rlp, ...place })

    // Somebody of the control room can't have it.
    rota.actions.openShift(staff('Mara'), day, duty)
    await rota.form!.show()
    service.store.update(table, Number(duty.id_ssi), { staff_id: joel })
    rota.form!.event.shift_job_role_ssi = other.id_rlp
    await rota.submit()
    // The role is checked against whoever has the shift in the store, not whom the form shows. The
    // refused save leaves the earlier role in place.
    expect(rota.form!.refusal).toBe('Whoever has this shift now can’t have this role.')
    expect(stored()).toEqual({ staff_id: joel, role_id: one.id_rlp, ...place })
  }
})

test('a role comes along with a shift that is moved or copied to somebody who could not choose it', async () => {
  const { id_ssi } = await add('Mara')
  const role_id = service.store.one<{ id: number }>(
    "SELECT id FROM job_roles WHERE title = 'Patrol officer'",
  )!.id
  // The role is written past the rota, so the week has to be loaded again before the shift is read
  // with it.
  service.store.update('shifts', Number(id_ssi), { role_id })
  await rota.weeks.init()
  const [shift] = shiftsOf('Mara')
  // One after the other, the copy first: it leaves the shift in place for the move that follows,
  // so the target day ends up with two.
  for (const copied of [true, false]) await rota.weeks.drop({ shift, copied }, staff('Joel'), TUE)
  await rota.weeks.init()
  const roles = shiftsOf('Joel', TUE).map(({ shift_job_role_ssi }) => shift_job_role_ssi)
  expect(roles).toEqual([role_id, role_id])
})

test('names are shared by several people, and not by one who stands in several groups', () => {
  // Ids 6 and 7 are two people with one name, which is therefore shared. Id 8 stands in two rows
  // but is one person, so that name isn't.
  const rows = [6, 7, 8, 8].map((id_usr) => {
    const staff = { id_usr, firstname_usr: id_usr < 8 ? 'Mara' : 'Joel', lastname_usr: 'Osei' }
    return { key: '', staff, day: () => ({ shift_info: [] }) }
  })
  expect([...sharedNames(rows)]).toEqual(['Mara Osei'])
})
