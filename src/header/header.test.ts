/*
 * Drives the header's alerts, announcements, search, calls for help and waiting reports against a
 * test service whose answers can be refused or lost. A refusal is queued just before the request
 * that is to meet it, so nothing else may ask for the same thing in between. Session, kept keys,
 * notices, sos and position are shared by the tests. Whoever signs in as somebody else therefore
 * signs back in at the end, and counts of incidents are compared with those before.
 */
import { clear, set } from 'idb-keyval'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { constanObject } from '@/core/addresses'
import { same } from '@/core/compare'
import { keys } from '@/core/keys'
import { log } from '@/core/log'
import { network } from '@/core/network'
import { position } from '@/core/position'
import { webRequestObject } from '@/core/requests'
import { dataBaseObj } from '@/core/tables'
import { nameForm } from '@/core/writing'
import { alertsOverlay, closePopup, endAlertsOf, openAlert } from '@/shared/application/feeds/alertsOverlay'
import { getNotificationCount, inComimgMsg } from '@/shared/application/feeds/counts'
import { alerts } from '@/shared/application/feeds/feeds'
import { router } from '@/shared/application/navigation/router'
import { IncidentReport } from '@/shared/registers/incidents/incidentReport'
import { claim, release } from '@/shared/forms/entries/claims'
import { announce, closeNotice, notices } from '@/ui/notices'
import { cutOff, reconnect, service, signIn } from '../../tests/support/service'
import {
  closeNotificatioAlertsPopup,
  getAppAlerts,
  getNotificationOverlay,
  notificatioAlerts,
  showUnread,
} from './announcements'
import { mandatoryText } from './bars'
import { checkNetAvailable } from './connection'
import { Header } from './header'
import { headerSearch as search } from './search'
import { sos } from './sos'
import { waitingReports } from './waiting'

// Every path leads to an empty screen, so tests can go anywhere and read where the header has led
// them.
router.addRoute({ path: '/:anything(.*)*', component: { render: () => null } })
const path = () => router.currentRoute.value.path

beforeAll(() => signIn())
beforeEach(() => router.push('/start'))
// This also runs after a failed test, so faked intervals or a replaced navigator don't reach the
// next one. It doesn't restore spies.
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const message = { message_id: 7, message_subject: 'Cameras' }

test.each([
  [undefined, ''],
  [{ count: 1, data: [message] }, 'Mandatory Confirmation Outstanding:Cameras'],
  [{ count: 3, data: [message, message, message] }, 'You have 3 Mandatory Confirmations Outstanding '],
])('what must be confirmed is said in one line', (mandatory, text) => {
  expect(mandatoryText({ mandatory })).toBe(text)
})

/**
 * Sends a call as whoever is signed in, without the panel. What form holds wins over the defaults,
 * as it is spread last: latitude 50.9 replaces 50. The key logitude is spelled as callForHelp
 * sends it.
 */
const call = (form: object = {}) =>
  webRequestObject.postRequest<{ data: { inc_id: number } }>('POST', constanObject.sosIncidentSubmit, {
    ...{ sos_inc_id: 1, latitude: 50, logitude: -3 },
    ...form,
  })
const calls = () => alertsOverlay.value.filter(({ name }) => name === 'SOS: Lena Marsh')

