import { constanObject } from '@/core/addresses'
import { same } from '@/core/compare'
import type { Code } from '@/core/configuration'
import { fingerprint } from '@/core/device/fingerprint'
import { forgiveTries } from '@/core/device/lastPin'
import { locateWithin } from '@/core/device/location'
import { deviceId, platform } from '@/core/device/platform'
import { pushToken } from '@/core/device/push'
import { secureStorage } from '@/core/device/secureStorage'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { position } from '@/core/position'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { branding } from '@/shared/application/branding/branding'
import { Form } from '@/shared/forms/form'
import { questionLists, questionPair, questionTitles } from '@/shared/application/security/questions'
import type { SignInFlow } from './flow'
import { chosenLanguage } from '@/shared/application/translation/language'
import { expectAnswer, takesPin } from './lock'
import { hasPin, type SignInAnswer } from './session'

interface FirstAnswer {
  showpassword?: Code
  showsecurity_question?: Code
  q1?: Id
  q2?: Id
}

/** Sign-in with e-mail and password; the server may ask for the password, or two answers, in a second step. */
export class SignIn extends Form {
  email = ''
  password = APP_CONFIG.staticApp?.password ?? ''
  /** The questions that the server wants answered, and the answers. */
  questions: string[] = []
  answers = questionPair()
  missing: 'email' | 'password' | '' = ''
  /** Whether a finger may stand for the credentials that this device keeps. */
  fingerprintOffered = false
  /** The password belongs to the sign-in: the server wants it next, or it was sent already. */
  passwordAsked = false

  constructor(private readonly flow: SignInFlow) {
    super()
  }

  /** Whether the first step asks for the e-mail alone. */
  get emailOnly(): boolean {
    return same(branding.login_process, 2) && !this.passwordAsked
  }

  /** The field at which a failure stands. */
  get blamed(): 'email' | 'password' {
    return this.missing === 'email' || this.emailOnly ? 'email' : 'password'
  }

  get ready(): boolean {
    return this.email !== '' && (this.password !== '' || this.emailOnly)
  }

  /** A new attempt, or leaving the one before, also answers what the page said before. */
  override forgive(): void {
    super.forgive()
    Object.assign(this.flow, { failure: '', success: '' })
  }

  type(email: string): void {
    this.email = email.replace(/\s/g, '')
    // Whoever types while the configuration is late may be somebody else.
    if (this.flow.late) this.flow.entering = false
  }

  /** Fills in what the device kept of the last sign-in, or signs in with it when a finger may confirm that. */
  async recall(): Promise<void> {
    const { email, password } = await kept()
    if (!email || !password) return
    this.fingerprintOffered = same(keys.get('is_fingerprint_allowed'), 1)
    if (this.fingerprintOffered) return this.signInByFingerprint()
    // Somebody may have begun to type.
    if (this.email) return
    this.email = email
    // Behind a lock the password must come from the person, or leaving the PIN pane would open it.
    if (this.flow.pane === 'sign-in' && !keys.get('locked')) this.password = password
  }

  async signInByFingerprint(): Promise<void> {
    if (await fingerprint.signIn()) {
      Object.assign(this, await kept())
      this.flow.show('sign-in')
      await this.login(true)
      if (this.offline && takesPin()) this.flow.show('pin')
    } else if (hasPin()) {
      this.flow.show('pin')
    }
  }

  async login(byFingerprint = false): Promise<void> {
    if (this.busy || !this.complete()) return
    // Answers belong to the person who was asked for them.
    if (this.flow.pane === 'sign-in') this.answers = questionPair()
    const refused = await this.send(async () => {
      if (byFingerprint) await expectAnswer(WebRequestType.LoginRequest)
      if (this.email) await secureStorage.set('email', this.email)
      if (this.password) await secureStorage.set('password', this.password)
      keys.remove('listType')
      keys.set('deviceImei', await deviceId())
      // The server may want to know from where; a device that takes long to find out holds nobody up.
      await locateWithin(2000)
      keys.set('isDefaultPassword', APP_CONFIG.defaultPasswords?.includes(this.password) ?? false)
      // One that the device kept is tried without asking; should it be refused, the person must see it.
      if (this.emailOnly && this.password) this.passwordAsked = true
      const { email } = this
      const answer = await this.request()
      // Whoever has typed another address since must not find themselves in this session.
      if (email === this.email) await this.accept(answer, byFingerprint)
    }, 'Signing in')
    // A password that could not be tried may still be right.
    const { requestType, status = 0, isExplained } = refused ?? {}
    if (requestType === WebRequestType.LoginRequest && isExplained && status >= 400 && status < 500)
      await secureStorage.remove('password')
    if (this.failure === 'LATITUDE and LONGITUDE NOT FOUND') this.failure = 'Please Enable Location Service .'
  }

  private complete(): boolean {
    this.forgive()
    this.missing = !this.email ? 'email' : !this.password && !this.emailOnly ? 'password' : ''
    if (this.missing) {
      this.failure = `Please provide valid ${this.missing === 'email' ? 'username' : 'password'}`
    }
    return !this.missing
  }

  private request(): Promise<FirstAnswer & SignInAnswer> {
    const { answer_1, answer_2 } = this.answers
    return webRequestObject.postRequest(
      'POST',
      constanObject.authenticateUser,
      {
        email: this.email,
        password: this.password,
        imei: keys.get('deviceImei'),
        latitude: position.latitude,
        longitude: position.longitude,
        incident_version: keys.get('incident_version') || -1,
        gcmRegisterId: pushToken,
        login_process_type: this.password || (answer_1 && answer_2) ? 9999 : 2,
        answer_1,
        answer_2,
        platform: platform.name,
        language_selected: chosenLanguage.value,
      },
      WebRequestType.LoginRequest,
    )
  }

  private async accept(answer: FirstAnswer & SignInAnswer, byFingerprint: boolean): Promise<void> {
    if (same(answer.showpassword, 1)) {
      this.passwordAsked = true
    } else if (same(answer.showsecurity_question, 1)) {
      const { q1, q2 } = answer
      this.questions = questionTitles(await questionLists(), q1, q2)
      this.answers = questionPair(q1, q2)
      this.flow.show('sign-in-questions')
    } else {
      this.flow.signedIn(answer, byFingerprint)
      await forgiveTries()
    }
  }
}

async function kept(): Promise<{ email: string; password: string }> {
  const [email, password] = await Promise.all([secureStorage.get('email'), secureStorage.get('password')])
  return { email, password }
}
