/*
 * Builds the project for production into a temporary folder and shows the built elements on a page
 * that has nothing else of the application. The test answers the browser's requests below
 * `/elsewhere/` itself: the bare path gives that page, a longer one the file of the same name from
 * the build. The journey configures the list as a script of such a page would, waits for the event
 * that its button causes, and then measures colours on both sides.
 */
import { execFile } from 'node:child_process'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { beforeAll, expect } from 'vitest'
import { journey } from '../../tests/support/journey'
import { temporaryFolder } from '../../tools/temporary'

/**
 * White text on black and an unstyled heading are what the style sheets of the elements could
 * change; the end of the journey measures them. Because of the `base`, relative addresses start at
 * the root although the page lies below `/elsewhere/`.
 */
const elsewhere = `<!doctype html>
  <html lang="en">
    <head>
      <title>Elsewhere</title>
      <base href="/" />
      <link rel="stylesheet" media="print" href="data:text/css," />
      <script src="appconfig.js"></script>
      <script type="module" src="elsewhere/elements.js"></script>
    </head>
    <body style="color: white; background: black">
      <h1>Incidents</h1>
      <qn-incident-list></qn-incident-list>
    </body>
  </html>`

const folder = temporaryFolder()

beforeAll(async () => {
  const build = ['node_modules/vite/bin/vite.js', 'build', '--outDir', folder, '--bypass-lock']
  // The test runner sets NODE_ENV to `test`, and the build would inherit that from the copied
  // environment.
  await promisify(execFile)(process.execPath, build, { env: { ...process.env, NODE_ENV: 'production' } })
}, 300_000)

type List = HTMLElement & { remoteConfig: object; reload(): Promise<void> }

journey(
  'a page that is not ours lists incidents with the elements of a deployment, and stays as it is',
  async ({ page, signIn }) => {
    await page.route('**/elsewhere/**', (route) => {
      const path = new URL(route.request().url()).pathname.replace('/elsewhere/', '')
      return path
        ? route.fulfill({ path: join(folder, path) })
        : route.fulfill({ body: elsewhere, contentType: 'text/html' })
    })

    await signIn()
    await page.goto('elsewhere/')
    // Not awaited here: the promise settles only with the `action` event, which needs the click
    // further down.
    const chosen = page.evaluate(async () => {
      await customElements.whenDefined('qn-incident-list')
      const list = document.querySelector<List>('qn-incident-list')!
      const action = new Promise((done) =>
        list.addEventListener('action', (event) => done((event as CustomEvent).detail)),
      )
      list.remoteConfig = { url: `${APP_CONFIG.apiURL}v2/incidents/` }
      await list.reload()
      return action
    })
    await page.getByRole('button', { name: 'View' }).first().click()
    expect(await chosen).toMatchObject({ type: 'view', data: { reference: expect.stringMatching(/^IR-/) } })

    const colour = (selector: string) =>
      page
        .locator(selector)
        .first()
        .evaluate((element) => getComputedStyle(element).color)
    expect(await colour('.ag-grid')).toBe('rgb(20, 32, 43)')
    expect(await colour('h1')).toBe('rgb(255, 255, 255)')
    // 32px is the browser's own size for a first heading, twice the usual 16px, so no style sheet
    // has reached it.
    expect(await page.locator('h1').evaluate((heading) => getComputedStyle(heading).fontSize)).toBe('32px')
    expect(await page.title()).toBe('Elsewhere')
  },
  'desktop',
)
