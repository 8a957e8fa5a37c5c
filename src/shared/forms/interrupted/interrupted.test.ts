import '../../../../tests/support/phone'
import { expect, test, vi } from 'vitest'
import { keepInterrupted, takeInterrupted } from './interrupted'

test('a phone may end the application while it is out of sight, and only then something is kept', async () => {
  const turn = (hidden: boolean) => {
    vi.stubGlobal('document', { hidden })
    dispatchEvent(new Event('visibilitychange'))
  }
  const end = keepInterrupted('note', () => ({ text: 'A half' }))
  turn(true)
  expect(await takeInterrupted('note')).toEqual({ text: 'A half' })
  turn(true)
  turn(false)
  expect(await takeInterrupted('note')).toBeUndefined()
  turn(true)
  end()
  expect(await takeInterrupted('note')).toBeUndefined()
})
