/*
 * Drives the staff calendar and its forms from sign-in to stored row, against a test service whose
 * SQL store is filled and read directly. A test usually signs somebody in through `open`, empties
 * the tables of hours with `sweep`, inserts the rows it needs and then loads the calendar anew,
 * since rows written straight to the store are not on show until the next load. Forms are built on
 * that calendar, saved, and judged by what the store or the refreshed calendar then holds. The
 * service can also refuse a request, lose an answer or be cut off, which shows how forms and
 * calendar recover.
 */
import { expect, test } from 'vitest'
import { nextTick } from 'vue'
import { keys } from '@/core/keys'
import { addDays, addMonths, today, weekdayOf, windowOf } from '@/shared/time/calendar/days'
import { nameOf, ownPerson } from '@/shared/directory/pickers/staffByLevel'
import { cutOff, reconnect, service, signIn } from '../../tests/support/service'
import { Addition, type Mode } from './addition'
import { coloured } from './entries'
import { HoursForm } from './hoursForm'
import { calendarService } from './requests'
import { StaffCalendar } from './staffCalendar'
import { daysOf, WeeksForm } from './weeksForm'

/**
 * Ids of people whom the service already knows. The tests use them both as `user_id` of hours and
 * as `staff_id` of shifts.
 */
const DANA = 1
const LENA = 3
const MARA = 6
const OWEN = 8

/**
 * Signing in comes first, because the calendar opens for whoever is signed in. Calling this again
 * in a test changes the signed-in person for calendars opened earlier, too.
 */
async function open(name = 'dana.whitlow'): Promise<StaffCalendar> {
  await signIn(`${name}@example.org`)
  const calendar = new StaffCalendar()
  await calendar.open()
  return calendar
}

/** What is on show of certain days, in a few words. */
const hours = (calendar: StaffCalendar, ...days: string[]) =>
  calendar.entries
    .filter(
      ({ row, start }) => row.typ === 'working_hours' && (!days.length || days.includes(start.slice(0, 10))),
    )
    .map(({ start, end }) => `${start} ${end!.slice(11)}`)

/**
 * The first working hours that start on the day, as the row a form takes. It throws if there are
 * none, so the calendar has to be loaded after the hours were inserted.
 */
const entryOn = (calendar: StaffCalendar, day: string) =>
  calendar.entries.find(({ row, start }) => row.typ === 'working_hours' && start.startsWith(day))!.row

/** Nobody works any more, so that a test knows what there is. */
const sweep = () =>
  service.store.execute('DELETE FROM working_hours; DELETE FROM default_hours; DELETE FROM shifts')

// A window includes `first` and excludes `after`. Weeks begin on Monday, so Sunday 2027-01-03
// still belongs to the week of 2026-12-28. A month is filled up to whole weeks: February 2027 is
// exactly four of them, while August runs from Monday 26 July to Sunday 5 September.
test.each([
  ['day', '2027-03-31', '2027-03-31', '2027-04-01'],
  ['week', '2027-01-03', '2026-12-28', '2027-01-04'],
  ['month', '2027-02-10', '2027-02-01', '2027-03-01'],
  ['month', '2027-08-31', '2027-07-26', '2027-09-06'],
] as const)('the %s of %s begins on %s and ends before %s', (view, day, first, after) => {
  expect(windowOf(view, day)).toEqual({ first, after })
})

// Filling this week ends on its Sunday, whereas clearing it ends on the Monday after, 2019-07-08.
// Twelve weeks are 84 days from 1 July, which gives 23 September. Ongoing clearing reaches six
// months past the end of the week: 8 July becomes 8 January.
test.each([
  ['thisweek', true, '2019-07-07'],
  ['thisweek', false, '2019-07-08'],
  ['multiweek', true, '2019-09-23'],
  ['ongoing', false, '2020-01-08'],
] as const)('%s, filled %s, ends on %s', (range, fills, end) => {
  const week = windowOf('week', '2019-07-01')
  expect(daysOf(range, 12, week, fills)).toEqual({ start: '2019-07-01', end })
})

