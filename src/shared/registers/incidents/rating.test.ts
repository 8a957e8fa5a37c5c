/*
 * Runs ratings and status reasons against the test service, with refusals and a lost network. The
 * tests take the newest incident of a category with status 1 and build its ratings from the
 * fetched details. What counts in the end is read back from the service, not only from the rating.
 */
import { beforeEach, expect, test } from 'vitest'
import { network } from '@/core/network'
import { addNotesPopupService } from '@/shared/records/notes/requests'
import { questions } from '@/ui/dialogs'
import { service, signIn } from '../../../../tests/support/service'
import { IncidentReport } from './incidentReport'
import { rate, ratingsOf } from './rating'
import { StatusReason } from './statusReason'

/**
 * These two are category ids; CLOSED is the id of a status.
 */
const SECURITY = 1
const SAFETY = 2
const CLOSED = 3

beforeEach(() => signIn())

async function ratedIncident(category: number) {
  const { id } = service.store.one<{ id: number }>(
    'SELECT id FROM incidents WHERE category_id = ? AND status = 1 ORDER BY date DESC',
    [category],
  )!
  // Relies on the order of `ratingsOf` and on both being offered: it drops ratings that the person
  // may not change, which would shift the places.
  const [status, priority] = ratingsOf(await IncidentReport.getIncidentReportDetail(id))
  return { id, status, priority }
}
const statusOf = async (id: number) =>
  (await IncidentReport.getIncidentReportDetail(id)).incident_details.status

test('a refused value goes back to what it was, and the newest arrives last', async () => {
  const { id, status } = await ratedIncident(SAFETY)
  const before = status.value
  const [one, other] = status.options.filter((option) => option.id !== before)

  service.refuseNext('IncidentReportStatusUpdate', 403)
  expect(await rate(status, one.id)).toBe(false)
  expect(status.value).toBe(before)

  // The second call finds `sending` set and gets the same promise. The loop in `sendNewest` has
  // already sent `one`, sees that the value is now `other` and sends that next, so both calls
  // resolve with true.
  expect(await Promise.all([rate(status, one.id), rate(status, other.id)])).toEqual([true, true])
  expect(status.value).toBe(other.id)
  expect(await statusOf(id)).toBe(other.id)
})

test('without a network nothing is sent, and people are told so', async () => {
  const { priority } = await ratedIncident(SAFETY)
  const before = priority.value
  dispatchEvent(new Event('offline'))
  // `rate` gives up before it touches the value, so there is nothing to put back.
  expect(await rate(priority, 1)).toBe(false)
  dispatchEvent(new Event('online'))
  expect(priority.value).toBe(before)
  expect(questions.pop()?.title).toBe('No connection')

  // A check without an answer is no reason not to try.
  network.online = false
  // It has to differ from the known value, since `rate` resolves with true for an equal one
  // without sending anything.
  const other = priority.options.find(({ id }) => id !== before)!
  expect(await rate(priority, other.id)).toBe(true)
})

test('a status that needs a reason waits for it, and the reason is kept once', async () => {
  const { id, status } = await ratedIncident(SECURITY)
  expect(status.options.filter((option) => status.asksReason!(option.id))).toEqual([
    { id: CLOSED, name: 'Closed' },
  ])
  // The same status asks for no reason here, because the restriction is compared with the
  // incident's own details.
  expect((await ratedIncident(SAFETY)).status.asksReason!(CLOSED)).toBe(false)

  const reason = new StatusReason(status, CLOSED)
  reason.text = '  '
  expect(await reason.save()).toBe(false)
  expect(reason.wrong.note_jnt).toBeTruthy()

  reason.text = 'The shop takes it no further.'
  // The first refusal hits the note and the second the status, after the note was stored. The
  // third save must therefore send only the status, or the note would be there twice.
  service.refuseNext('insertComms', 500)
  expect(await reason.save()).toBe(false)
  service.refuseNext('IncidentReportStatusUpdate', 500)
  expect(await reason.save()).toBe(false)
  expect(await statusOf(id)).toBe(1)

  expect(await reason.save()).toBe(true)
  expect(await statusOf(id)).toBe(CLOSED)
  const notes = await addNotesPopupService.notes({ module: 213, record: id })
  expect(notes.filter(({ message }) => message === reason.text)).toHaveLength(1)
})
