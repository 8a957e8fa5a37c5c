import { constanObject } from '@/core/addresses'
import { same } from '@/core/compare'
import type { UserRecord } from '@/core/configuration'
import { forgetPin, keepPin } from '@/core/device/lastPin'
import { deviceId } from '@/core/device/platform'
import { keys } from '@/core/keys'
import { lockSession } from '@/core/lastSession'
import { hostReachable, network } from '@/core/network'
import { position } from '@/core/position'
import { FailedRequest, webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { dataBaseObj } from '@/core/tables'
import { Form } from '@/shared/forms/form'
import { idlePeriod } from '@/shared/application/security/idle'
import { isWeakPin, PIN_LENGTH } from '@/shared/application/security/pinRule'
import type { SignInFlow } from './flow'
import { claimWith, expectAnswer, opensLock, type Claim } from './lock'
import { hasPin, type SignInAnswer } from './session'

const TOO_SHORT = 'Please provide 6 digits passcode'

/** Opens the session with a PIN, or lets a person who has just signed in choose one. */
export class Pin extends Form {
  digits = ''
  /** Whether a PIN is to be chosen; behind a lock it can only be entered. */
  readonly choosing: boolean
  /** The chosen PIN, while it has to be entered once more. */
  private first = ''

  constructor(private readonly flow: SignInFlow) {
    super()
    this.choosing = flow.answer !== undefined && !hasPin()
    // Why a finger, or the password, did not do.
    this.offline = flow.signIn.offline
    void flow.sendWaitingReports()
    // Whoever leaves the pane without a network must find back to it.
    void hostReachable()
    void this.giveWay()
  }

  get title(): string {
    if (!this.choosing) return `${keys.get('loginUsername')} Enter Passcode`
    return this.first ? 'Repeat PIN' : 'Enter a 6 digit PIN for quick access in the future'
  }

  get hint(): string {
    if (this.flow.downloading)
      return 'Your configuration is being downloaded. The application will open by itself.'
    if (this.choosing) return 'Six different digits that are not in a row.'
    return hasPin() ? '' : 'You have no PIN yet. Sign in with your password to choose one.'
  }

  /** The pane was left before the server answered: by now somebody else may be signing in. */
  private get isLeft(): boolean {
    return this.signal.aborted
  }

  type(text: string): void {
    const digits = text.replace(/\D/g, '')
    this.forgive()
    if (digits.length > PIN_LENGTH) this.failure = 'Only 6 digits are allowed'
    else this.digits = digits
  }

  async submit(): Promise<void> {
    if (this.busy) return
    this.forgive()
    this.flow.success = ''
    if (this.choosing) await (this.flow.trying = this.choose())
    else if (this.digits.length < PIN_LENGTH) this.failure = TOO_SHORT
    else await (this.flow.trying = this.signIn())
  }

  private async signIn(): Promise<void> {
    const pin = this.digits
    let claim: Claim | undefined
    await this.send(async () => {
      try {
        await this.ask(pin)
      } catch (failure) {
        // What is on its way from a pane that was left opens nothing, and would escape the count of tries.
        if (!(failure instanceof FailedRequest) || failure.status || this.isLeft) throw failure
        claim = await claimWith(pin)
        if (this.isLeft || !opensLock(claim)) throw failure
        this.flow.lift()
      }
    })
    if (this.failure === 'Login Error : Invalid Credentials') this.digits = ''
    if (claim) this.explain(claim)
  }

  private async ask(pin: string): Promise<void> {
    await expectAnswer(WebRequestType.LoginPinrequest)
    const answer = await webRequestObject
      .postRequest<SignInAnswer>(
        'POST',
        constanObject.authenticatePin,
        {
          uid: keys.get('userId'),
          pin,
          imei: await deviceId(),
          latitude: position.latitude,
          longitude: position.longitude,
          incident_version: keys.get('incident_version') || -1,
        },
        WebRequestType.LoginPinrequest,
      )
      .catch(async (failure: FailedRequest) => {
        if (failure.isFinal) await forgetPin(pin)
        throw failure
      })
    if (this.isLeft) return
    await keepPin(pin)
    await this.flow.signedInByPin(answer)
  }

  /** Without a network the device can at least tell whether the PIN was right. */
  private explain({ pin, display_security_question }: Claim): void {
    if (pin === 'wrong') this.failure = 'Please provide valid passcode!'
    if (pin === 'tried too often')
      this.failure = 'Too many wrong passcodes. You can sign in again once there is a connection.'
    if (pin === 'right' && same(display_security_question, 1))
      this.offline =
        'Your passcode is correct but you have not answered the security questions even  once. Please check your network settings and answer the security questions.'
  }

  private async choose(): Promise<void> {
    const pin = this.digits
    const weak = pin === '' || isWeakPin(pin)
    if (!weak && pin.length < PIN_LENGTH) {
      this.failure = TOO_SHORT
      return
    }
    this.digits = ''
    if (weak) {
      this.failure =
        'Error : Please enter a different PIN with\n- No sequence (forward/backward)\n- No repetitive number'
    } else if (!this.first) {
      this.first = pin
    } else if (pin !== this.first) {
      this.failure = 'Sorry. Passcodes do not match.'
    } else {
      await this.save(pin)
    }
  }

  private async save(pin: string): Promise<void> {
    await this.send(async () => {
      await webRequestObject.postRequest(
        'POST',
        constanObject.updatePin,
        { uid: keys.get('userId'), pin, incident_version: keys.get('incident_version') || -1 },
        WebRequestType.UpdatePinRequest,
      )
      if (this.isLeft) return
      keys.set('is_pin_available', 1)
      await keepPin(pin)
      this.flow.afterPin()
    })
  }

  /**
   * A pane that nobody touches for one idle period asks for the password again, where the organisation wants that.
   * Without a network the password opens nothing, but the PIN may.
   */
  private async giveWay(): Promise<void> {
    const user = await dataBaseObj.firstRow<UserRecord>('userInfo')
    const period = idlePeriod(user)
    if (!same(user?.user_config?.time_out, 1) || !(period > 0) || this.signal.aborted) return
    const isDue = () => !this.isLeft && Date.now() >= Number(keys.get('lastTouchTimeStamp')) + period
    this.every(1000, async () => {
      if (!isDue() || !network.online || !(await hostReachable()) || !isDue()) return
      // Whoever goes back now must not find a page that was touched just before.
      lockSession(Date.now())
      this.flow.back()
    })
  }
}
