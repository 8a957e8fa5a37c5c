import { clear } from 'idb-keyval'
import { expect, test } from 'vitest'
import type { Bench } from '../tools/bench'
import { launchChromium } from '../tools/chromium'
import { service } from './support/setup'

const files = import.meta.glob<{ default: Bench }>('../{src,service,tests}/**/*.bench.ts')

/** With first data, which doesn't take long; those that look for more than that are only loaded. */
test.each(Object.entries(files))('%s measures to its end', async (_file, load) => {
  const { default: bench } = await load()
  if (bench.large) return
  await service.renew()
  localStorage.clear()
  await clear()
  const browser = await launchChromium()
  try {
    const measured = await bench.run({ service, browser, close: async () => {} })
    expect(Object.keys(measured)).not.toEqual([])
  } finally {
    await browser.close()
  }
})
