/*
 * Measures the outbox under a backlog in a real browser. Vite bundles it into one script, which is
 * added to a page at the service's own address; that page stores each report with its photo and
 * notes how long each pair takes. Afterwards the page is loaded anew beside a second one of the
 * same browser context, so both start from what the device stored and send at the same time. The
 * result joins their timings with counts read from the service's database.
 */
import type { Page } from 'playwright-core'
import type { Bench } from '../../../../tools/bench'
import type { DeviceOutbox } from './outbox'

const REPORTS = 200
const PHOTO = 1_000_000

/** The outbox alone as a script that a blank page can run, under the name `measured`. */
async function script(): Promise<string> {
  const { build } = await import('vite')
  // With `write: false` the bundle stays in memory, and the single format gives a single result,
  // hence `built[0]`.
  const built = (await build({
    configFile: false,
    logLevel: 'error',
    define: { 'process.env.NODE_ENV': '"production"' },
    resolve: { alias: { '@': new URL('../../../', import.meta.url).pathname } },
    build: {
      write: false,
      lib: { entry: new URL('outbox.ts', import.meta.url).pathname, formats: ['iife'], name: 'device' },
    },
  })) as { output: { code: string }[] }[]
  return `${built[0].output[0].code}; globalThis.measured = device.outbox`
}

/** A page of the application without its screens. */
async function openOutbox(page: Page, code: string): Promise<void> {
  // Opening the address of a script merely shows its text, but gives the page the service's origin
  // and with it that origin's storage. The tag after it is what runs the configuration, ahead of
  // the outbox.
  await page.goto('appconfig.js')
  await page.addScriptTag({ url: 'appconfig.js' })
  await page.addScriptTag({ content: code })
}

declare global {
  var measured: DeviceOutbox
}

export default {
  name: `${REPORTS} reports that waited for the network, each with a photo of ${PHOTO / 1e6} MB`,
  async run({ browser, service }) {
    const { moveDevice, newPage } = await import('../../../../tests/support/browser')
    const { signIn } = await import('../../../../tests/support/signIn')
    await signIn()
    const page = await newPage(browser, service.url, 'phone')
    await moveDevice(page)
    const code = await script()
    await openOutbox(page, code)
    // The callback runs inside the browser and can't see this module's constants, so they are
    // handed over as arguments.
    const writing = await page.evaluate(
      async ([reports, size]) => {
        // Far above the 500 characters from which `setApart` moves an answer out of the table, so
        // each report also writes a record of its own.
        const signature = `data:image/png;base64,${'A'.repeat(20_000)}`
        const times: number[] = []
        for (let count = 0; count < reports; count++) {
          // The factor leaves room for 1000 counts within one millisecond, so no two ids meet, and
          // about 1.8e15 is still below 9.0e15, up to which numbers are exact.
          const id = Date.now() * 1000 + count
          const content = new File([new Uint8Array(size)], 'photo.jpg', { type: 'image/jpeg' })
          const began = performance.now()
          await measured.addFile({ id, reportId: id, moduleId: '1', content })
          const report = {
            ...{ incidentTempId: id, incidentId: -1, insertType: 'submit' as const },
            ...{ categoryID: 1, outcomeID: 12, typeId: 101, fileid: [id], signature: { image: signature } },
          }
          await measured.enqueue(report, [id])
          times.push(performance.now() - began)
        }
        return times
      },
      [REPORTS, PHOTO] as const,
    )

    // The browser was closed meanwhile, and comes back with two pages that both want to send.
    const other = await page.context().newPage()
    for (const opened of [page, other]) await openOutbox(opened, code)
    const send = (opened: Page) =>
      opened.evaluate(async () => {
        // `flush` settles before the photos have gone, so `sent` is taken ahead of waiting for
        // `uploads`.
        const began = performance.now()
        const { receipts, uploads } = await measured.flush('resend')
        const sent = performance.now() - began
        await uploads
        return { receipts: receipts.length, sent, uploaded: performance.now() - began }
      })
    const both = await Promise.all([send(page), send(other)])
    await page.context().close()

    const count = (table: string, where: string) =>
      service.store.one<{ rows: number }>(`SELECT count(*) AS rows FROM ${table} WHERE ${where}`)!.rows
    const milliseconds = (time: number) => `${Math.round(time)} ms`
    // Where one page sends everything, the other comes back with no receipts; its time would say
    // nothing about sending.
    const sender = both.find(({ receipts }) => receipts)!
    return {
      'writing the first, with its photo': milliseconds(writing[0]),
      'writing the last': milliseconds(writing.at(-1)!),
      'sending the reports': milliseconds(sender.sent),
      'until the last photo has arrived': milliseconds(Math.max(...both.map(({ uploaded }) => uploaded))),
      'reports and photos at the service': `${count('incidents', 'temporary_id IS NOT NULL')} and ${count('incident_files', 'incident_id IN (SELECT id FROM incidents WHERE temporary_id IS NOT NULL)')}`,
    }
  },
} satisfies Bench