// The palette has seven colours and is reused by position, so the eighth venue, at place 7, gets
// colour 7 % 7 = 0, which is blue again.
test('seven venues have colours of their own', () => {
  const colours = coloured(Array.from({ length: 8 }, (_, id) => ({ id, name: '' }))).map(({ color }) => color)
  expect(new Set(colours).size).toBe(7)
  expect(colours[7]).toBe('blue')
})

test('a free quarter of an hour becomes working hours in the colour of their venue', async () => {
  const calendar = await open()
  sweep()
  // The calendar was loaded before the sweep, so without this it would still show the deleted
  // hours.
  await calendar.refresh()
  const { first } = calendar.window
  // A single chosen venue becomes the venue of the new hours; without it the form would start with
  // none and refuse to save. It is the second venue, hence the yellow checked below.
  calendar.chosenVenues = [calendar.venues[1]]
  // After minute 45 there is no further quarter, so the form goes to the next hour: 10:45 ends at
  // 11:00. 23:45 ends at 24:00 of the same day and not at 00:00, which would lie before its start.
  for (const [time, end] of [
    ['10:45', '11:00'],
    ['23:45', '24:00'],
  ]) {
    const addition = new Addition(calendar, `${first} ${time}`)
    addition.choose('work')
    expect(await addition.save()).toBe(true)
    await calendar.refresh()
    expect(hours(calendar)).toContain(`${first} ${time} ${end}`)
  }
  expect(calendar.tabs.tabs[0]).toMatchObject({ name: 'wh', count: 2 })
  expect(calendar.entries.find(({ row }) => row.typ === 'working_hours')?.color).toBe('yellow')

  await calendar.toggle('wh')
  expect(hours(calendar)).toEqual([])
  expect(calendar.mayPlanWeeks).toBe(false)
  // Switching the tab off takes its entries away but leaves its count, so people can still see
  // that something is there.
  expect(calendar.tabs.tabs[0].count).toBe(2)
})

/** Venue, area and role of a shift that says all of them. */
const placed = { venue_id: 1, area_id: 2, role_id: 1 }
/**
 * `others` overrides the defaults, such as `published`, but not the times, which are spread last.
 * Every shift carries a note, so that a test can tell whether it reaches the calendar.
 */
const shiftOn = (staff_id: number, day: string, start_time: string, end_time: string, others = {}) =>
  service.store.insert('shifts', {
    ...{ org_id: 655, staff_id, day, published: 1, notes: 'Watch him', ...others },
    ...{ start_time: `${start_time}:00`, end_time: `${end_time}:00` },
  })

const shiftsIn = (calendar: StaffCalendar) => calendar.entries.filter(({ row }) => row.typ === 'shift')

test('people find their published shifts in their calendar, from the night before on', async () => {
  const calendar = await open('mara.osei')
  sweep()
  await calendar.show('day', '2027-03-01')
  // Of these six, only two belong on show: this one, which runs on into 1 March, and the one from
  // 18:00 that day. The shift ending at 00:00 is over just as the day begins; the others are
  // unpublished, on the next day or somebody else's.
  shiftOn(MARA, '2027-02-28', '22:00', '06:00', placed)
  shiftOn(MARA, '2027-02-28', '16:00', '00:00')
  shiftOn(MARA, '2027-03-01', '18:00', '00:00')
  shiftOn(MARA, '2027-03-01', '08:00', '12:00', { published: 0 })
  shiftOn(MARA, '2027-03-02', '08:00', '12:00')
  shiftOn(OWEN, '2027-03-01', '08:00', '12:00')
  await calendar.refresh()
  // Relies on the entries coming in order of their start, the night before first.
  const [night, evening, ...others] = shiftsIn(calendar)
  expect(night).toMatchObject({ start: '2027-02-28 22:00', end: '2027-03-01 06:00', opens: false })
  // Venue, area and role follow the word when the shift has them. The evening shift below has
  // none, so its title is the bare word, and its end at 00:00 is shown as 24:00 of the day it
  // began.
  expect(night.title).toMatch(/^Shift: Harbour Gate Centre, .+, .+/)
  expect(evening).toMatchObject({ title: 'Shift', start: '2027-03-01 18:00', end: '2027-03-01 24:00' })
  expect(others).toEqual([])
  // Looks through the whole row and not just the title, because anything the server sends can be
  // read in the browser even if no page shows it.
  expect(JSON.stringify(night.row)).not.toMatch(/Watch him|wrk_id/)
  expect(calendar.tabs.tabs[0]).toMatchObject({ name: 'wh', count: 2 })
  await calendar.toggle('wh')
  expect(shiftsIn(calendar)).toEqual([])
  await calendar.showUsual(true)
  expect(calendar.entries).toEqual([])
})

