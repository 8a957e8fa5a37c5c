/*
 * Tries how an incident's page reads its record: the order of answers, goods claimed, places,
 * paths and times, and then what the service tells about neighbours and people. The first tests
 * hand small made-up records straight to the functions. The last two sign in first, pick their
 * incidents from the service's store by SQL and compare these with what getIncidentReportDetail
 * gives, so they depend on the rows the store holds.
 */
import { describe, expect, test } from 'vitest'
import type { Id } from '@/core/ids'
import type { AnswerRow, IncidentDetailRecord } from '@/shared/registers/incidents/details'
import { IncidentReport } from '@/shared/registers/incidents/incidentReport'
import { hoursOf } from '@/shared/questions/timetable'
import { service, signIn } from '../../../tests/support/service'
import { answersOf } from '@/shared/registers/incidents/told/answers'
import { isWorthNothing } from '@/shared/registers/incidents/told/claims'
import { addressOf, isPointOfInterest, isUnknown, pathOf } from '@/shared/registers/incidents/told/place'
import { periodOf } from './texts'

/**
 * The others are spread last, so a test that passes its own incident_details replaces the one with
 * inc_id 7.
 */
const record = (others: object = {}): IncidentDetailRecord => ({ incident_details: { inc_id: 7 }, ...others })

describe('answers', () => {
  const row = (question: string, fieldSortIndex?: Id, question_array_index?: Id) => ({
    ...{ question, question_type: 1, answer: 'x' },
    ...{ fieldSortIndex, question_array_index },
  })
  // Case by case: a row without a fieldSortIndex goes last, and '2' counts as a number beside 1.
  // Then question_array_index wins over fieldSortIndex, and 999 comes before 1000, which a
  // comparison as text would turn round. In the last case both indexes agree.
  const cases: [rows: AnswerRow[], order: string][] = [
    [[row('c'), row('b', '2'), row('a', 1)], 'a b c'],
    [[row('b', 2, 999), row('a', 1, 1000)], 'b a'],
    [[row('b', 2, 1200), row('a', 1, 1)], 'a b'],
  ]
  test.each(cases)('stand in the order of the form %#', (answer, order) => {
    const questions = {
      dyn_question_answer_group: true,
      dyn_question_answer: [{ question_id: 1, group: true, answer }],
    }
    const [{ rows }] = answersOf(record(questions)).groups
    expect(rows.map(({ question }) => question).join(' ')).toBe(order)
  })

  test('the timetable stands apart, and questions without a group show their first answer', () => {
    // Monday has no starting hour and is left out of the timetable; Tuesday has one and stays,
    // although its endM is empty.
    const days = [
      { day: 'Monday', startH: '', how: '' },
      { day: 'Tuesday', startH: '16', startM: '30', endH: '18', endM: '' },
    ]
    // The question with id '203' becomes the timetable and makes no group. The other isn't a
    // group, so only row a of its two is kept.
    const given = [
      { question_id: '203', question: 'When?', answer: days as never },
      { question_id: 4, group: false, answer: [row('a', 1), row('b', 2)] },
    ]
    const { timetable, groups } = answersOf(
      record({ dyn_question_answer_group: true, dyn_question_answer: given }),
    )
    expect(timetable).toEqual({ question: 'When?', days: days.slice(1) })
    // An empty endM reads as the full hour: '18' and '' give 18:00.
    expect(hoursOf(timetable!.days[0])).toBe('16:30 - 18:00')
    expect(groups).toEqual([{ rows: [row('a', 1)] }])
  })
})

test('there are goods to recover as long as anybody is claimed for some', () => {
  const claims = (...shares: string[]) =>
    shares.map((share, id) => ({ ofndr_id: id, civil_recovery_product_stock_value: share }))
  // With nobody claimed the answer is false, and one share of 55.00 among zeros is enough for
  // false too. Only where there are people and each share is zero or empty is it true.
  const worthNothing = [claims(), claims('0.00', '55.00'), claims('0.00', '')].map(isWorthNothing)
  expect(worthNothing).toEqual([false, false, true])
})

