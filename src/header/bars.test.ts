/*
 * Checks the text of the first bar that `currentBars` gives, by writing the network state and the
 * outbox state that it reads.
 */
import { afterEach, expect, test } from 'vitest'
import { network } from '@/core/network'
import { outbox } from '@/shared/device/outbox/outbox'
import type { FileRow, Held } from '@/shared/device/outbox/types'
import { nothingWaits } from '@/shared/device/outbox/waiting'
import { currentBars } from './bars'

afterEach(() => {
  network.online = true
  Object.assign(outbox.state, nothingWaits())
})

// A row without a text expects no bar: online, a single failure doesn't count as held up, but two
// do. In the third row the refused file hides the 2 reports.
test.each<[online: boolean, reports: number, files: Held[], text?: string]>([
  [true, 0, [{}, { failures: 1 }]],
  [true, 0, [{}, { failures: 2 }], '1 file is waiting to be sent.'],
  [true, 2, [{ refusal: 'No.' }], '1 file could not be sent.'],
  [false, 0, [], 'You are offline. '],
  [false, 0, [{}, {}], 'You are offline. 2 files are waiting to be sent.'],
  [false, 1, [{}], 'You are offline. 1 report and 1 file are waiting to be sent.'],
])('online: %s, with %d reports and the files %j the bar says %j', (online, reports, files, text) => {
  network.online = online
  Object.assign(outbox.state, { reports, waitingFiles: files as FileRow[] })
  expect(currentBars(() => {})[0]?.text).toBe(text)
})
