/*
 * Checks that an alert about an incident ends only when the record has loaded while its page is
 * still open. It raises a call for help as one person, signs in again with the default account,
 * and runs `useShownRecord` with a load that it finishes by hand.
 */
import { effectScope } from 'vue'
import { expect, test } from 'vitest'
import { constanObject } from '@/core/addresses'
import { same } from '@/core/compare'
import { webRequestObject } from '@/core/requests'
import { alertsOverlay } from '@/shared/application/feeds/alertsOverlay'
import { alerts } from '@/shared/application/feeds/feeds'
import { router } from '@/shared/application/navigation/router'
import { signIn } from '../../../tests/support/service'
import { useShownRecord } from './shown'

test('a call for help is heard once its incident has come, unless its reader has left before', async () => {
  router.addRoute({ path: '/:start?', component: { render: () => null } })
  router.addRoute({ path: '/incident/:incident/detail', component: { render: () => null } })
  await signIn('lena.marsh@example.org')
  const place = { sos_inc_id: 1, latitude: 50, logitude: -3 }
  const { data } = await webRequestObject.postRequest<{ data: { inc_id: number } }>(
    'POST',
    constanObject.sosIncidentSubmit,
    place,
  )
  await signIn()
  await alerts.refresh()
  const id = String(data.inc_id)
  // An alert counts as heard once the overlay has no entry for its incident.
  const isHeard = () => !alertsOverlay.value.some(({ row_id }) => same(row_id, id))

  // Leaving comes first, since it must keep the alert; the second round needs it still there to
  // end it.
  for (const leaves of [true, false]) {
    await router.push(`/incident/${id}/detail`)
    // Filled by `load` with its `resolve`, so that the record comes only after the reader has
    // stayed or gone.
    let arrive = (_: object) => {}
    const load = () => new Promise<object>((resolve) => (arrive = resolve))
    const page = effectScope()
    const { detail } = page.run(() => useShownRecord('incidentReport', () => id, load))!
    if (leaves) await router.push('/')
    arrive({})
    await expect.poll(() => detail.value).toEqual({})
    expect(isHeard()).toBe(!leaves)
    // Stops the watcher, so that it doesn't live on into the next round.
    page.stop()
  }
})
