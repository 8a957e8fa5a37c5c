import { constanObject } from './addresses'
import { same } from './compare'
import { removeNotifications } from './device/push'
import { keys } from './keys'
import { forgetSession } from './lastSession'
import { webRequestObject } from './requests'
import { WebRequestType } from './requestTypes'

export const logOut = () =>
  webRequestObject.postRequest(
    'POST',
    constanObject.LOG_OUT,
    { uid: keys.get('userId'), imei: keys.get('deviceImei') },
    WebRequestType.logOut,
  )

/** Before somebody's session is kept: ends and forgets that of anybody else. Nobody waits for the server. */
export function endSessionOfOthers(user: unknown): void {
  if (same(user, keys.get('userId'))) return
  if (keys.get('token')) logOut().catch(() => {})
  removeNotifications().catch(() => {})
  forgetSession()
}