// A shift takes the place of the working hours of its day, unless the viewer may change those
// hours and so needs to reach them. Without the rota a colleague's shift stays hidden, and the
// hours then have to stay, or the day would look free.
test.each([
  ['their own, and may change their hours', 'mara.osei', MARA, ['shift', 'working_hours']],
  ['their own, and may not', 'lena.marsh', LENA, ['shift']],
  ['a colleague’s, without the rota', 'mara.osei', OWEN, ['working_hours']],
  ['a colleague’s, without the rota or a change of hours', 'lena.marsh', OWEN, ['working_hours']],
  ['a colleague’s, with the rota', 'ravi.imlay', OWEN, ['shift', 'working_hours']],
])('who looks at %s, sees what they need to know of a day', async (_, name, person, kinds) => {
  const calendar = await open(name)
  sweep()
  await calendar.showPerson(person)
  await calendar.show('week', '2027-03-01')
  shiftOn(person, '2027-03-01', '09:00', '17:00')
  for (const day of ['2027-03-01', '2027-03-02'])
    service.store.insert('working_hours', {
      ...{ user_id: person, venue_id: 1 },
      ...{ start: `${day} 07:00`, end: `${day} 19:00` },
    })
  await calendar.refresh()
  const on = (day: string) =>
    calendar.entries
      .filter(({ start, row }) => start.startsWith(day) && ['shift', 'working_hours'].includes(row.typ))
      .map(({ row }) => row.typ)
  // Sorted, because both entries fall on one day and their order doesn't matter here. The second
  // day has no shift, so its hours are there for each of these viewers.
  expect(on('2027-03-01').sort()).toEqual(kinds)
  expect(on('2027-03-02')).toEqual(['working_hours'])
})

test('the default week fills a week once, and clearing it leaves the next one alone', async () => {
  const calendar = await open()
  sweep()
  await calendar.showUsual(true)
  const { first, after } = calendar.window
  const usual = new Addition(calendar, `${first} 09:00`)
  // The form proposes a quarter of an hour, 09:00 to 09:15, and this makes it a whole day's work.
  Object.assign(usual.hours.to, { hour: '17', minute: '00' })
  // No single venue is chosen, so the form has none and doesn't count as complete. The items are
  // evaluated from left to right, so the refusal is read once the save is over.
  expect([await usual.save(), usual.refusal]).toEqual([false, 'Please answer all fields'])
  usual.hours.venue = calendar.venues[0].id
  expect(await usual.save()).toBe(true)
  await calendar.refresh()
  expect(hours(calendar)).toEqual([`${first} 09:00 17:00`])

  await calendar.showUsual(false)
  const fill = async (range: 'thisweek' | 'multiweek', weeks = 1) => {
    const form = new WeeksForm(calendar, true)
    Object.assign(form, { range, weeks })
    await form.save()
  }
  await fill('thisweek')
  // These two weeks include the one just filled. Its hours must not be entered a second time, so
  // there are two rows and not three.
  await fill('multiweek', 2)
  const entered = () =>
    service.store
      .all<{ start: string }>('SELECT start FROM working_hours ORDER BY start')
      .map(({ start }) => start)
  expect(entered()).toEqual([`${first} 09:00`, `${after} 09:00`])

  const ongoing = new WeeksForm(calendar, true)
  ongoing.range = 'ongoing'
  const end = addMonths(after, 6)
  // Moves the default hours to the weekday on which the range ends. The end itself is not filled,
  // so the last entry must lie exactly seven days before it; an entry on `end` would mean a day
  // too many.
  service.store.run('UPDATE default_hours SET weekday = ?', [weekdayOf(end)])
  await ongoing.save()
  expect(entered().at(-1)).toBe(`${addDays(end, -7)} 09:00`)
  // Dates compare as text, and a start with a time sorts after its bare date. So this removes
  // hours from the day after `after` onwards and keeps those at 09:00 on `after`.
  service.store.run('DELETE FROM working_hours WHERE start > ?', [addDays(after, 1)])

  const clearing = new WeeksForm(calendar, false)
  clearing.range = 'thisweek'
  expect(await clearing.save()).toBe(true)
  // The hours at 09:00 on `after` begin on the very day where the clearing ends, so that end has
  // to be exclusive for them to survive.
  expect(entered()).toEqual([`${after} 09:00`])
})

