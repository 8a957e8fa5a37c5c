import { expect, test } from 'vitest'
import { bringUpToDate, hearAnswer } from './upToDate'

test('what did not get through runs again with the next answer, not with those to itself', async () => {
  let tries = 0
  const renew = async () => {
    const asked = performance.now()
    const isThere = ++tries === 3
    // One of several answers comes when the whole has failed already.
    setTimeout(() => hearAnswer(asked), 5)
    return isThere
  }
  const pass = () => new Promise((done) => setTimeout(done, 20))
  await bringUpToDate(renew)
  await pass()
  expect(tries).toBe(1)
  for (const tried of [2, 3, 3]) {
    hearAnswer(performance.now())
    await pass()
    expect(tries).toBe(tried)
  }
})
