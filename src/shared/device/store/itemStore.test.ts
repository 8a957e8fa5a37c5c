/*
 * Plays out the life of a stored item between several users, and then what a refused token leads
 * to. Signing in again switches the user, and `keys` then holds that user's id, access level and
 * token. The store itself remembers nobody: it reads the token for each request, so whoever signed
 * in last is the one who acts.
 */
import { expect, test } from 'vitest'
import { keys } from '@/core/keys'
import { webRequestObject } from '@/core/requests'
import { signIn } from '../../../../tests/support/service'
import { getSharedService } from './itemStore'

const dana = 'dana.whitlow@example.org'
const ravi = 'ravi.imlay@example.org'
const lena = 'lena.marsh@example.org'
const type = 'webAppWidgetDashboards'

/**
 * Returns the same object for each user, so an older `store` variable would act for the new one
 * too.
 */
async function as(email: string) {
  await signIn(email)
  return getSharedService()!
}

test('nobody has a store before signing in', () => {
  keys.clear()
  expect(getSharedService()).toBeUndefined()
})

test('items belong to their user, who changes, shares and deletes them', async () => {
  let store = await as(dana)
  // Read now, because the next sign-in replaces it, and readers need the owner's id for
  // `sharedBy`.
  const uid = keys.get('userId')
  const { data } = await store.putItem({
    input: { key: 'a', type, payload: { title: 'Mine', widgets: [1] } },
  })
  expect(data.put).toMatchObject({ key: 'a', uid, type, isShared: false, readyOnly: false })
  await store.patchItem({ input: { key: 'a', patchKey: 'title', data: { value: 'Ours' } } })
  expect((await store.getItem({ id: 'a' })).data.get?.payload).toEqual({ title: 'Ours', widgets: [1] })

  store = await as(ravi)
  const raviId = keys.get('userId')
  // An unshared item reads as null, whereas changing it is refused with an error.
  expect((await store.getItem({ id: 'a', sharedBy: uid })).data.get).toBeNull()
  await expect(
    store.patchItem({ input: { key: 'a', patchKey: 'title', data: { value: '' } } }),
  ).rejects.toThrow('This no longer exists.')

  // Lena signs in here just to reveal her access level; Dana must be back before sharing.
  store = await as(lena)
  const level = keys.get('access_level')
  store = await as(dana)
  // Ravi is reached by his id and Lena through her level, so the loop tries both ways.
  await store.share({ input: { key: 'a', users: [raviId], accessLevels: [level] } })

  for (const reader of [ravi, lena]) {
    store = await as(reader)
    const lists = (await store.queryItems({ input: { type } })).data.query
    expect(lists.items).toEqual([])
    expect(lists.sharedItems).toMatchObject([{ key: 'a', uid, readyOnly: true, isShared: true }])
    expect(lists.sharedItems[0]).not.toHaveProperty('payload')
    expect((await store.getItem({ id: 'a', sharedBy: uid })).data.get?.payload).toHaveProperty(
      'title',
      'Ours',
    )
    // A reader's deletion leaves the owner's item alone: `clear` still returns it below.
    await store.deleteItem({ id: 'a' })
  }
  store = await as('elin.varga@example.org')
  expect((await store.queryItems({ input: { type } })).data.query.sharedItems).toEqual([])

  store = await as(dana)
  expect((await store.clear({ type })).data.clear.items).toMatchObject([
    { key: 'a', payload: { title: 'Ours' } },
  ])
  expect((await store.getItem({ id: 'a' })).data.get).toBeNull()
})

test('the storage service hands out credentials to whoever is signed in', async () => {
  await signIn(dana)
  const logon = () => webRequestObject.postAWSLoginRequest(APP_CONFIG.awsLogonURL!)
  expect(await logon()).toMatchObject({
    AuthenticationResult: { AccessToken: expect.stringMatching(/./), IdToken: expect.stringMatching(/./) },
    apikey: expect.stringMatching(/./),
  })
  // Any non-empty token still yields a store, so the refusal has to come from the service.
  keys.set('token', 'Bearer nobody')
  await expect(logon()).rejects.toMatchObject({ status: 401 })
  await expect(getSharedService()!.queryItems({ input: { type } })).rejects.toMatchObject({ status: 401 })
})
