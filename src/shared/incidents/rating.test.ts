/*
 * Runs `rate` on the status of the first listed incident, then compares the rating with what the
 * service reports.
 */
import { expect, test } from 'vitest'
import { constanObject } from '@/core/addresses'
import { fetchRestBlock } from '@/shared/rows/requests'
import { service, signIn } from '../../../tests/support/service'
import { incidentDetails } from './details'
import { rate, ratingsOf } from './rating'

test('a refused value goes back to what it was, and the newest arrives last', async () => {
  await signIn()
  const { data } = await fetchRestBlock<{ incId: number }>(constanObject.GET_LIST_INCIDENTS, {
    start: 0,
    limit: 1,
  })
  const [{ incId }] = data
  const [status] = ratingsOf(await incidentDetails(incId), {})
  const before = status.value
  // The current value has to be left out, since `rate` returns without a request when nothing
  // changes.
  const [one, other] = status.options.filter(({ id }) => String(id) !== String(before))

  service.refuseNext('updateIncidentStatus', 403)
  await rate(status, one.id)
  expect(status.value).toBe(before)

  // The second call finds `sending` set and only leaves its value; the first call's loop sends
  // that next.
  await Promise.all([rate(status, one.id), rate(status, other.id)])
  expect(status.value).toBe(other.id)
  expect((await incidentDetails(incId)).incident_details.status).toBe(other.id)
})
