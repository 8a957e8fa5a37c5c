import { same } from '@/core/compare'
import { checkFeature, versionText } from '@/core/config'
import { configuration } from '@/core/configuration'
import { closeApp } from '@/core/device/backButton'
import { failureText } from '@/core/failure'
import { keys } from '@/core/keys'
import { lastSessionKept } from '@/core/lastSession'
import { hostReachable, network } from '@/core/network'
import { pages } from '@/core/pages'
import { inTime, PATIENCE } from '@/core/patience'
import { FailedRequest } from '@/core/requests'
import { Screen } from '@/core/screen'
import { spinner } from '@/core/spinner'
import { isSignedIn } from '@/core/session'
import { dataBaseObj } from '@/core/tables'
import { hasConfiguration, renewConfiguration } from '@/shared/device/download/download'
import { changedText } from '@/shared/application/security/changePassword'
import { idleEnd } from '@/shared/application/security/idle'
import { tell } from '@/ui/notices'
import type { AskedQuestions } from './forgotten'
import {
  chosenLanguage,
  keepLanguage,
  loadLanguages,
  tellLanguage,
} from '@/shared/application/translation/language'
import { openingPane } from './lock'
import { hasPin, storeSession, type SignInAnswer } from './session'
import { SignIn } from './signIn'
import { upgradeNotice, type SupportEntry } from './upgrade'

export type Pane =
  | 'sign-in'
  | 'sign-in-questions'
  | 'pin'
  | 'forgotten'
  | 'forgotten-answers'
  | 'reset-sent'
  | 'choose-questions'
  | 'change-password'

/** Where the back control of a pane leads; the others have none. */
const before: Partial<Record<Pane, Pane>> = {
  'sign-in-questions': 'sign-in',
  pin: 'sign-in',
  forgotten: 'sign-in',
  'forgotten-answers': 'sign-in',
  'reset-sent': 'forgotten',
  'choose-questions': 'sign-in',
}

/** What is said of the download, a line each second. */
const progress = [
  'Logging In...',
  'Checking Security Settings...',
  'Downloading App Configurations...',
  'Updating Your Personal Preferences...',
  'Loading..',
  'Downloading Data',
]

/** The way from the sign-in page to the main page: which pane shows, and what comes after each. */
export class SignInFlow extends Screen {
  pane: Pane = openingPane()
  /** Good news for the next pane, such as a new password. */
  success = ''
  /** What the configuration download is doing; empty while none runs. */
  downloading = ''
  /** The configuration takes so long that it no longer holds anybody; it opens the main page all the same. */
  late = false
  /** Why the configuration, or something else that the page needs, could not be had. */
  failure = ''
  /** The server ended the last session by itself. */
  sessionEnded = keys.get('isErrorLoginPrompt') === 'true'
  version = ''
  /** What to tell somebody whose browser or phone is too old, if it is. */
  upgrade?: SupportEntry
  /** The answer that this page's sign-in got; none when the page was opened by the lock. */
  answer?: SignInAnswer
  /** Whose password is to be replaced. */
  forgottenAddress = ''
  /** The questions that replace it, where the server offers that. */
  askedQuestions?: AskedQuestions
  readonly signIn = new SignIn(this)
  /** Nobody is asked anything more: the page only waits for the configuration. */
  entering = false
  /** A PIN that is on its way: once the server has accepted it, the device keeps it for times without a network. */
  trying?: Promise<void>
  private download?: Promise<void>
  /** The e-mail of who gets in as soon as the configuration has come, whatever they were asked for meanwhile. */
  private expected?: string
  private closing = false

  constructor() {
    super()
    keys.remove('isErrorLoginPrompt')
  }

  override leave(): void {
    this.signIn.leave()
    super.leave()
  }

  /** Asks the server for what the page shows before anybody signs in. */
  async prepare(): Promise<void> {
    const hasGoneOn = this.goOn()
    if (checkFeature('getMock')) return (await hasGoneOn) ? undefined : pages.open('hosted')
    void this.signIn.recall()
    void versionText().then(
      (text) => (this.version = text),
      () => {},
    )
    try {
      await Promise.all([upgradeNotice().then((notice) => (this.upgrade = notice)), loadLanguages()])
    } catch (failure) {
      // Without a network nothing is wrong yet; signing in will say so.
      if (failure instanceof FailedRequest && failure.status) this.failure = failure.message
    }
  }

  /** Without a network nobody could sign in. Whoever is in already and has no PIN gets on with their work. */
  private async goOn(): Promise<boolean> {
    if (this.sessionEnded || !isSignedIn() || hasPin() || (await hostReachable())) return false
    await configuration.load()
    const inTime = Date.now() < idleEnd(configuration.get('userInfo'))
    const goesOn = inTime && hasConfiguration() && !this.signIn.password
    if (goesOn) pages.open('main')
    return goesOn
  }

  /** Whether the form gives way to a greeting: there is nothing to do but to wait. */
  get welcoming(): boolean {
    return (this.entering && !this.late) || (this.signIn.busy && !this.signIn.emailOnly && !spinner.lateText)
  }

  show(pane: Pane): void {
    this.pane = pane
    // There is something to do again, maybe for somebody else.
    this.entering = false
  }

  get canGoBack(): boolean {
    return this.pane in before
  }