test('where it was, and which way somebody went', () => {
  const details = {
    inc_id: 7,
    address: 'High St',
    address2: '',
    address3: 'Unit 2',
    county: 'Kent',
    postcode: null,
  }
  // The street parts join into one line without the empty address2, the county has its own, and a
  // postcode of null leaves no line.
  expect(addressOf(details)).toEqual(['High St, Unit 2', 'Kent'])
  // Numbers and texts are mixed on purpose of the test: 1002 and '5' are unknown, 1000 and '3' are
  // points of interest, and '0' is neither. isUnknown is asked first, so it decides wherever both
  // would hold.
  const kinds = [1002, '5', 1000, '3', '0'].map((location_type) => {
    const place = { inc_id: 7, location_type }
    return isUnknown(place) ? 'unknown' : isPointOfInterest(place) ? 'point' : 'venue'
  })
  expect(kinds).toEqual(['unknown', 'unknown', 'point', 'point', 'venue'])

  const user_movement = [
    { lat: 51.1, lng: '-0.2' },
    { lat: 51.1, lng: '-0.3' },
    { lat: 51.2, lng: '-0.4' },
  ]
  // The middle point has the latitude of the first and is dropped although its longitude differs.
  // Numbers are given after that, so the last is 2 and not 3, and longitudes given as text come
  // out as numbers.
  expect(pathOf(record({ user_movement }))).toEqual([
    { lat: 51.1, lng: -0.2, number: 1 },
    { lat: 51.2, lng: -0.4, number: 2 },
  ])
})

test('when it was', () => {
  const period = (date: string, finish_date?: string) => periodOf({ inc_id: 7, date, finish_date })
  // An end on the same day is told by its time alone; the next case ends 65 minutes after it
  // began, but past midnight, and so repeats the date.
  expect(period('2020-03-01 09:05:00', '2020-03-01 09:40:00')).toBe('1 Mar 2020, 09:05 to 09:40')
  expect(period('2020-03-01 23:05:00', '2020-03-02 00:10:00')).toBe('1 Mar 2020, 23:05 to 2 Mar 2020, 00:10')
  expect(period('2020-03-01 09:05:00')).toBe('1 Mar 2020, 09:05')
})

test('an incident leads to those beside it in the list, and proposes what happened near it', async () => {
  await signIn()
  // This has to be the order of the list itself, newest first and by id among equal dates, or the
  // neighbours compared below would be others.
  const newest = service.store.all<{ id: number; date: string }>(
    'SELECT id, date FROM incidents WHERE org_id = 655 AND (status <> 4 OR reporter_id = 1) ORDER BY date DESC, id LIMIT 4',
  )
  const links = await Promise.all(
    newest.map(async ({ id }) => (await IncidentReport.getIncidentReportDetail(id)).link),
  )
  // The 0 in front stands for the newest having nothing before it. With ids [0, a, b, c, d] the
  // previous ones are 0, a, b, c and the next ones of the first three b, c, d; the next of d isn't
  // checked, as only four were read.
  const ids = [0, ...newest.map(({ id }) => id)]
  expect(links.map((link) => link!.previous)).toEqual(ids.slice(0, 4))
  expect(links.slice(0, 3).map((link) => link!.next)).toEqual(ids.slice(2))

  const { possible_linked_incidents: near, incident_details: here } =
    await IncidentReport.getIncidentReportDetail(newest[3].id)
  const all = [...(near?.before ?? []), ...(near?.after ?? [])]
  // json_each turns the one bound JSON text into rows, so a single placeholder takes however many
  // ids there are.
  const dates = service.store.all<{ date: string }>(
    'SELECT date FROM incidents WHERE id IN (SELECT value FROM json_each(?))',
    [JSON.stringify(all.map(({ inc_id }) => inc_id))],
  )
  const days = dates.map(({ date }) => Math.abs(Date.parse(date) - Date.parse(here.date!)) / 86_400_000)
  // This has to hold before the maximum means anything: Math.max of no days is -Infinity, which
  // would pass as within 7.
  expect(days.length).toBeGreaterThan(0)
  expect(Math.max(...days)).toBeLessThanOrEqual(7)
  expect(all.some(({ inc_id }) => inc_id === here.inc_id)).toBe(false)
})

test('people of an incident are told to those alone who may look people up', async () => {
  const { id } = service.store.one<{ id: number }>(
    `SELECT record_id AS id FROM record_links JOIN incidents ON incidents.id = record_id
     WHERE module = 213 AND other_module = 258 AND org_id = 655 AND status = 1`,
  )!
  await signIn()
  expect((await IncidentReport.getIncidentReportDetail(id)).linked_offenders).toHaveLength(1)
  service.store.run("UPDATE users SET permissions = json_set(permissions, '$.258', 4) WHERE id = 1")
  // Signing in again lets the next request run in a session begun after the rights were changed.
  await signIn()
  const { linked_offenders, Civil_recovery_offenders: claims } =
    await IncidentReport.getIncidentReportDetail(id)
  // Without that right both come as empty lists, the claims for goods as well as the linked
  // people.
  expect([linked_offenders, claims]).toEqual([[], []])
})
