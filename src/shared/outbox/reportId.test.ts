/*
 * Reloads the module between ids and sets the clock to 0, so only the stored last id can keep the
 * numbers rising.
 */
import { expect, test, vi } from 'vitest'

test('no report gets the id of an earlier one, even if the clock was put back meanwhile', async () => {
  const open = async () => {
    vi.resetModules()
    return (await import('./reportId')).newReportId
  }
  const first = (await open())()
  vi.useFakeTimers({ toFake: ['Date'], now: 0 })
  const newReportId = await open()
  expect([newReportId(), newReportId()]).toEqual([first + 1, first + 2])
  vi.useRealTimers()
})
