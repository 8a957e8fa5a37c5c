/*
 * Takes pictures of one screen in several sizes from the command line. It starts a stage with a
 * service and a browser, signs in if the page is the dashboard, then opens a page per size, clicks
 * through the named controls, runs the optional steps and saves a picture. What went wrong on the
 * way is printed under the name of the picture.
 */
import { mkdirSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { parseArgs } from 'node:util'
import type { Page } from 'playwright-core'
import { openStage } from '../tests/support/stage'

const USAGE = `npm run look -- ROUTE [SWITCH …]     takes pictures of a screen on a phone, a tablet and a desktop

  --account E-MAIL    who is signed in; without it the one with full access
  --page FILE         another page: index.html to sign in, dev.html for the catalogue of elements
  --click TEXT        first clicks the control with this name; may be repeated
  --steps FILE        a TypeScript file whose default export gets the page first: (page, size) => Promise<void>
  --wait MS           waits before the picture
  --out FOLDER        where the pictures go (tmp/look)`

/**
 * Without `as const` the type would widen to any string, which parseArgs doesn't accept as the
 * kind of an option.
 */
const text = { type: 'string' } as const
const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    account: text,
    page: { ...text, default: 'dashboard.html' },
    click: { ...text, multiple: true, default: [] },
    steps: text,
    wait: { ...text, default: '0' },
    out: { ...text, default: 'tmp/look' },
    help: { type: 'boolean' },
  },
})
const [route = '/'] = positionals
const signedIn = values.page === 'dashboard.html'
/**
 * Names the pictures: `/incidents/list` gives `incidents-list`, and `/` on index.html gives
 * `index-html`. The dashboard's `/` leaves nothing, hence `home`.
 */
const name = `${signedIn ? '' : values.page}${route}`.replace(/\W+/g, '-').replace(/^-|-$/g, '') || 'home'

type Steps = (page: Page, size: string) => Promise<void>

async function takePictures(): Promise<void> {
  const steps: { default?: Steps } = values.steps
    ? await import(pathToFileURL(resolve(values.steps)).href)
    : {}
  const { service, browser, close } = await openStage()
  // Only now: the application reads its configuration as soon as it is loaded.
  const { moveDevice, newPage, sizes, watch } = await import('../tests/support/browser')
  const { signIn } = await import('../tests/support/signIn')
  if (signedIn) await signIn(values.account)

  // The sizes start side by side, each on a page of its own.
  const pictures = Object.keys(sizes).map(async (size) => {
    const page = await newPage(browser, service.url, size as keyof typeof sizes)
    const problems = watch(page, true)
    try {
      if (signedIn) await moveDevice(page)
      await page.goto(`${values.page}#${route}`, { waitUntil: 'networkidle' })
      for (const control of values.click) await click(page, control)
      await steps.default?.(page, size)
      await page.waitForTimeout(Number(values.wait))
    } catch (failure) {
      // A failed click or step doesn't end the run: the picture is still taken and shows how far
      // the page got.
      problems.push((failure as Error).message)
    }
    const file = join(values.out, `${name}-${size}.png`)
    await page.screenshot({ path: file })
    return [file, ...problems].join('\n')
  })
  // Waits in the order of the sizes, so the output keeps that order whichever is ready first. The
  // stage may close only after the last one.
  for (const picture of pictures) console.log(await picture)
  await close()
}

/** Clicks the button of this name, or the link, or else the text itself. */
async function click(page: Page, name: string): Promise<void> {
  const control = page.getByRole('button', { name }).or(page.getByRole('link', { name }))
  const text = page.getByText(name)
  await control.or(text).first().waitFor()
  // `count` doesn't wait, so the line above first waits until one of them is there. Plain text is
  // clicked only if no button or link has the name.
  await ((await control.count()) ? control : text).first().click()
  await page.waitForLoadState('networkidle')
}

if (values.help) {
  console.log(USAGE)
} else {
  mkdirSync(values.out, { recursive: true })
  await takePictures()
}
