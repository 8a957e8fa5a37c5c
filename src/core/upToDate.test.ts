/*
 * Plays server answers by hand through `hearAnswer`, and counts the tries to see when failed work
 * runs again and when it is dropped. What is behind is kept for the whole module, so each test has
 * to end with nothing waiting.
 */
import { expect, test } from 'vitest'
import { Loaded } from './loaded'
import { bringUpToDate, hearAnswer, leavePage } from './upToDate'

const pass = () => new Promise((done) => setTimeout(done, 20))

test('what did not get through runs again with the next answer, not with those to itself', async () => {
  let tries = 0
  const renew = async () => {
    const asked = performance.now()
    // The first two tries resolve with false and the third gets through, so a fourth answer finds
    // nothing waiting and the count stays at 3.
    const isThere = ++tries === 3
    // One of several answers comes when the whole has failed already.
    setTimeout(() => hearAnswer(asked), 5)
    return isThere
  }
  await bringUpToDate(renew)
  await pass()
  expect(tries).toBe(1)
  for (const tried of [2, 3, 3]) {
    hearAnswer(performance.now())
    await pass()
    expect(tries).toBe(tried)
  }
})

test('what failed several times runs again once, and not for a page that was left', async () => {
  let tries = 0
  const list = new Loaded(() => Promise.reject<string>(new Error(`No answer ${++tries}`)))
  await list.refresh()
  // Each call hands over a new function, which the set can't merge. That one answer leads to one
  // try rests on `list.renew()`.
  const fail = () => bringUpToDate(() => list.renew())
  const triesAfterAnswer = async () => {
    await pass()
    tries = 0
    hearAnswer(performance.now())
    await pass()
    return tries
  }
  for (let time = 0; time < 3; time++) await fail()
  expect(await triesAfterAnswer()).toBe(1)
  const late = fail()
  // The try under way began on the page now left, so its failure is not kept; those that waited
  // already are cleared.
  leavePage()
  await late
  expect(await triesAfterAnswer()).toBe(0)
})
