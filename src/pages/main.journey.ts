/*
 * Walks through the main page in a real browser: locking, signing in, changing persons, lost
 * networks, newer builds and the Back button. Most journeys sign in through the shared helper and
 * then bring about a disturbance by answering requests themselves, by making the service refuse,
 * or by restarting the device. They judge by what a person would see and by the address. Where a
 * page leaves by itself or an answer is held back, the order of waiting and acting matters.
 */
import { expect } from 'vitest'
import { journey } from '../../tests/support/journey'

const MINUTE = 60_000

journey('a device that nobody uses locks itself, and only the PIN opens it', async ({ page, signIn }) => {
  // The clock has to be in place before the page loads, or the page's timers would run on the real
  // one.
  await page.clock.install()
  await signIn({ email: 'mara.osei@example.org', route: '/multidashboard/6/default-widget-dashboard' })
  await page.getByRole('heading', { name: 'Latest incidents' }).waitFor()
  // The period is 30 minutes and the warning covers its last 30 seconds. The additional second
  // lets the check that runs each second see it.
  await page.clock.runFor(29.5 * MINUTE + 1000)
  await page.getByText('Are you still there?').waitFor()
  await page.getByRole('button', { name: 'Keep working' }).click()
  await page.getByText('Are you still there?').waitFor({ state: 'hidden' })

  // A whole period again, counted from the click on the button: the click started it anew.
  await page.clock.runFor(30 * MINUTE + 1000)
  await page.getByText('Mara Enter Passcode').waitFor()
  // Opening the page directly must not get round the lock. It leaves for the sign-in at once, so
  // only the start of the answer is awaited.
  await page.goto('dashboard.html', { waitUntil: 'commit' })
  await page.getByText('Mara Enter Passcode').waitFor()
  expect(page.url()).toContain('index.html')

  await page.keyboard.type('246810')
  await page.keyboard.press('Enter')
  await page.waitForURL(/#\/multidashboard/)
  await page.getByRole('heading', { name: 'Latest incidents' }).waitFor()
})

journey('a link leads through the sign-in to its screen', async ({ page }) => {
  await page.goto('dashboard.html#/security', { waitUntil: 'commit' })
  await page.getByRole('button', { name: 'Settings' }).click()
  await page.getByText('Clear cache').click()
  // Set up before the click, since clearing makes a page load anew. The kept link has to outlive
  // that as well.
  const opened = page.waitForEvent('domcontentloaded')
  await page.getByRole('button', { name: 'Clear', exact: true }).click()
  await opened
  await page.getByLabel('E-mail').fill('dana.whitlow@example.org')
  await page.getByLabel('Password', { exact: true }).fill('Harbour-Gate-1')
  await page.getByRole('button', { name: 'Sign in' }).click()
  // The old address `#/security` has become a section of the dashboard.
  await page.waitForURL(/dashboard\?section=security$/)
  await page.getByRole('heading', { name: 'Security' }).waitFor()
})

journey(
  'the next person finds their own menu, and no way around it',
  async ({ page, signIn }) => {
    await signIn({ route: '/dashboard/1' })
    await page.getByText('Dana').waitFor()
    await page.getByRole('button', { name: 'Settings' }).click()
    await page.getByText('Sign out').click()
    await page.waitForURL(/index\.html/)

    await signIn({ email: 'tom.brandt@example.org', route: '/offenderView' })
    await page.getByText('Tom').waitFor()
    // This person may not open the screen they were sent to and lands at home instead.
    await page.waitForURL(/#\/dashboard\/1$/)
    expect(await page.getByRole('navigation').getByText('Incident reports').count()).toBe(0)
    await page.goto('dashboard.html#/dashboard?section=security')
    await page.goto('dashboard.html#/nowhere')
    await page.waitForURL(/#\/dashboard\/1$/)
    // Back leads to the section, not to the unknown address: the way home took the place of that
    // entry in the history.
    await page.goBack()
    await page.waitForURL(/section=security$/)
  },
  'desktop',
)

journey('all windows of a browser belong to the person who signed in last', async ({ page, signIn }) => {
  await signIn({ route: '/createIncident/1' })
  const next = page.getByRole('button', { name: 'Next' })
  await next.waitFor()
  // A second page of the same context shares the storage with the first, like two windows of one
  // browser.
  const other = await page.context().newPage()
  await other.goto('index.html')
  await other.getByLabel('E-mail').fill('ravi.imlay@example.org')
  await other.getByLabel('Password', { exact: true }).fill('Station-Arcade-2')
  await other.keyboard.press('Enter')
  // Nobody touches the first window; its report has to disappear because of the sign-in in the
  // other one.
  await next.waitFor({ state: 'detached' })
  await other.waitForURL(/#\/dashboard\/1$/)
})

journey('a locked page shows and sends nothing, also when Back calls the sign-in page off', async (walk) => {
  const { page, signIn } = walk
  await signIn({ email: 'mara.osei@example.org' })
  await page.getByRole('link', { name: 'Report an incident' }).click()
  const next = page.getByRole('button', { name: 'Next' })
  await next.waitFor()
  let arrive = () => {}
  const arrival = new Promise<void>((come) => (arrive = come))
  let asked = 0
  // The sign-in page is held back until `arrive` is called, so the locked page stays in the state
  // of being about to leave. Once Back has called a request off, continuing it fails, which is of
  // no interest here.
  await page.route(/index\.html/, async (route) => {
    asked++
    await arrival
    await route.continue().catch(() => {})
  })
  // A page that is about to go answers nobody, so it tells by itself what it is like.
  await page.evaluate(`
    const tell = (when) => console.info(when, document.body.checkVisibility() ? 'open' : 'covered')
    addEventListener('popstate', () => {
      dispatchEvent(new Event('online'))
      setTimeout(tell, 500, 'after Back')
    })
    localStorage.setItem('locked', '1')
    setTimeout(tell, 2000, 'locked')`)
  const sent: string[] = []
  page.on('request', (request) => /fetch|xhr/.test(request.resourceType()) && sent.push(request.url()))
  const tells = (text: string) => page.waitForEvent('console', (message) => message.text() === text)
  await tells('locked covered')
  const told = tells('after Back covered')
  // Not awaited, as this may not settle while the sign-in page is held back.
  void page.goBack().catch(() => {})
  await told
  // The sign-in page was asked for twice: by the lock, and again after Back had called off the
  // first request. No data was requested in between.
  expect([asked, sent]).toEqual([2, []])
  arrive()
  await page.getByText('Mara Enter Passcode').waitFor()
})

journey('a window that was open for days gets to every screen of a newer build', async ({ page, signIn }) => {
  await signIn()
  await page.getByRole('heading', { name: 'Welcome Dana' }).waitFor()
  const newer = '<script src="appconfig.js"></script><script type="module" src="newer.js"></script>'
  // One failed request is what a window meets when its build is gone from the server. The page
  // that is fetched next names another script, which marks a newer build; after that both
  // addresses answer normally again.
  await page.route(/ReportPage-.*\.js/, (route) => route.abort(), { times: 1 })
  await page.route(/dashboard\.html/, (route) => route.fulfill({ body: newer }), { times: 1 })
  await page.getByRole('link', { name: 'Report an incident' }).click()
  await page.getByRole('region', { name: /^What happened, step/ }).waitFor()
  await page.goBack()
  await page.getByText('Leave this report?').waitFor()
})

journey('a part of a page that did not come is there as soon as the network brings it', async (walk) => {
  const { page, signIn } = walk
  // Without `offline.js` no service worker can bring the missing part from its storage.
  await page.route(/offline\.js/, (route) => route.abort())
  await page.route(/OffenderFormPage-.*\.js/, (route) => route.abort())
  await signIn({ route: '/offenderView?pane=add' })
  await page.getByRole('button', { name: 'Try again' }).click()
  await page.getByRole('button', { name: 'Not now' }).click()
  await page.getByRole('button', { name: 'Try again' }).click()
  await page.getByRole('button', { name: 'Open it anew' }).click()
  await page.getByRole('button', { name: 'Try again' }).waitFor()
  // From here on nothing is clicked: the form has to appear by itself.
  await page.unroute(/OffenderFormPage-.*\.js/)
  await page.getByLabel('First name').waitFor()
})

journey('the application opens without a server and without a network', async (walk) => {
  const { page, signIn, device, service } = walk
  // Only the browser that stores the pages asks for this one.
  service.refuseNext('auth.html', 502)
  await signIn()
  // Only a worker that controls the page can answer its requests later.
  await page.waitForFunction('navigator.serviceWorker.controller')
  // A newer build doesn't wait until every window is closed.
  await page.evaluate("navigator.serviceWorker.register('offline.js?newer').then(() => true)")
  await page.waitForFunction("navigator.serviceWorker.controller.scriptURL.endsWith('newer')")
  // Neither answer may take the place of a stored page. The second is the harder one: it reports
  // success but holds a page where a script is expected, as networks with their own sign-in do.
  service.refuseNext('dashboard.html', 502, '<html>Bad gateway</html>')
  service.refuseNext('appconfig.js', 200, '<html>Sign in to this network first.</html>')
  await device.restart()
  await page.getByText('Dana').waitFor()
  await device.offline()
  await device.restart()
  await page.getByText('Dana').waitFor()
  await page.goto('')
  await page.waitForURL(/dashboard\.html/)
})

journey('Back closes what lies on top, also on the first screen', async ({ page, signIn }) => {
  await signIn()
  const dialogs = page.getByRole('dialog')
  for (const name of ['Menu', 'Search', 'SOS']) {
    await page.getByRole('button', { name }).click()
    await dialogs.waitFor()
    // Keys and Back come only after the opening animation, when the dialog has settled.
    await page.locator('.q-dialog__inner--animating').waitFor({ state: 'detached' })
    // A phone may have keys too, and they stay in the dialog.
    for (let times = 0; times < 9; times++) await page.keyboard.press('Tab')
    // Dialogs lie outside `#app`, so focus in there would mean that Tab has left the dialog.
    expect(await page.locator('#app :focus').count()).toBe(0)
    await page.goBack()
    await dialogs.waitFor({ state: 'hidden' })
  }
  await page.getByRole('heading', { name: 'Welcome Dana' }).waitFor()
  // A single Back leaves the application, so the three closed dialogs left no entries behind in
  // the history.
  await page.goBack()
  await page.waitForURL(/appconfig/)
})

journey('whoever loses a right while they work hears that, and their menu follows', async (walk) => {
  const { page, service, signIn } = walk
  await signIn({ email: 'ravi.imlay@example.org' })
  const vehicles = page.getByRole('main').locator('.count-tile', { hasText: 'Vehicles' })
  await vehicles.waitFor()
  // The new menu is late.
  await page.route(/GetAllConfig/, (request) => request.abort())
  // The right is taken away in the service alone. The page still shows the tile and learns of the
  // change from the refusal.
  service.store.run(`UPDATE users SET permissions = json_set(permissions, '$."265"', 0) WHERE id = 2`)
  await vehicles.click()
  await page.getByText('This is not open to you.').waitFor()
  // Trying again would not help somebody who lacks the right.
  expect(await page.getByRole('button', { name: 'Try again' }).count()).toBe(0)
  await page.unroute(/GetAllConfig/)
  await expect
    .poll(async () => {
      // The refused renewal was marked as due, and opening the page takes it up. The new
      // configuration may arrive after the tiles are drawn, so the page is opened repeatedly, each
      // time waiting until the network is quiet.
      await page.goto('dashboard.html')
      await page.getByRole('link', { name: 'Report an incident' }).waitFor()
      await page.waitForLoadState('networkidle')
      return vehicles.count()
    })
    .toBe(0)
})