test('who clears a week anew after a lost answer clears what is there by then', async () => {
  const calendar = await open()
  sweep()
  const hour = { user_id: DANA, venue_id: calendar.venues[0].id }
  // Puts new hours into the same week each time before clearing it, so a count of 0 proves that
  // this very call deleted something.
  const clear = async () => {
    const { first } = calendar.window
    service.store.insert('working_hours', { ...hour, start: `${first} 09:00`, end: `${first} 17:00` })
    const form = new WeeksForm(calendar, false)
    await form.show()
    form.range = 'thisweek'
    const isCleared = await form.save()
    form.leave()
    return [isCleared, service.store.count('working_hours')]
  }
  // The service does the work but its answer never arrives, which is why the first attempt reports
  // failure although no hours are left.
  service.loseNextAnswer('clearworkinghours')
  expect(await clear()).toEqual([false, 0])
  // The second clearing looks just like the first. It must not pass for a repetition of that one,
  // or the hours inserted since would remain.
  expect(await clear()).toEqual([true, 0])
})

test('what is refused late comes back with the person it is for', async () => {
  const calendar = await open('ravi.imlay')
  // A first and a last name of two words each show that the name comes back whole.
  service.store.run("UPDATE users SET first_name = 'Ana Maria', last_name = 'da Silva' WHERE id = ?", [OWEN])
  await calendar.showPerson(OWEN)
  const addition = new Addition(calendar, `${calendar.window.first} 10:45`)
  addition.choose('work')
  addition.hours.venue = calendar.venues[0].id
  service.refuseNext('createworkinghours', 422)
  // Not awaited, so that the calendar moves to another person while the request is still on its
  // way.
  const saving = addition.save()
  // A busy form doesn't follow the calendar and keeps Owen. Once the refusal arrives, the form
  // turns the calendar back to its own person, so what was written is seen beside the right name.
  void calendar.choosePerson(ownPerson())
  expect(await saving).toBe(false)
  expect(nameOf(calendar.person)).toBe('Ana Maria da Silva')
})

test('what was left comes back only for the same person and time', async () => {
  const calendar = await open('ravi.imlay')
  const { first } = calendar.window
  const begin = async (mode: Mode, time: string) => {
    const addition = new Addition(calendar, `${first} ${time}`)
    await addition.show()
    // Read before `choose`, which sets the mode itself and would hide whether anything was
    // resumed.
    const { mode: resumed } = addition
    addition.choose(mode)
    return { addition, resumed }
  }
  const { addition } = await begin('work', '13:15')
  addition.hours.to.hour = '20'
  // Vue handles changes in a later tick; leaving earlier could miss the hour just written.
  await nextTick()
  addition.leave()
  const { addition: other, resumed } = await begin('holiday', '08:15')
  expect(resumed).toBeUndefined()
  other.timeOff!.content.details = 'Wedding'
  await nextTick()
  other.leave()
  await calendar.showPerson(OWEN)
  // Same time and same kind, but another person: the words about the wedding must not turn up in a
  // request for Owen.
  expect((await begin('holiday', '08:15')).addition.timeOff!.content).toMatchObject({
    details: '',
    owner: OWEN,
  })
  await calendar.choosePerson(ownPerson())
  // The hours are remembered under person, kind of week and starting time. With all three the same
  // again, the end at 20 is back instead of the proposed 13:30.
  const again = await begin('work', '13:15')
  expect([again.resumed, again.addition.hours.to.hour]).toEqual(['work', '20'])
})

