/*
 * Checks parked messages in a browser, where `startPush` needs no plugins: it hands over the
 * parked message, if there is one for this person, and returns.
 */
import { expect, test } from 'vitest'
import { keys } from '../keys'
import { parkMessage, startPush, type PushMessage } from './push'

test('a browser opens once what somebody pressed as their session ended', async () => {
  parkMessage({ modid: '213', id: '5' })
  const opened: PushMessage[] = []
  // The sign-in page can't open records.
  await startPush()
  // The first round removes the message before opening it, so the second, like a reloaded page,
  // finds none.
  for (let page = 0; page < 2; page++) await startPush((message) => opened.push(message))
  expect([opened, keys.get('onNoticationData')]).toEqual([[{ modid: '213', id: '5' }], ''])
})

test('what came for one person never opens for another', async () => {
  keys.set('userId', 1)
  parkMessage({ modid: '213', id: '5' })
  keys.set('userId', 2)
  const opened: PushMessage[] = []
  await startPush((message) => opened.push(message))
  expect([opened, keys.get('onNoticationData')]).toEqual([[], ''])
})
