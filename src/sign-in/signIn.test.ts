/*
 * Runs the sign-in flow from typed credentials to the main page and checks what it leaves in
 * `keys`, `configuration` and the tables. A test sends credentials, which gives it a `SignInFlow`,
 * and awaits `openMainPage` where the download and the opening of the page matter. Refusals, a
 * full device or a second person are arranged beforehand or slipped in between these steps.
 * Whether somebody got in is read from `opened` and the stored token, and what they are told from
 * the failures of the flow and its form.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { configuration } from '@/core/configuration'
import { serverFlag } from '@/core/features'
import { keys } from '@/core/keys'
import { pages } from '@/core/pages'
import { webRequestObject } from '@/core/requests'
import { dataBaseObj } from '@/core/tables'
import { branding } from '@/shared/application/branding/branding'
import { downloadConfiguration, hasConfiguration } from '@/shared/device/download/download'
import { filterPreselection } from '@/shared/device/lists/lists'
import { cutOff, reconnect, service } from '../../tests/support/service'
import { passwordOf } from '../../tests/support/signIn'
import { sendSignIn } from '../../tests/support/signInPage'
import { SignInFlow } from './flow'
import { Pin } from './pin'

/**
 * Replaces the real opening of pages, so its recorded calls are the evidence of who got in.
 */
const opened = vi.spyOn(pages, 'open').mockReturnValue()

const dana = 'dana.whitlow@example.org'

beforeEach(async () => {
  keys.clear()
  await configuration.clear()
  // Only the recorded calls go; `open` stays replaced, so no test navigates.
  opened.mockClear()
})

