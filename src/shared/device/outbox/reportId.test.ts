/*
 * Draws ids through separately loaded copies of the module, which stand for pages and share only
 * the stored last id.
 */
import { expect, test, vi } from 'vitest'

test('no report gets the id of another, neither of other pages nor after the clock was put back', async () => {
  const open = async () => {
    vi.resetModules()
    return (await import('./reportId')).newReportId
  }
  const pages = [await open(), await open()]
  vi.useFakeTimers({ toFake: ['Date'], now: 1_800_000_000_000 })
  const drawn = await Promise.all([...pages, ...pages].map((newReportId) => newReportId()))
  // Math.max(0, last + 1) now has to give 1_800_000_000_004, following four draws within one
  // frozen millisecond.
  vi.setSystemTime(0)
  drawn.push(await (await open())())
  vi.useRealTimers()
  expect(drawn.sort()).toEqual([0, 1, 2, 3, 4].map((more) => 1_800_000_000_000 + more))
})
