/*
 * Holds the entries of a password form and sends them once they pass the local checks. Confirming
 * first looks for a mistake and stops with its text; otherwise the request goes out through the
 * base form, and its outcome decides whether the password counts as changed.
 */
import { constanObject } from '@/core/addresses'
import { keys } from '@/core/keys'
import { label } from '@/core/labels'
import { webRequestObject } from '@/core/requests'
import { employmentWebRequestType } from '@/core/requestTypes'
import { Form } from '../../forms/form'
import { isAcceptable } from './passwordRules'

export const changedText = () => label('app_common', 3731, 'Success! Password has been changed.')

/** Replaces the signed-in user's password, whether they want to or have to. */
export class ChangePassword extends Form {
  current = ''
  fresh = ''
  repeated = ''
  /** The server took the new password. */
  changed = false

  /** Nobody means the blanks that a phone puts behind a word. */
  get wanted(): string {
    return this.fresh.trim()
  }

  get matches(): boolean {
    // Without the first condition two untouched fields would match each other.
    return this.repeated !== '' && this.repeated.trim() === this.wanted
  }

  async confirm(): Promise<void> {
    this.forgive()
    this.failure = this.mistake()
    if (this.failure) return
    const refused = await this.send(() =>
      webRequestObject.postRequest(
        'POST',
        constanObject.CHANGE_PASSWORD,
        { uid: keys.get('userId'), old_password: this.current, new_password: this.wanted },
        employmentWebRequestType.CHANGE_PASSWORD,
        { progress: true },
      ),
    )
    // A lost answer counts as refused too, so the form can be confirmed again.
    this.changed = !refused
  }

  /**
   * The first problem wins, so a mismatch shows up once the new password itself is acceptable.
   */
  private mistake(): string {
    if (!this.current) return label('app_common', 3729, 'Please enter your current password')
    if (!isAcceptable(this.wanted))
      return label('app_common', 3730, 'New password does not meet the requirements')
    return this.matches ? '' : label('app_common', 3643, 'Passwords do not match')
  }
}