describe('signing in', () => {
  test('stores the session, brings the configuration and opens the main page', async () => {
    const flow = await sendSignIn(' dana.whitlow @example.org', 'Harbour-Gate-1')
    await flow.openMainPage()

    expect(opened).toHaveBeenCalledExactlyOnceWith('main')
    expect(keys.get('loginUsername')).toBe('Dana')
    expect(keys.get('token')).toMatch(/^Bearer ./)
    expect(configuration.get('appMenuConfig')?.module_menue).toBeDefined()
    expect(await dataBaseObj.countNoOfRow('dynamicQuestion')).toBeGreaterThan(0)
  })

  // The first two rows end in `complete`, before any request, and the e-mail is checked first:
  // with both fields empty only the username is named. The third row gets its text from the
  // service.
  test.each([
    ['', '', 'Please provide valid username'],
    [dana, '', 'Please provide valid password'],
    [dana, 'wrong', 'Login Error : Invalid Credentials'],
  ])('as %j with password %j is told what is wrong', async (email, password, text) => {
    const { signIn } = await sendSignIn(email, password)
    expect([signIn.failure, signIn.email]).toEqual([text, email])
    expect(opened).not.toHaveBeenCalled()
  })

  // Each name is a key whose write fails in turn, so sign-in is interrupted at different points.
  // Wherever that happens, token and username must both be empty afterwards.
  test.each(['stepsLeft', 'token', 'is_fingerprint_allowed', 'loginTimeStamp'])(
    'lets nobody in by half where a full device has no room for %s',
    async (missing) => {
      // Taken and bound before the spy is set; calling `localStorage.setItem` inside the mock
      // would call the mock again without end.
      const store = localStorage.setItem.bind(localStorage)
      const write = vi.spyOn(localStorage, 'setItem').mockImplementation((name, text) => {
        if ([missing, 'closedAlerts'].includes(name)) throw new DOMException('', 'QuotaExceededError')
        store(name, text)
      })
      await expect(sendSignIn(dana)).rejects.toThrow(/^This device is full/)
      expect([keys.get('token'), keys.get('loginUsername')]).toEqual(['', ''])
      expect(opened).not.toHaveBeenCalled()
      // What only saves somebody a step may be missing.
      expect(() => keys.write('closedAlerts', [1])).not.toThrow()
      // Room returns before the second attempt, which shows that the failed one left nothing
      // behind that blocks signing in.
      write.mockRestore()
      expect((await sendSignIn(dana)).signIn.failure).toBe('')
    },
  )

  test('greets whoever has only one name by that', async () => {
    service.store.run("UPDATE users SET first_name = '' WHERE email = ?", [dana])
    await sendSignIn(dana)
    // With no first name, both keys hold the bare surname, without a leading blank.
    expect([keys.get('loginUsername'), keys.get('fullUsername')]).toEqual(['Whitlow', 'Whitlow'])
  })

  test('takes two answers where the organisation wants them', async () => {
    const flow = await sendSignIn('owen.tarrant@example.org')
    expect(flow.pane).toBe('sign-in-questions')
    Object.assign(flow.signIn.answers, { answer_1: 'Biscuit', answer_2: 'Leeds' })
    // Sent from the questions pane, so `login` keeps the answers; from the `sign-in` pane it would
    // replace them with an empty pair.
    await flow.signIn.login()
    expect(flow.signIn.failure).toBe('Your answers do not match.')
    flow.back()
    expect([flow.pane, flow.signIn.failure]).toEqual(['sign-in', ''])

    // Back on the `sign-in` pane this sends no answers, so the service asks its questions again
    // and both must be filled in anew.
    await flow.signIn.login()
    Object.assign(flow.signIn.answers, { answer_1: 'Biscuit', answer_2: 'Poole' })
    await flow.signIn.login()
    expect(flow.welcoming).toBe(true)
  })

  test('asks for the e-mail first where the organisation wants that', async () => {
    branding.login_process = 2
    service.refuseNext('login', 503, { error: 'Closed for a moment.' })
    const { signIn } = await sendSignIn(dana, '')
    // `login_process` 2 with no password asked for yet makes `emailOnly` true, and that puts the
    // blame on the e-mail even though `missing` is empty.
    expect([signIn.emailOnly, signIn.blamed, signIn.failure]).toEqual([true, 'email', 'Closed for a moment.'])
    await signIn.login()
    // The service has now asked for the password: `accept` set `passwordAsked`, which ends
    // `emailOnly` without counting as a failure.
    expect([signIn.emailOnly, signIn.failure]).toEqual([false, ''])

    // A password that the device kept is tried at once, and corrected where it can be seen.
    const { signIn: recalled } = await sendSignIn(dana, 'outdated')
    // `login` sets `passwordAsked` before the request when a password is there, so the refusal
    // already finds the password field shown.
    expect([recalled.emailOnly, recalled.blamed]).toEqual([false, 'password'])
    // `branding` is a shared object that `beforeEach` doesn't reset; left at 2, it would turn
    // later tests into two-step sign-ins.
    branding.login_process = 1
  })

  test('lets nobody in whose answer comes when somebody else is typing', async () => {
    const { signIn } = new SignInFlow()
    Object.assign(signIn, { email: dana, password: 'Harbour-Gate-1' })
    const { postRequest } = webRequestObject
    // The address changes after the request is made and before its answer is handled. `login`
    // remembered the e-mail it sent, finds 't' in its place and skips `accept`, so no token is
    // stored.
    vi.spyOn(webRequestObject, 'postRequest').mockImplementationOnce((...request) => {
      const answer = postRequest.apply(webRequestObject, request)
      signIn.type('t')
      return answer
    })
    await signIn.login()
    expect([keys.get('token'), signIn.busy]).toEqual(['', false])
  })

  test('says that the server is out of reach, and works again afterwards', async () => {
    cutOff()
    const flow = await sendSignIn(dana)
    // A lost connection is reported in `offline`, apart from `failure`, which holds what was
    // refused.
    expect(flow.signIn.offline).toMatch(/^No connection/)
    await reconnect()
    await flow.signIn.login()
    expect(flow.signIn.offline).toBe('')
    await flow.openMainPage()
  })
})

