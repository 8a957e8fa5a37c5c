/*
 * Drives one form object from the first refusal to a changed password. Each call of the helper
 * merges a few entries into the form and confirms it, so earlier entries stay in place and a step
 * names just what differs from the one before.
 */
import { expect, test } from 'vitest'
import { constanObject } from '@/core/addresses'
import { webRequestObject } from '@/core/requests'
import { service, signIn } from '../../../../tests/support/service'
import { ChangePassword } from './changePassword'

test('a new password is taken from who knows the current one and types the new one twice', async () => {
  await signIn('sofia.quarrie@example.org')
  const form = new ChangePassword()
  const change = async (entries: Partial<ChangePassword>) => {
    await Object.assign(form, entries).confirm()
    return form.failure
  }
  expect(await change({})).toBe('Please enter your current password')
  // "Northfield" meets the three mandatory rules plus upper and lower case: five, where six are
  // needed.
  expect(await change({ current: 'wrong', fresh: 'Northfield' })).toBe(
    'New password does not meet the requirements',
  )
  expect(await change({ fresh: 'Northfield-55' })).toBe('Passwords do not match')
  expect(await change({ repeated: 'Northfield-55' })).toBe('Your current password is not right.')
  const known = 'Northfield-5'
  expect(await change({ current: known, fresh: known, repeated: known })).toContain('other than your current')
  expect(form.changed).toBe(false)
  // Phones put a blank behind a word.
  Object.assign(form, { current: `${known} `, fresh: 'Northfield-55 ', repeated: 'Northfield-55' })
  service.loseNextAnswer('updatepassword')
  await change({})
  expect([form.offline === '', form.changed]).toEqual([false, false])
  expect(await change({})).toBe('')
  expect(form.changed).toBe(true)
  const entered = { email: 'sofia.quarrie@example.org', password: 'Northfield-55' }
  // Signing in with the trimmed password needs no expectation: a rejected request fails the test.
  await webRequestObject.postRequest('POST', constanObject.authenticateUser, entered)
})
