/*
 * Signs in as three people in turn and checks which pages each can list and open, with the
 * refusals told apart by their status.
 */
import { expect, test } from 'vitest'
import { address, constanObject } from '@/core/addresses'
import { webRequestObject } from '@/core/requests'
import { signIn } from '../../tests/support/service'

const ask = <Answer>(url: string, ...parts: number[]) =>
  webRequestObject.postRequest<Answer>('GET', address(url, ...parts))
const listed = async (within: number) =>
  (await ask<{ page_id: number }[]>(constanObject.dynamicDashboardList, within, 1)).map(
    ({ page_id }) => page_id,
  )

test('pages are listed and read by those to whom they are open', async () => {
  const [GUIDES, EMERGENCIES, CASH] = [41, 501, 507]
  await signIn()
  expect(await listed(GUIDES)).toEqual([EMERGENCIES, 502, CASH])
  // Page 501 hangs under 41 and has pages under itself, so the same call lists the next level.
  expect(await listed(EMERGENCIES)).toEqual([504, 505, 506])
  expect(await ask(constanObject.dynamicPages, CASH)).toMatchObject({ name: 'Cash collections' })

  await signIn('mara.osei@example.org')
  expect(await listed(GUIDES)).toEqual([EMERGENCIES, 502])
  // 403 is for a page that the person has but may not open, 404 for one not among their pages at
  // all.
  await expect(ask(constanObject.dynamicPages, CASH)).rejects.toMatchObject({ status: 403 })
  await signIn('elin.varga@example.org')
  await expect(ask(constanObject.dynamicPages, 502)).rejects.toMatchObject({ status: 404 })
})
