/*
 * Runs toggleBookmark against the test service and checks the states a person sees, the count
 * under bookmarkOnVOD and whom a bookmark belongs to. The records come from the service's store by
 * query. Each test starts signed in and without notices.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { constanObject } from '@/core/addresses'
import { keys } from '@/core/keys'
import { webRequestObject } from '@/core/requests'
import { notices } from '@/ui/notices'
import { service, signIn } from '../../../../tests/support/service'
import { toggleBookmark, type BookmarkKind } from './bookmarks'

/** What the person sees of a bookmark, one state after the other. */
async function press(kind: BookmarkKind, id: number, bookmarked = false): Promise<boolean[]> {
  const shown: boolean[] = []
  // `show` is called before the request and again after it, so a new bookmark gives [true, true]
  // when the service agrees and [true, false] when it refuses.
  await toggleBookmark(kind, id, bookmarked, (on) => shown.push(on))
  return shown
}

const newest = (table: string, where = '1') =>
  service.store.one<{ id: number }>(
    `SELECT id FROM ${table} WHERE org_id = 655 AND ${where} ORDER BY id DESC`,
  )!.id
/**
 * Gives back a function, so that the query runs within the test and not while the table of cases
 * is put together.
 */
const resource = (kind: string) => () => newest('resources', `kind = '${kind}'`)
const mail = () =>
  service.store.one<{ id: number }>(
    'SELECT message_id AS id FROM message_copies WHERE user_id = 1 AND starred = 0',
  )!.id

beforeEach(async () => {
  await signIn()
  // The array is imported and shared with the code under test, so it is emptied in place.
  notices.length = 0
})

describe('a bookmark', () => {
  test.each<[BookmarkKind, () => number]>([
    ['inmail', mail],
    ['incident', () => newest('incidents', 'status = 3 AND id NOT IN (SELECT record_id FROM bookmarks)')],
    ['offender', () => newest('offenders', 'id NOT IN (SELECT record_id FROM bookmarks)')],
    ['document', resource('document')],
    ['faq', resource('faq')],
    ['news', resource('news')],
    ['video', resource('video')],
    ['link', resource('link')],
  ])('of %s is set, then removed, and counted', async (kind, idOf) => {
    const id = idOf()
    // The service may give the count as a number or as a string, so it is compared as a number.
    const before = Number(keys.get('bookmarkOnVOD'))
    expect(await press(kind, id)).toEqual([true, true])
    expect([Number(keys.get('bookmarkOnVOD')), notices.at(-1)?.text]).toEqual([
      before + 1,
      'Added to your bookmarks.',
    ])
    await signIn()
    expect(Number(keys.get('bookmarkOnVOD'))).toBe(before + 1)
    expect(await press(kind, id, true)).toEqual([false, false])
    expect(Number(keys.get('bookmarkOnVOD'))).toBe(before)
    // Another device still shows it.
    expect(await press(kind, id, true)).toEqual([false, false])
  })

  test('goes back to what it was when the service refuses', async () => {
    // No incident has the id 0: `show` gets true at once, then the old false from the catch.
    expect(await press('incident', 0)).toEqual([true, false])
    expect(notices.at(-1)).toMatchObject({ kind: 'failure', text: 'This incident no longer exists.' })
  })

  test('belongs to one person, who must be allowed to read the record', async () => {
    const offender = newest('offenders')
    await press('offender', offender)
    await signIn('tom.brandt@example.org')
    expect(await press('offender', offender)).toEqual([true, false])
    await signIn('elin.varga@example.org')
    // Asked without toggleBookmark, which catches the failure and would keep the status from the
    // test.
    const answer = webRequestObject.postRequest('POST', constanObject.OffenderBookmarked, { id: offender })
    await expect(answer).rejects.toMatchObject({ status: 404 })
  })
})