test('another kind of time off is asked for the same days, and each keeps its own words', async () => {
  const calendar = await open('ravi.imlay')
  const addition = new Addition(calendar, '2027-03-01 09:00')
  await addition.show()
  addition.choose('holiday')
  Object.assign(addition.timeOff!.content, { type: 1, several: true, to: '2027-03-05', details: 'Wedding' })
  // Goes by way of working hours, so that the days have to outlast a kind that isn't time off.
  addition.choose('work')
  addition.choose('absence')
  const days = { several: true, from: '2027-03-01', to: '2027-03-05' }
  // Only the days go along. Type and details belong to the kind they were written for: a holiday's
  // type means nothing to an absence.
  expect(addition.timeOff!.content).toMatchObject({ ...days, details: '' })
  expect(addition.timeOff!.content.type).toBeUndefined()
  addition.choose('holiday')
  expect(addition.timeOff!.content).toMatchObject({ type: 1, details: 'Wedding' })
  addition.close()
})

test('whoever was picked for one kind counts for all of them', async () => {
  const calendar = await open('ravi.imlay')
  const addition = new Addition(calendar, '2027-03-01 09:00')
  await addition.show()
  addition.choose('holiday')
  addition.timeOff!.content.owner = OWEN
  // The calendar follows, and a slow server takes its time for that.
  const following = calendar.showPerson(OWEN)
  addition.choose('work')
  // The calendar still waits for Owen's data, so the form for hours can't be used yet. That must
  // not undo the choice of person, as `owner` shows next.
  expect(addition.ready).toBe(false)
  addition.choose('absence')
  expect(addition.owner).toBe(OWEN)
  addition.choose('work')
  await following
  const { ready, hours, weeks } = addition
  // Following the calendar to Owen renews the known state of the form together with its person, so
  // `begun` stays false: nobody has written anything yet.
  expect([ready, hours.begun, hours.person.id_usr, weeks.person.id_usr]).toEqual([true, false, OWEN, OWEN])
  addition.close()
})

test('a night from Sunday to Monday stands at both ends of the default week', async () => {
  const calendar = await open()
  sweep()
  const night = { user_id: DANA, venue_id: 1, weekday: 'Sun', start: '22:00', end: '06:00' }
  service.store.insert('default_hours', night)
  await calendar.showUsual(true)
  const { first } = calendar.window
  // The week runs from Monday to Sunday. The night of the Sunday before still reaches into Monday
  // until 06:00, so the one row appears on day -1 and on day 6.
  expect(hours(calendar)).toEqual([addDays(first, -1), addDays(first, 6)].map((day) => `${day} 22:00 06:00`))
  // The first entry starts before the window. Its weekday comes from its own date, so the form
  // says Sunday and not the Monday on which the week begins.
  const form = new HoursForm(calendar, calendar.entries[0].row)
  expect(form.weekday).toBe('Sun')
})

test('known hours are changed and deleted, and what is refused stays in the form', async () => {
  const calendar = await open()
  sweep()
  const { first } = calendar.window
  service.store.insert('working_hours', {
    user_id: DANA,
    venue_id: calendar.venues[0].id,
    start: `${first} 09:10`,
    end: `${first} 23:59`,
  })
  await calendar.refresh()
  const form = new HoursForm(calendar, entryOn(calendar, first))
  // Ten past is not one of the quarters on offer, yet the form keeps it. 23:59 is read as 24:00,
  // the end of the day.
  expect([form.from.minute, form.to.hour]).toEqual(['10', '24'])
  // Makes the end 08:00 of the same day, before the start at 09:10. The next change moves it to
  // 06:30 of the following day, which is later again.
  form.to.hour = '08'
  expect([await form.save(), form.failure]).toEqual([false, 'The end must be later than the start.'])
  Object.assign(form.to, { day: addDays(first, 1), hour: '06', minute: '30' })
  expect(await form.save()).toBe(true)
  await calendar.refresh()
  expect(hours(calendar)).toEqual([`${first} 09:10 06:30`])

  const known = entryOn(calendar, first)
  expect(await new HoursForm(calendar, known).remove()).toBe(true)
  // The hours are already gone, but deleting them again counts as success: what somebody wanted is
  // the case.
  expect(await new HoursForm(calendar, known).remove()).toBe(true)
  await calendar.refresh()
  expect(hours(calendar)).toEqual([])
})

