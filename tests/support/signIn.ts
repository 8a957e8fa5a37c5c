import { constanObject } from '@/core/addresses'
import { webRequestObject } from '@/core/requests'
import { downloadConfiguration } from '@/shared/device/download/download'
import { storeSession, type SignInAnswer } from '@/sign-in/session'
import { accounts } from '../../service/data/accounts'

export const passwordOf = (email: string) => accounts.find((account) => account.email === email)?.password

/** Signs somebody in on this device as the sign-in page does; without an e-mail the one with full access. */
export async function signIn(email = accounts[0].email): Promise<void> {
  const answer = await webRequestObject.postRequest<SignInAnswer>('POST', constanObject.authenticateUser, {
    email,
    password: passwordOf(email),
    imei: 'web',
  })
  storeSession(answer)
  await downloadConfiguration()
}
