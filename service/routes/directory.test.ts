/*
 * Checks the venue and staff lists by asking for them with the client's own request and filter
 * helpers. Each test signs in first, as the answers depend on who asks. Some then change rows
 * straight in the service's store and ask again, to see that the lists follow.
 */
import { expect, test } from 'vitest'
import { address, constanObject } from '@/core/addresses'
import { keys } from '@/core/keys'
import { webRequestObject } from '@/core/requests'
import { hvlParameter, type HVLConditionList } from '@/shared/search/conditions/conditions'
import { service, signIn } from '../../tests/support/service'

type Row = Record<string, unknown> & { linked_venues: number[] }

async function list(url: string, conditions: HVLConditionList): Promise<Row[]> {
  const query = address(url, { hvl: hvlParameter(conditions) })
  return (await webRequestObject.postRequest<{ data: Row[] }>('GET', query)).data
}

const staff = (...conditions: HVLConditionList) => list(constanObject.GET_LIST_STAFF, conditions)
const venues = (...conditions: HVLConditionList) => list(constanObject.GET_LIST_VENUES, conditions)
const keyholder = { key: 'keyholder', op: '=', value: '1', join: 'and' } as const

test('the keyholders of a venue come in the order in which they are called', async () => {
  await signIn()
  const [{ id }] = await venues({ key: 'name', op: '=', value: 'Harbour Gate Centre' })
  const venue = Number(id)
  // A function rather than a list, because the order is asked for anew after each change to the
  // store.
  const calledAs = () => staff(keyholder, { key: 'linked_venues', op: '=', value: venue })
  const [first, second, ...others] = await calledAs()
  const everybody = await staff({ key: 'venue_id', op: '=', value: venue })
  // All keyholders number others.length + 2, so a longer list proves that somebody works here
  // without keys and that the keyholder filter does leave people out.
  expect(everybody.length).toBeGreaterThan(others.length + 2)

  const change = 'UPDATE staff_venues SET keyholder_priority = ? WHERE venue_id = ? AND user_id = ?'
  // Priority 99 should send the first keyholder to the end: a, b, c becomes b, c, a.
  service.store.run(change, [99, venue, first.staff_id])
  expect((await calledAs()).map(({ staff_id }) => staff_id)).toEqual(
    [second, ...others, first].map(({ staff_id }) => staff_id),
  )
  // Nor do people call somebody who has left.
  service.store.run('UPDATE users SET active = 0 WHERE id = ?', [second.staff_id])
  // With only two keyholders others is empty, and the first one, now last in order, is the one
  // left to call.
  expect((await calledAs())[0].staff_id).toBe([...others, first][0].staff_id)
})

test('somebody may hold the keys of some of their venues only', async () => {
  await signIn()
  const user = { key: 'user_id', op: '=', value: Number(keys.get('userId')) }
  const all = await venues(user)
  service.store.run('UPDATE staff_venues SET keyholder = 0 WHERE user_id = ? AND venue_id = ?', [
    user.value,
    all[0].id,
  ])
  // The person still belongs to the first venue, so the filter by person alone would list it; only
  // both conditions together leave it out.
  expect(await venues({ ...user, join: 'and' }, keyholder)).toEqual(all.slice(1))
})

test('whoever may not see the staff directory learns how to reach keyholders only', async () => {
  await signIn('tom.brandt@example.org')
  const contacts = (rows: Row[]) =>
    new Set(rows.flatMap(({ email, work_mobile, personal_mobile }) => [email, work_mobile, personal_mobile]))
  const holders = await staff({ ...keyholder, value: '1' })
  expect(contacts(holders)).not.toContain('')
  // The value '0' asks for those without keys. Their contact columns all come back as empty text,
  // so the set shrinks to one empty string.
  expect(contacts(await staff({ ...keyholder, value: '0' }))).toEqual(new Set(['']))
  // And only of those whose keys open one of their own venues, which are all that they see named.
  expect(new Set(holders.map(({ venue_name }) => venue_name))).toEqual(new Set(['Quayside Car Park']))
  // A filter by the name of a venue that this person isn't offered finds nobody, so it can't tell
  // who works there.
  expect(await staff({ key: 'venue_name', op: 'contains', value: 'Harbour' })).toEqual([])
})

test('whoever works at certain venues only is offered no others, and nobody those of another organisation', async () => {
  await signIn('tom.brandt@example.org')
  expect((await venues()).map(({ name }) => name)).toEqual(['Quayside Car Park'])
  await signIn('elin.varga@example.org')
  expect(new Set((await venues()).map(({ org_name }) => org_name))).toEqual(new Set(['Tarnbrook Estates']))
})