test('a call stands above every screen until its incident has opened, also after lost answers', async () => {
  const header = new Header()
  header.start()
  await expect
    .poll(() => [alerts.state, inComimgMsg.value.email_count])
    .toEqual(['there', expect.any(Number)])
  await signIn('lena.marsh@example.org')
  const { inc_id } = (await call({ form_key: 'Help', form_sent: 1 })).data
  await signIn()
  // This refusal meets the list that follow() asks for when the count has changed. The next count
  // needn't differ: after the failure lacks(alerts) is true, and that alone makes follow() ask
  // again.
  service.refuseNext('list-notification-alerts', 503)
  await getNotificationCount()
  await expect.poll(() => alerts.state).toBe('failed')
  await getNotificationCount()
  await expect.poll(() => calls().map(({ row_id }) => row_id)).toEqual([inc_id])

  const [shown] = calls()
  // The alert has to leave the overlay at once, although the service refuses to clear it. Its
  // closing stays in closedAlerts until a later list arrives, which the running header passes to
  // settleClosed.
  service.refuseNext('clear-notification-alert', 503)
  closePopup(shown)
  expect(calls()).toEqual([])
  // The service hears of it with the next list.
  await alerts.refresh()
  await expect.poll(() => keys.read('closedAlerts')).toEqual([])

  await signIn('lena.marsh@example.org')
  // The same form_key makes this a repeat of the first call, now from another place. That is why
  // its alert can be ended below with the first inc_id.
  await call({ form_key: 'Help', form_sent: 2, latitude: 50.9, logitude: -1.4 })
  await signIn()
  await alerts.refresh()
  expect(calls()[0].description).toMatch('of <b>Quayside Car Park</b>')
  // The id alone doesn't end an alert: together with 258 this one stays, together with 213 it
  // goes.
  endAlertsOf(258, inc_id)
  expect(calls()).toHaveLength(1)
  endAlertsOf(213, inc_id)
  expect(calls()).toEqual([])
  // Whoever taps a push message reads the incident before the alert is there.
  await signIn('lena.marsh@example.org')
  const later = (await call()).data.inc_id
  await signIn()
  await IncidentReport.getIncidentReportDetail(later)
  // This comes before the list that could bring the alert, so the ending must be remembered and
  // not just applied to what is shown.
  endAlertsOf(213, later)
  await alerts.refresh()
  await expect.poll(calls).toEqual([])
  // Whoever looks at somebody anyway may not have seen yet that they are near.
  const seen = () => alertsOverlay.value.find(({ alert_type }) => same(alert_type, 258))
  // row_id names the record and unique_id the single alert. Ending by record has no effect here
  // until openAlert has had the alert; after that the same call removes it, and seen() finds
  // another one or none.
  const { row_id, unique_id } = seen()!
  endAlertsOf(258, row_id!)
  expect(seen()).toMatchObject({ unique_id })
  await openAlert(seen()!)
  endAlertsOf(258, row_id!)
  expect(seen()?.unique_id).not.toBe(unique_id)
  // Ends what start() set going, whose regular requests could otherwise use up refusals that later
  // tests queue.
  header.leave()
})

test('whoever closes one reminder still reads the next', () => {
  const next = announce({ title: 'Reminder', text: 'Call the police back.' })
  // The closed alert shares only its name with the notice, which must not be enough to take the
  // notice away.
  closePopup({ unique_id: 0, name: 'Reminder' })
  expect(notices).toContain(next)
  closeNotice(next)
})

test('announcements come one after the other, and each only once, also after a lost answer', async () => {
  await signIn('elin.varga@example.org')
  // The answer is thrown away, as if it had been lost on its way. The service must therefore list
  // the same announcements again for the next request.
  await webRequestObject.postRequest('GET', constanObject.getListNotificationOverlay)
  // Only intervals are faked. Requests may rely on other timers, which have to go on while the
  // five seconds between two announcements are skipped.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  await getNotificationOverlay()
  expect(notices.map(({ title }) => title)).toEqual(['Your devices are up to date'])
  vi.advanceTimersByTime(5000)
  expect(notices.map(({ title, tone }) => [title, tone])).toEqual([
    ['Gate 2 is stuck', 'warning'],
    ['Your devices are up to date', 'success'],
  ])
  for (const _ of ['while the service may not know it', 'and from then on']) await getNotificationOverlay()
  expect(notices).toHaveLength(2)
  // Asks the service directly, past anything the device remembers: the empty list shows that the
  // service itself counts them as delivered.
  expect(await webRequestObject.postRequest('GET', constanObject.getListNotificationOverlay)).toEqual({
    data: [],
  })
  await signIn()
})

test('what must be read is shown until somebody has read it, on whatever device', async () => {
  await signIn('elin.varga@example.org')
  // Until 2.0 the service was told as soon as it had reached a device, which kept it.
  await set(`announcements of ${keys.get('userId')}`, [{ unique_id: 900, title: 'Key to the mill' }])
  // Another device has had them, but nobody has read them there.
  for (let device = 0; device < 2; device++) await getAppAlerts()
  const shown = () => notificatioAlerts.map(({ title }) => title)
  // The third was only written to the device above, so the list joins what is kept there with what
  // the service sends. Asking twice must not double anything.
  expect(shown()).toEqual(['New closing time', 'Lake path closed', 'Key to the mill'])
  await closeNotificatioAlertsPopup(900)
  service.refuseNext('list-app-alerts', 503)
  // With 900 gone, index 1 is “Lake path closed”. It has to stay closed when showUnread fills the
  // list again, although the service refused a request meanwhile.
  await closeNotificatioAlertsPopup(notificatioAlerts[1].unique_id)
  await showUnread()
  expect(shown()).toEqual(['New closing time'])
  await getAppAlerts()
  // Once the device's store is empty, only the service can still know what was read. The
  // getAppAlerts before this must come first, as the last chance to tell it after the refusal.
  await clear()
  const full = () => {
    throw new DOMException('', 'QuotaExceededError')
  }
  // idb-keyval writes through put, so from here on nothing can be stored, as on a full device.
  // Showing and closing must work all the same.
  const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(full)
  await getAppAlerts()
  expect(shown()).toEqual(['New closing time'])
  await closeNotificatioAlertsPopup(notificatioAlerts[0].unique_id)
  put.mockRestore()
  await getAppAlerts()
  expect(shown()).toEqual([])
  await signIn()
})

