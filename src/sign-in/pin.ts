import { constanObject } from '@/core/addresses'
import { same } from '@/core/compare'
import type { UserRecord } from '@/core/configuration'
import { isLastPin, keepPin } from '@/core/device/lastPin'
import { deviceId } from '@/core/device/platform'
import { secureStorage } from '@/core/device/secureStorage'
import { keys } from '@/core/keys'
import { position } from '@/core/position'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { dataBaseObj } from '@/core/tables'
import { Form } from '@/shared/forms/form'
import { idlePeriod } from '@/shared/application/security/idle'
import { isWeakPin, PIN_LENGTH } from '@/shared/application/security/pinRule'
import type { SignInFlow } from './flow'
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
    void flow.sendWaitingReports()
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
    if (this.choosing) await this.choose()
    else if (this.digits.length < PIN_LENGTH) this.failure = TOO_SHORT
    else await this.signIn()
  }

  private async signIn(): Promise<void> {
    const pin = this.digits
    await this.send(async () => {
      const answer = await webRequestObject.postRequest<SignInAnswer>(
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
      if (this.isLeft) return
      await keepPin(pin)
      await this.flow.signedInByPin(answer)
    })
    if (this.failure === 'Login Error : Invalid Credentials') this.digits = ''
    if (this.offline) await this.compareWithLast(pin)
  }

  /** Without a network nobody gets in, but the device can tell whether the PIN was right. */
  private async compareWithLast(pin: string): Promise<void> {
    if (!hasPin() || !(await secureStorage.get('pin'))) return
    if (!(await isLastPin(pin))) {
      this.failure = 'Please provide valid passcode!'
    } else if (same(keys.get('display_security_question'), 1)) {
      this.offline =
        'Your passcode is correct but you have not answered the security questions even  once. Please check your network settings and answer the security questions.'
    }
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

  /** A pane that nobody touches for one idle period asks for the password again, where the organisation wants that. */
  private async giveWay(): Promise<void> {
    const user = await dataBaseObj.firstRow<UserRecord>('userInfo')
    const period = idlePeriod(user)
    if (!same(user?.user_config?.time_out, 1) || !(period > 0) || this.signal.aborted) return
    this.every(1000, () => {
      const now = Date.now()
      if (now < Number(keys.get('lastTouchTimeStamp')) + period) return
      keys.set('lastTouchTimeStamp', now)
      this.flow.back()
    })
  }
}
