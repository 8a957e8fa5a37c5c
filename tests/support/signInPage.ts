import { SignInFlow } from '@/sign-in/flow'
import { passwordOf } from './signIn'

/** The sign-in page after somebody filled in its form and sent it; with their own password unless another is given. */
export async function sendSignIn(email: string, password = passwordOf(email)): Promise<SignInFlow> {
  const flow = new SignInFlow()
  flow.signIn.type(email)
  flow.signIn.password = password ?? ''
  await flow.signIn.login()
  return flow
}
