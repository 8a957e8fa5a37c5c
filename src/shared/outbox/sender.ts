import { failureText } from '@/core/failure'
import { keys } from '@/core/keys'
import { hostReachable, network } from '@/core/network'
import { FailedRequest } from '@/core/requests'

/** In whose name requests go out now; empty while nobody is signed in. */
export const sender = () => (keys.get('token') ? keys.get('userId') : '')

/** Asked right before each request: somebody else may have signed in meanwhile, in this page or another. */
export const mayGo = (user: string) => network.online && user !== '' && sender() === user

/** Whether the server looked at what it got, rather than being away or busy, or wanting to know first who asks. */
export function isAnswered(failure: unknown): failure is FailedRequest {
  return (
    failure instanceof FailedRequest &&
    failure.status >= 400 &&
    ![401, 408, 429, 502, 503, 504].includes(failure.status)
  )
}

/** Why something could not be sent, fit to be shown. */
export async function reasonOf(failure: unknown): Promise<string> {
  // So that the application notices when the server is back.
  if (failure instanceof FailedRequest && !failure.status) await hostReachable()
  return failureText(failure)
}
