/*
 * Walks through pages at /dynamicDashboard in a browser. A closed page has to lead to the
 * dashboard; a page with prepared content shows its text and link but runs nothing; and links lead
 * from a dashboard section on to another screen.
 */
import { expect } from 'vitest'
import { journey } from '../../tests/support/journey'

journey(
  'Somebody finds a page of the organisation and goes on from it, past whatever would run there',
  async ({ page, signIn }) => {
    // This one is closed to them.
    await signIn({ email: 'mara.osei@example.org', route: '/dynamicDashboard/507/0' })
    await page.waitForURL(/#\/dashboard/)

    // Three parts would set window.ran: the second expression, the toggle of the open details and
    // the script. The text reads "Open the gate." only if the label is filled in and that
    // expression leaves nothing behind.
    const data = `<p>{{globalLabels.app_common[2048].lable_name}} the gate{{constructor.constructor('ran = 1')()}}.</p>
      <a href="#/employmentMain/addStaff">New colleagues</a>
      <details open ontoggle="window.ran = 1"></details><script>window.ran = 1</script>`
    await page.route('**/getPageDetails/502*', (route) => route.fulfill({ json: { name: 'Gate 4', data } }))
    await page.goto('dashboard.html#/dynamicDashboard/502/0')
    await page.getByText('Open the gate.', { exact: true }).waitFor()
    expect(await page.title()).toContain('Local contacts')
    expect(await page.evaluate('window.ran')).toBeUndefined()
    await page.getByRole('link', { name: 'New colleagues' }).click()
    await page.getByText('You do not have the permission to access this page.').waitFor()

    await page.goto('dashboard.html#/dashboard?section=41')
    await page.getByRole('main').getByRole('link', { name: 'Emergency plans' }).click()
    await page.getByRole('link', { name: 'Fire and evacuation' }).click()
    await page.getByRole('link', { name: 'Write the report' }).click()
    await page.waitForURL(/#\/createIncident/)
  },
)
