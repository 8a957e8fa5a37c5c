import { reactive } from 'vue'
import { isOn } from '@/core/compare'
import { configuration, type Code } from '@/core/configuration'
import { remoteFlag, remoteFlagsAsked } from '@/core/features'
import { keys } from '@/core/keys'
import { webRequestObject } from '@/core/requests'

interface Credentials {
  AuthenticationResult?: { AccessToken: string; IdToken: string }
  apikey: string
}

/** Whether lists can be imported from files: the organisation wants it, and the storage service let us in. */
export const storage = reactive({ bulkIncidentImport: false })

/** Gets the credentials of the storage service where something needs them; once is enough for the imports. */
export async function logOnToStorage(): Promise<void> {
  const { awsLogonURL } = APP_CONFIG
  const settings = configuration.get<{ bulkIncidentImport?: boolean | Code }>('incidentConfig')
  const importing = isOn(settings?.bulkIncidentImport)
  if (!awsLogonURL || storage.bulkIncidentImport) return
  if (!importing) {
    await remoteFlagsAsked
    if (!remoteFlag('web-monitoring')) return
  }
  const logon = webRequestObject.postAWSLoginRequest<Credentials>(awsLogonURL, 50062)
  const credentials = await logon.catch(() => undefined)
  if (!credentials?.AuthenticationResult) return
  const { AccessToken, IdToken } = credentials.AuthenticationResult
  keys.set('accessToken_aws', AccessToken)
  keys.set('idToken_aws', IdToken)
  keys.set('apikey_aws', credentials.apikey)
  keys.set('jwt-token', keys.get('token').replace('Bearer ', ''))
  storage.bulkIncidentImport = importing
}