test('a search finds incidents, and what was opened last is kept', async () => {
  const { data } = await search.searchIncidents('theft harbour')
  const incident = (data as { inc_id: number }[])[0]
  await search.viewAction(incident)
  expect(path()).toBe(`/incident/${incident.inc_id}/detail`)
  // The offender gets the incident's id on purpose: entries count as the same only if id and
  // module both agree. Opening the incident again then moves it to the front, which leaves two
  // entries and not three.
  await search.viewAction({ module: 'offender', id: incident.inc_id, name: 'Tobias Frayne' })
  await search.viewAction(incident)
  expect(search.recentSearches.map(({ module }) => module)).toEqual(['incident', 'offender'])
  // A refusal becomes an answer with status error instead of a rejected promise, and the search of
  // the other modules is not tried.
  service.refuseNext('ListIncidentReport', 422, { error: 'Too short.' })
  expect(await search.searchIncidents('a')).toEqual({ status: 'error', data: 'Too short.' })
})

/**
 * Reads what the service has stored for the newest incident, not what the device believes it sent.
 */
const lastPlace = () => service.store.one('SELECT latitude, longitude FROM incidents ORDER BY id DESC')

test('a call for help that did not get through says so, and can be repeated', async () => {
  // Somebody was there once, and the device doesn't know where they are now.
  Object.assign(position, { latitude: 51.5, longitude: -0.1 })
  sos.sosSidePannel()
  service.refuseNext('sosIncidentSubmit', 503, { error: 'Nobody is there.' })
  // This isn't awaited yet, so that the panel can be closed while the call is under way. The
  // failure then has to open it again.
  const call = sos.send()
  // Its maker is sure that help will come.
  sos.open = false
  await call
  expect([sos.open, sos.sending, sos.failure]).toEqual([
    true,
    false,
    'Your call was not sent. Nobody is there.',
  ])
  await sos.send()
  expect([sos.open, path(), notices[0].text]).toEqual([
    false,
    expect.stringMatching(/^\/incident\/\d+\/detail$/),
    'Your call has been sent, but not where you are.',
  ])
  // The old 51.5 and -0.1 in position must not pass for the present place. Both stay null, which
  // is what the notice admits.
  expect(lastPlace()).toEqual({ latitude: null, longitude: null })
})

test('whoever hears nothing of their call slides again, and it is one call', async () => {
  const count = () => service.store.count("incidents WHERE title = 'SOS: Dana Whitlow'")
  const before = count()
  sos.sosSidePannel()
  // Unlike a refusal, the service does store this call and only its answer is lost. The text can
  // therefore only say “may not”, and the repeat must be recognised as the same call for the count
  // to rise by one.
  service.loseNextAnswer('sosIncidentSubmit')
  await sos.send()
  expect([sos.sending, sos.failure]).toEqual([false, 'Your call may not have been sent. Please slide again.'])
  await sos.send()
  expect([sos.open, notices[0].text, count()]).toEqual([
    false,
    expect.stringMatching('been sent'),
    before + 1,
  ])
})

test('where somebody is follows their call once the device knows, also on a later page', async () => {
  const coords = { latitude: 50.9, longitude: -1.4 }
  const count = () => service.store.count("incidents WHERE title = 'SOS: Dana Whitlow'")
  const before = count()
  // It fails as the panel opens and as the call goes out, and then takes longer than the page is there.
  const getCurrentPosition = vi
    .fn()
    .mockImplementationOnce((_, fail: PositionErrorCallback) => fail({} as GeolocationPositionError))
    .mockImplementationOnce((_, fail: PositionErrorCallback) => fail({} as GeolocationPositionError))
  // After the two failures the mock calls neither callback, so the third request stays open. The
  // three are the opening panel, the call itself and the search that followWithPlace begins.
  vi.stubGlobal('navigator', { geolocation: { getCurrentPosition } })
  sos.sosSidePannel()
  await sos.send()
  expect([getCurrentPosition.mock.calls.length, lastPlace()]).toEqual([
    3,
    { latitude: null, longitude: null },
  ])

  getCurrentPosition.mockImplementation((found: PositionCallback) => found({ coords } as GeolocationPosition))
  // This plays the next page. The earlier search never ended, so the call is still in the list
  // kept under the user's name and can be taken up from there.
  const leave = sos.start()
  await expect.poll(lastPlace).toEqual(coords)
  await expect.poll(() => notices.at(-1)?.text).toBe('Your colleagues now see where you are.')
  leave()
  // Nothing is left for a third page.
  await expect.poll(() => keys.get(`calls without a place of ${keys.get('userId')}`)).toBe('')
  // The late place goes out with the form_key of the call, so it completes that incident and
  // doesn't make a second one.
  expect(count()).toBe(before + 1)
})

