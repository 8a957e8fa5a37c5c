/*
 * Checks how browsers and phone systems are recognised from what they say of themselves, and when
 * a version counts as outdated.
 */
import { expect, test } from 'vitest'
import { browserDetection, OSDetection, outdated } from './upgrade'

// Several agents name more than one browser: Opera also says Chrome, and Safari's version is the
// 17 after `Version/`, not the 605 after its name.
test.each([
  ['Mozilla/5.0 Chrome/120.0 Safari/537.36', 'Chrome', '120'],
  ['Mozilla/5.0 Chrome/120.0 Safari/537.36 OPR/106.0', 'Opera', '106'],
  ['Mozilla/5.0 AppleWebKit/605 Version/17.2 Safari/605.1', 'Safari', '17'],
  ['Mozilla/5.0 Gecko/2010 Firefox/121.0', 'Firefox', '121'],
  ['Mozilla/5.0 Trident/7.0; rv:11.0', 'IE', '11'],
  ['Something else', 'Navigator', '5.0'],
])('%s is %s %s', (agent, ...detected) => {
  expect(browserDetection(agent, { appName: 'Navigator', appVersion: '5.0' })).toEqual(detected)
})

test('phones are told by their system', () => {
  expect(OSDetection('(iPhone; CPU)', 'CPU iPhone OS 17_2 like')).toEqual(['iOS', '17'])
  expect(OSDetection('Linux', '')).toBeUndefined()
})

test('only what is older than the lowest version that works is outdated', () => {
  const entry = { packagename: 'Chrome', version: '100', icon: '', name: '', message: '', link: '' }
  expect(outdated([entry], ['Chrome', '99'])).toBe(entry)
  // The lowest working version itself passes, since 100 > 100 is false.
  expect(outdated([entry], ['Chrome', '100'])).toBeUndefined()
  expect(outdated([entry], ['Firefox', '1'])).toBeUndefined()
})
