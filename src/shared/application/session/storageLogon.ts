import { reactive } from 'vue'
import { isOn } from '@/core/compare'
import { configuration, type Code } from '@/core/configuration'
import { remoteFlag, remoteFlagsAsked } from '@/core/features'
import { keys } from '@/core/keys'
import { FailedRequest, webRequestObject } from '@/core/requests'

interface Credentials {
  AuthenticationResult?: { AccessToken: string; IdToken: string }
  apikey: string
}

/** Whether lists can be imported from files: the organisation wants it, and the storage service let us in. */
export const storage = reactive({ bulkIncidentImport: false })

/** Gets new credentials of the storage and query service, which run out after a while. Without any it throws. */
async function renewCredentials(): Promise<void> {
  const { AuthenticationResult, apikey } = await webRequestObject.postAWSLoginRequest<Credentials>(
    APP_CONFIG.awsLogonURL!,
    50062,
  )
  if (!AuthenticationResult) {
    const error = 'The storage service let nobody in.'
    throw new FailedRequest(50062, 403, '', error, { error })
  }
  keys.set('accessToken_aws', AuthenticationResult.AccessToken)
  keys.set('idToken_aws', AuthenticationResult.IdToken)
  keys.set('apikey_aws', apikey)
  keys.set('jwt-token', keys.get('token').replace('Bearer ', ''))
}

/** Only a refused token says that nothing was done. */
export const isTokenRefused = ({ status }: FailedRequest) => status === 401 || status === 403

let renewal: Promise<void> | undefined

/**
 * Sends something that needs these credentials. Nobody has any at first, and they run out: what was refused gets new
 * ones and goes out once more. What must not happen twice says which refusals mean that it did not happen.
 */
export async function withCredentials<Answer>(
  send: () => Promise<Answer>,
  isRefused: (failure: FailedRequest) => boolean = () => true,
): Promise<Answer> {
  const token = keys.get('idToken_aws')
  const mayRenew = !!APP_CONFIG.awsLogonURL
  if (token || !mayRenew) {
    try {
      return await send()
    } catch (failure) {
      if (!mayRenew || !(failure instanceof FailedRequest) || !isRefused(failure)) throw failure
    }
  }
  // Several may be refused together; one new token does for them all.
  if (keys.get('idToken_aws') === token) {
    renewal ??= renewCredentials().finally(() => (renewal = undefined))
    await renewal
  }
  return send()
}

/** Logs on where something needs the storage service; once is enough for the imports. */
export async function logOnToStorage(): Promise<void> {
  const { awsLogonURL } = APP_CONFIG
  const settings = configuration.get<{ bulkIncidentImport?: boolean | Code }>('incidentConfig')
  const importing = isOn(settings?.bulkIncidentImport)
  if (!awsLogonURL || storage.bulkIncidentImport) return
  if (!importing) {
    await remoteFlagsAsked
    if (!remoteFlag('web-monitoring')) return
  }
  const isIn = await renewCredentials().then(
    () => true,
    () => false,
  )
  storage.bulkIncidentImport = isIn && importing
}