test('help comes to where somebody is now, and nobody is led away from their report', async () => {
  const coords = { latitude: 50.9, longitude: -1.4 }
  const getCurrentPosition = (found: PositionCallback) =>
    setTimeout(() => found({ coords } as GeolocationPosition), 50)
  // The place comes after 50 ms, so send() has to wait for it; otherwise the incident would be
  // stored without one.
  vi.stubGlobal('navigator', { geolocation: { getCurrentPosition } })
  await router.push('/createIncident/1')
  sos.sosSidePannel()
  await sos.send()
  expect(lastPlace()).toEqual(coords)
  expect([path(), notices[0].text]).toEqual(['/createIncident/1', 'Your call has been sent.'])
  await router.push('/inboxView')
  // A form counts as being written wherever it is, not only under /createIncident. While this one
  // is registered, send() must stay on the page; end() withdraws it.
  const end = nameForm(() => true)
  await sos.send()
  expect(path()).toBe('/inboxView')
  end()
})

test('whoever had to sign in again in the middle of a call hears that it may be lost', async () => {
  const leave = sos.start()
  sos.sosSidePannel()
  service.refuseNext('sosIncidentSubmit', 401)
  await sos.send()
  // Leaving and starting again plays the way through the sign-in. The panel is closed in between
  // to show that start() itself opens it, from what the interrupted call left behind.
  leave()
  sos.open = false
  const end = sos.start()
  expect([sos.open, sos.failure]).toEqual([true, expect.stringMatching('slide again')])
  // Who closes it has heard that.
  sos.open = false
  end()
  // Starts once more and ends at once through the function that start() returns. The panel staying
  // closed shows that the warning is given once.
  sos.start()()
  expect(sos.open).toBe(false)
})

test('the time without a network is logged once it is over', async () => {
  const logged = vi.spyOn(log, 'message').mockReturnValue()
  await checkNetAvailable()
  cutOff()
  await checkNetAvailable()
  await checkNetAvailable()
  expect(network.online).toBe(false)
  await reconnect()
  await checkNetAvailable()
  await checkNetAvailable()
  // Five checks make one entry: those while cut off add none of their own, and the second after
  // reconnecting must not log the same gap again.
  expect(logged.mock.calls).toEqual([[expect.stringMatching(/^App was offline from .+ to .+, user 1$/)]])
})

test('a refused report is corrected where it was written, a change at its incident', async () => {
  const userId = keys.get('userId')
  // A new report may have its number already, from a draft that the server knows.
  const rows = { 1: {}, 2: { changes: true }, 3: { gone: true } }
  // All three rows carry incident 42, so only their kind decides. Row 1 returns to the form and
  // its draft stays, row 2 leads to editing the incident, and row 3 returns to the form with no
  // draft left to mention.
  for (const [temp_id, kind] of Object.entries(rows)) {
    const row = {
      temp_id,
      ...kind,
      userId,
      written: Date.now(),
      refusal: 'No.',
      json_data: { incidentId: 42, report_title: 'Broken door' },
      state: '{}',
      files: [],
    }
    await dataBaseObj.insertData('createIncidentRequest', row)
  }
  expect((await waitingReports()).map(({ form, warning }) => [form, warning])).toEqual([
    [
      '/createIncident?correct=1',
      '“Broken door” will be deleted without being sent. The draft itself stays.',
    ],
    [
      '/incident/42/edit',
      'Your changes to “Broken door” will be deleted without being sent. The incident itself stays.',
    ],
    ['/createIncident?correct=3', '“Broken door” will be deleted without being sent.'],
  ])

  // Nobody takes a report from under its form.
  const form = `unfinished report of ${userId} 1`
  // The name must match the user and temp_id of the row exactly. While it is claimed, drop()
  // leaves all three rows; after release the same object can drop its row, so the claim is looked
  // at anew each time.
  await claim(form)
  const [open] = await waitingReports()
  await open.drop()
  expect([open.isOpen, (await waitingReports()).length]).toEqual([true, 3])
  release(form)
  await open.drop()
  expect((await waitingReports()).map(({ id }) => id)).toEqual(['2', '3'])
  await dataBaseObj.deleteTableData('createIncidentRequest')
})
