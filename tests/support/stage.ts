import type { Browser } from 'playwright-core'
import { launchChromium } from '../../tools/chromium'
import { buildPages } from '../../tools/pages'
import { temporaryFolder } from '../../tools/temporary'
import { configure } from './device'
import { makeFirstData, openInstance } from './instance'
import { LocalService } from './localService'

export interface Stage {
  service: LocalService
  browser: Browser
  close(): Promise<void>
}

/** The whole system for a tool that looks at it, with first data or, to measure, as large as it gets. */
export async function openStage({ large = false } = {}): Promise<Stage> {
  const pages = temporaryFolder()
  const [firstData] = await Promise.all([makeFirstData(large), buildPages(pages)])
  const service = await LocalService.start(() => openInstance(firstData, pages))
  await service.open()
  configure(service.url)
  const browser = await launchChromium()
  return {
    service,
    browser,
    async close() {
      await browser.close()
      await service.close()
    },
  }
}