describe('the configuration', () => {
  test('is not left half there when the service fails for good; the next sign-in brings it', async () => {
    // Four in a row are too many; each of the three other requests may start the count anew.
    for (let times = 0; times < 13; times++)
      service.refuseNext('GetAllConfig', 503, { error: 'Closed for a moment.' })
    const flow = await sendSignIn(dana)
    await flow.openMainPage()

    expect(flow.failure).toBe('Failed to download configuration \nClosed for a moment.')
    expect(flow.pane).toBe('sign-in')
    expect(configuration.get('appMenuConfig')).toBeUndefined()
    // As the string '0' is truthy, the next login sends it as the version; only an empty one
    // becomes -1.
    expect(keys.get('incident_version')).toBe('0')

    service.calm()
    await flow.signIn.login()
    await flow.openMainPage()
    expect(opened).toHaveBeenCalledWith('main')
  })

  test('without menus leads nowhere, and says so', async () => {
    // Status 200 makes this an ordinary answer that merely lacks the menus, so the failure must
    // come from looking at its content.
    service.refuseNext('GetAllConfig', 200, { data: { dropdown_list: {} } })
    const flow = await sendSignIn(dana)
    await flow.openMainPage()
    expect([flow.failure, opened.mock.calls]).toEqual([expect.stringContaining('no menu for you'), []])
  })

  test('stays where nothing has changed, but for the switches that came beside it', async () => {
    await (await sendSignIn(dana)).openMainPage()
    const menu = configuration.get('appMenuConfig')
    service.refuseNext('feature-flag', 200, { data: [{ flag: 'new-switch', value: 1 }] })
    await downloadConfiguration()
    expect([configuration.get('appMenuConfig'), serverFlag('new-switch')]).toEqual([menu, 1])

    keys.set('log_TimeStamp', '2099-01-01')
    await downloadConfiguration()
    // `toBe` compares identity: the menu may have the same content, but it must be a newly brought
    // object.
    expect(configuration.get('appMenuConfig')).not.toBe(menu)
  })

  test('comes when it has changed, though the clock was ahead at the last download', async () => {
    await (await sendSignIn(dana)).openMainPage()
    // Makes the last download look later than the change that follows, as a clock running ahead
    // would.
    keys.set('log_time', '23:59:59')
    service.store.run("UPDATE venues SET name = 'North Gate'")
    await (await sendSignIn(dana)).openMainPage()
    // The result is a list of row lists, so the double brackets take the first row of the first
    // one. Any row will do, since the update renamed every venue.
    const [[venue]] = await dataBaseObj.getDatafromDataBase<{ venue_name: string }[]>('listVenues')
    expect(venue.venue_name).toBe('North Gate')
  })

  test('that a full device can’t store counts as missing, and whoever has an earlier one goes on with it', async () => {
    const store = vi.spyOn(dataBaseObj, 'replaceTables')
    // Queues a single rejection; calls after it reach the real `replaceTables` again. It therefore
    // has to be called before each sign-in that should fail.
    const full = () => store.mockRejectedValueOnce(new DOMException('', 'QuotaExceededError'))
    full()
    const first = await sendSignIn(dana)
    await first.openMainPage()
    expect([first.failure, hasConfiguration()]).toEqual([
      expect.stringMatching(/^This device is full/),
      false,
    ])
    expect(opened).not.toHaveBeenCalled()

    await (await sendSignIn(dana)).openMainPage()
    const menu = configuration.get('appMenuConfig')
    service.store.run('UPDATE organisations SET changed = 0')
    // Without the times of the last download, the configuration is fetched again and the full
    // device matters once more.
    keys.remove('log_TimeStamp', 'log_time')
    full()
    const again = await sendSignIn(dana)
    await again.openMainPage()
    expect([again.failure, configuration.get('appMenuConfig'), keys.get('incident_version')]).toEqual([
      '',
      menu,
      '0',
    ])
    // The second and third sign-ins got through; the first, with no earlier configuration to fall
    // back on, did not.
    expect(opened).toHaveBeenCalledTimes(2)
    store.mockRestore()
  })

  test('comes to whoever works elsewhere now, with the places that their lists begin at', async () => {
    const tom = 'tom.brandt@example.org'
    const startsAt = async () => {
      await (await sendSignIn(tom)).openMainPage()
      return (await filterPreselection.get()).location_selection!.map(({ id }) => id)
    }
    const before = await startsAt()
    service.store.run('UPDATE organisations SET changed = 0')
    service.store.run('DELETE FROM staff_venues WHERE user_id = 4')
    service.store.insert('staff_venues', { user_id: 4, venue_id: 9 })
    // Guards the test itself: had the list begun at 9 from the start, the last check would prove
    // nothing.
    expect(before).not.toEqual([9])
    expect(await startsAt()).toEqual([9])
  })

  test('of one person is never seen by the next, whose unsent reports wait', async () => {
    await (await sendSignIn(dana)).openMainPage()
    await dataBaseObj.insertData('createIncidentRequest', { temp_id: 1, userId: keys.get('userId') })
    keys.write('recentSearches', ['Harbour Gate'])
    const menu = configuration.get('appMenuConfig')
    expect(hasConfiguration()).toBe(true)
    const next = await sendSignIn('tom.brandt@example.org')
    // Checked before the new download is awaited: the earlier person's configuration must stop
    // counting as soon as somebody else signs in.
    expect(hasConfiguration()).toBe(false)
    await next.openMainPage()

    expect([hasConfiguration(), keys.get('recentSearches')]).toEqual([true, ''])
    expect(configuration.get('appMenuConfig')).not.toEqual(menu)
    expect(await dataBaseObj.countNoOfRow('createIncidentRequest')).toBe(1)
  })

  test('is that of the person who signed in last, though an earlier one was still on its way', async () => {
    const flow = await sendSignIn('mara.osei@example.org')
    flow.back()
    Object.assign(flow.signIn, { email: dana, password: 'Harbour-Gate-1' })
    await flow.signIn.login()
    await flow.openMainPage()
    expect([hasConfiguration(), configuration.get('userInfo')]).toEqual([
      true,
      expect.objectContaining({ id_usr: 1 }),
    ])
  })

  test('that comes late takes nobody past their own steps, or into the session of whoever was there before', async () => {
    const flow = await sendSignIn(dana)
    flow.late = true
    // Typing while `late` is set clears `entering`, so the download may finish without opening the
    // main page.
    flow.signIn.type('t')
    await flow.openMainPage()
    expect(opened).not.toHaveBeenCalled()

    const next = await sendSignIn(dana)
    next.late = true
    const sofia = 'sofia.quarrie@example.org'
    next.signIn.type(sofia)
    next.signIn.password = passwordOf(sofia)!
    await next.signIn.login()
    await next.openMainPage()
    // The second person has a step of their own to take, and the first one's late download must
    // not carry them past it.
    expect([next.pane, opened.mock.calls]).toEqual(['change-password', []])
  })

  test('opens nothing before the PIN that somebody typed meanwhile is through', async () => {
    const flow = await sendSignIn('mara.osei@example.org')
    let end = () => {}
    flow.trying = new Promise((done) => (end = done))
    // Waits until the configuration is there, so that the pending `trying` is what still holds the
    // page back.
    await expect.poll(hasConfiguration).toBeTruthy()
    expect(opened).not.toHaveBeenCalled()
    end()
    await flow.openMainPage()
    expect(opened).toHaveBeenCalledWith('main')
  })

  test('takes nobody to the main page who gave up their way in and left the device to somebody else', async () => {
    const flow = await sendSignIn('mara.osei@example.org')
    const pin = new Pin(flow)
    // Hands over the whole text so far plus one digit, as an input field would.
    for (const digit of '246810') pin.type(pin.digits + digit)
    // Deliberately not awaited: leaving, going back and typing must happen while the PIN is still
    // on its way.
    const entering = pin.submit()
    pin.leave()
    flow.back()
    flow.signIn.type('d')
    // Both have to settle first, or a late effect of either would go unnoticed by the checks
    // below.
    await Promise.all([entering, flow.openMainPage()])
    expect([opened.mock.calls, flow.welcoming, flow.signIn.password]).toEqual([[], false, ''])
  })
})