  back(): void {
    this.signIn.forgive()
    // It has let somebody in, and whoever has the device next could have it shown.
    if (this.pane === 'pin' || this.pane === 'choose-questions') this.signIn.password = ''
    this.show(before[this.pane] ?? this.pane)
  }

  /** The device's back button: a way back within the page, or out of the application when pressed twice. */
  pressBack(): void {
    if (this.canGoBack) return this.back()
    if (this.closing) return void closeApp()
    this.closing = true
    tell('Press back again to close the application.')
    this.after(2000, () => (this.closing = false))
  }

  forgetPassword(): void {
    this.forgottenAddress = this.signIn.email
    this.signIn.forgive()
    Object.assign(this.signIn, { email: '', password: '' })
    this.show('forgotten')
  }

  /** The server let somebody in: whatever it asks of them first, then the configuration and the main page. */
  signedIn(answer: SignInAnswer, byFingerprint = false): void {
    // It came with the password.
    keepLanguage(chosenLanguage.value)
    const isNew = this.keep(answer)
    const passwordDue = same(answer.enabled_change_password, 1)
    const questionsDue = same(answer.display_security_question, 1)
    // A new configuration is on its way while the person still types a PIN.
    const leadsIn = isNew && !passwordDue && !questionsDue
    this.expected = leadsIn ? this.signIn.email : undefined
    if (leadsIn) void this.openMainPage()
    if (passwordDue) this.show('change-password')
    else this.afterPassword(byFingerprint)
  }

  /** Says whether there is a new configuration. */
  private keep(answer: SignInAnswer): boolean {
    storeSession(answer, 1)
    if (this.version) keys.set('appVersion', this.version)
    this.answer = answer
    this.success = ''
    const isNew = !same(answer.incident_version, keys.get('incident_version') || -1)
    // By a clock that is ahead, the device would have it already.
    if (isNew) keys.remove('log_TimeStamp', 'log_time')
    return isNew
  }

  /** A forced change is done; the form says so for a moment. */
  passwordChanged(): void {
    keys.remove('enabled_change_password')
    this.after(300, () => {
      if (this.pane !== 'change-password') return
      this.success = changedText()
      this.leavePassword()
    })
  }

  /** Goes on after a forced change, done or not. */
  leavePassword(): void {
    void this.sendWaitingReports()
    this.afterPassword()
  }

  /** What was reported without a network goes out as soon as this page has a session again. */
  async sendWaitingReports(): Promise<void> {
    if (!network.online || !(await dataBaseObj.countNoOfRow('createIncidentRequest'))) return
    const { outbox } = await import('@/shared/device/outbox/outbox')
    await outbox.flush('resend')
  }

  /** Goes on behind the password, forced to be new or not: the PIN, then the questions, then the main page. */
  afterPassword(byFingerprint = false): void {
    if (same(keys.get('is_pin_allowed'), 1) && !byFingerprint) this.show('pin')
    else this.afterPin()
  }

  /** A PIN opened the session anew. */
  async signedInByPin(answer: SignInAnswer): Promise<void> {
    this.keep(answer)
    await tellLanguage().catch(() => {})
    this.afterPin()
  }

  afterPin(): void {
    if (same(keys.get('display_security_question'), 1)) this.show('choose-questions')
    else this.enter()
  }

  questionsChosen(): void {
    keys.set('securityQuestionSet', 1)
    keys.remove('display_security_question')
    this.enter()
  }

  private enter(): void {
    this.entering = true
    keys.remove('stepsLeft')
    void this.openMainPage()
  }

  /** Without a network the device has let somebody back in, with the configuration that it has. */
  lift(): void {
    this.entering = true
    keys.set('lastTouchTimeStamp', Date.now())
    keys.remove('locked')
    pages.open('main')
  }

  /** Brings the configuration, once however often it is asked for, and opens the main page with it. */
  openMainPage(): Promise<void> {
    if (this.download) return this.download
    const download = this.bringConfiguration().finally(() => {
      if (this.download === download) this.download = undefined
    })
    return (this.download = download)
  }

  private async bringConfiguration(): Promise<void> {
    this.failure = ''
    const texts = [...progress]
    const say = () => (this.downloading = texts.shift() ?? this.downloading)
    say()
    const stop = this.every(1000, say)
    const wait = this.after(PATIENCE, () => {
      this.late = true
      // Whoever signs in again doesn't wait for a server that may never answer.
      this.download = undefined
    })
    try {
      const isNew = await renewConfiguration()
      if (this.trying) await inTime(this.trying)
      await lastSessionKept()
      if (isNew) keys.set('incident_version', this.answer?.incident_version ?? keys.get('incident_version'))
      // Whoever has begun to sign in since must not find themselves in the session of the one before.
      if (this.entering || this.signIn.email === this.expected) {
        keys.remove('stepsLeft')
        pages.open('main')
      } else this.downloading = ''
    } catch (failure) {
      this.downloading = ''
      // It says nothing to somebody else who has begun to sign in since.
      if (this.late && !this.entering && this.signIn.email !== this.expected) return
      this.failure = failureText(failure)
      // Whoever came in with a PIN tries again with it.
      if (this.entering && this.pane !== 'pin') this.show('sign-in')
      this.entering = false
    } finally {
      stop()
      wait()
      this.late = false
    }
  }
}
