import { beginSession, forgetSession } from '@/core/lastSession'
import { endSessionOfOthers } from '@/core/logOut'
import { webRequestObject } from '@/core/requests'

/** An identity service as the application is registered there. */
interface IdentityService {
  /** The page to which it sends people back. */
  redirectUrl: string
  clientId: string
  /** Its token endpoint. */
  amazoncognitoUrl: string
}

interface Tokens {
  id_token?: string
  access_token?: string
}

/** Exchanges the code that somebody came back with for their session; tells whether they are signed in now. */
export async function authenticateSaml(service: IdentityService, code: string): Promise<boolean> {
  const fields = {
    grant_type: 'authorization_code',
    client_id: service.clientId,
    code,
    redirect_uri: service.redirectUrl,
  }
  const headers = { 'Content-Type': 'application/x-www-form-urlencoded' }
  try {
    setLocalStorage(
      await webRequestObject.postCustomRequest('POST', service.amazoncognitoUrl, fields, { headers }),
    )
    return true
  } catch {
    return false
  }
}

/** Replaces the session on this device by the one of the tokens; throws and changes nothing if they name nobody. */
export function setLocalStorage({ id_token = '', access_token }: Tokens): void {
  const claims = claimsOf(id_token)
  // The pages take nobody without a name for signed in.
  const name = String(claims['custom:user-name'] || claims.email || claims['custom:userid'])
  const entries: Record<string, unknown> = {
    token: `Bearer ${id_token}`,
    'x-access-token': access_token,
    accessToken_aws: access_token,
    idToken_aws: id_token,
    SITE_ID: claims['custom:organisation'],
    'x-api-key': claims['custom:x-api-key'],
    userId: claims['custom:userid'],
    apikey_aws: claims['custom:x-api-key'],
    loginUsername: name.split(' ')[0],
    fullUsername: name,
    access_level: claims['custom:access-level'],
    userEmail: claims.email,
    userAccessName: 'Vaveradara',
    is_pin_available: '0',
    is_pin_allowed: '0',
  }
  if (!entries.SITE_ID || !entries.userId) throw new Error('The identity service does not say who this is.')
  endSessionOfOthers(entries.userId)
  forgetSession()
  beginSession(entries)
}

/** What a token says of its owner. The servers that get the token check its signature. */
function claimsOf(token: string): Record<string, unknown> {
  const payload = (token.split('.')[1] ?? '').replaceAll('-', '+').replaceAll('_', '/')
  const bytes = Uint8Array.from(atob(payload), (character) => character.charCodeAt(0))
  return JSON.parse(new TextDecoder().decode(bytes))
}