// Both name the same midnight, once as the end of a day and once as the start of the next. Saving
// untouched hours must give back the same text, because mixing up the day would stretch them by a
// day or end them before they start.
test.each([
  ['24:00', 'of the same day', 0],
  ['00:00', 'of the next day', 1],
])('hours that end at %s %s keep their length when they are saved again', async (end, _day, later) => {
  const calendar = await open()
  sweep()
  const { first } = calendar.window
  const place = { user_id: DANA, venue_id: calendar.venues[0].id }
  const times = { start: `${first} 16:00`, end: `${addDays(first, later)} ${end}` }
  service.store.insert('working_hours', { ...place, ...times })
  service.store.insert('default_hours', { ...place, weekday: 'Mon', start: '16:00', end })
  await calendar.refresh()
  expect(await new HoursForm(calendar, entryOn(calendar, first)).save()).toBe(true)
  expect(service.store.one('SELECT start, end FROM working_hours')).toEqual(times)

  await calendar.showUsual(true)
  expect(await new HoursForm(calendar, entryOn(calendar, first)).save()).toBe(true)
  expect(service.store.one('SELECT start, end FROM default_hours')).toEqual({ start: '16:00', end })
})

test('who changes when somebody works leaves whose hours they are to others, and the other way round', async () => {
  const calendar = await open('ravi.imlay')
  await calendar.showPerson(DANA)
  sweep()
  const { first } = calendar.window
  const place = { user_id: DANA, venue_id: calendar.venues[0].id }
  service.store.insert('working_hours', { ...place, start: `${first} 09:00`, end: `${first} 17:00` })
  service.store.insert('default_hours', { ...place, weekday: 'Mon', start: '09:00', end: '17:00' })
  for (const usual of [false, true]) {
    await calendar.showUsual(usual)
    // The round before left the calendar with Owen, and its hours are now his, so Dana has to be
    // shown again.
    await calendar.showPerson(DANA)
    const entry = entryOn(calendar, first)
    // Two forms on the same hours, both open before either saves. The second still knows the old
    // end at 17:00 and must send only the person, or it would undo the 18:00 of the first.
    const [times, person] = [new HoursForm(calendar, entry), new HoursForm(calendar, entry)]
    await Promise.all([times.show(), person.show()])
    times.to.hour = '18'
    expect(await times.save()).toBe(true)
    // Only the id is sent to the server, so one's own record with another id will do for a chosen
    // colleague.
    await person.choosePerson({ ...ownPerson(), id_usr: OWEN })
    expect(await person.save()).toBe(true)
    const table = usual ? 'default_hours' : 'working_hours'
    // Days are stored with a date and the default week without one; the pattern looks at the end
    // of the text and fits both.
    expect(service.store.one(`SELECT user_id, end FROM ${table}`)).toEqual({
      user_id: OWEN,
      end: expect.stringMatching(/18:00$/),
    })
  }
})

test('a colleague’s calendar may be looked at, but only who has full access changes it', async () => {
  const calendar = await open('mara.osei')
  service.store.insert('working_hours', {
    user_id: OWEN,
    venue_id: 1,
    start: `${calendar.window.first} 09:00`,
    end: `${calendar.window.first} 17:00`,
  })
  expect([calendar.mayAdd, calendar.mayAddHere]).toEqual([true, true])
  await calendar.showPerson(OWEN)
  expect(keys.get('selected_staff')).toBe(String(OWEN))
  expect(calendar.mayAddHere).toBe(false)
  const [entry] = calendar.entries.filter(({ row }) => row.typ === 'working_hours')
  expect(entry.opens).toBe(false)
  // Built directly, although the entry doesn't open on the page: the right to change hours must
  // not depend on what the page offers.
  const form = new HoursForm(calendar, entry.row)
  expect([await form.save(), form.failure]).toEqual([
    false,
    'You are not allowed to change these working hours.',
  ])

  // Who may only add sees nobody's hours, whichever way they ask.
  await signIn('tom.brandt@example.org')
  // Asks the service without a calendar, so the refusal can't come from something the page merely
  // hides.
  await expect(calendarService.defaultWeek(OWEN, calendar.window)).rejects.toThrow('not allowed')
  await expect(calendarService.venues(OWEN)).rejects.toThrow('not allowed')

  const reader = await open('lena.marsh')
  expect([reader.mayAdd, reader.mayPlanWeeks]).toEqual([false, false])
  const manager = await open('ravi.imlay')
  await manager.showPerson(OWEN)
  expect(manager.additions).toEqual(['work', 'holiday', 'absence'])
  await manager.show('month', '2027-02-10')
  const again = new StaffCalendar()
  // The address alone brings back person, view and date, so a calendar can be reopened where it
  // was.
  await again.open(manager.address)
  expect([again.person.id_usr, again.title]).toEqual([OWEN, 'February 2027'])
  // Somebody else signing in begins with their own calendar and not with the colleague last looked
  // at. The id is text here and a number above, which is why ids are compared with `same`
  // elsewhere.
  expect((await open()).person.id_usr).toBe(String(DANA))
})

test('a calendar that could not be loaded comes with the network', async () => {
  await signIn()
  const calendar = new StaffCalendar()
  // Cut off only after signing in, which needs the service itself.
  cutOff()
  await calendar.open()
  expect(calendar.feed.state).toBe('failed')
  await reconnect()
  // Nobody asks for a refresh: the return of the network alone has to start the loading, which
  // takes a while, so the state is polled.
  await expect.poll(() => calendar.feed.state).toBe('there')
  calendar.leave()
})

test('a calendar shows the alerts that somebody received, not those they sent', async () => {
  const calendar = await open()
  // A month that has just begun has none yet.
  await calendar.show('month', addDays(today(), -1))
  const alerts = () => calendar.entries.filter(({ row }) => row.typ === 'notification')
  // Throws if Dana has no alert in that month, so the test can't pass on an empty calendar.
  const [{ row }] = alerts()
  const sql = "UPDATE message_copies SET role = 'from' WHERE message_id = ? AND user_id = ?"
  // Makes Dana the sender of her copy. The message itself remains, so only her role in it can take
  // it off the calendar.
  service.store.run(sql, [row.id, DANA])
  await calendar.refresh()
  expect(alerts().map((alert) => alert.row.id)).not.toContain(row.id)
})

test('requests of time off stand there with what became of them', async () => {
  const calendar = await open('ravi.imlay')
  const { first } = calendar.window
  service.store.execute(`DELETE FROM time_off WHERE user_id IN (${DANA}, ${OWEN})`)
  // The absence begins two days before the window and touches it only on its first day, so it is
  // found by overlap and not by its start.
  service.store.insert('time_off', {
    org_id: 655,
    user_id: OWEN,
    kind: 'absence',
    type_id: 11,
    first_day: addDays(first, -2),
    last_day: first,
    status: 7,
    record: { reason_details: 'Flu' },
  })
  const see = async () => {
    await calendar.showPerson(OWEN)
    return calendar.entries.find(({ row }) => row.typ === 'Absence')!
  }
  const entry = await see()
  expect(entry).toMatchObject({ title: 'Sickness (Query Raised)', wholeDays: true, opens: true })
  expect(entry.row.reason_details).toBe('Flu')

  const other = await open('mara.osei')
  await other.showPerson(OWEN)
  const [seen] = other.entries.filter(({ row }) => row.typ === 'Absence')
  // A colleague learns of the absence but not of its reason. The field has to be missing
  // altogether; an empty one would still tell that there is something to know.
  expect(seen.row).not.toHaveProperty('reason_details')
})

test('a calendar that can’t be loaded shows nothing of before', async () => {
  const calendar = await open()
  service.refuseNext('getallevents', 500)
  await calendar.turn(-1)
  // Entries of the week before would look like those of the new one, so they go. The count becomes
  // unknown instead of 0, which would claim that there is nothing.
  expect([calendar.feed.state, calendar.entries, calendar.tabs.count]).toEqual(['failed', [], undefined])
  // Only one request was refused, so simply loading again is enough to recover.
  await calendar.refresh()
  expect(calendar.tabs.count).toBeGreaterThan(0)
})
