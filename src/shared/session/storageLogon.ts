import { reactive } from 'vue'
import { isOn } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { remoteFlag } from '@/core/features'
import { keys } from '@/core/keys'
import { webRequestObject } from '@/core/requests'

/** Whether lists can be imported from files: the organisation wants it, and the storage service let us in. */
export const storage = reactive({ bulkIncidentImport: false })

let imports = false

/** Gets the credentials of the storage service where something needs them; once is enough for the imports. */
export async function logOnToStorage(): Promise<void> {
  const { awsLogonURL } = APP_CONFIG
  const wanted = isOn(configuration.get<Wishes>('incidentConfig')?.bulkIncidentImport)
  if (!awsLogonURL || imports || !(wanted || remoteFlag('web-monitoring'))) return
  try {
    const { AuthenticationResult: tokens, apikey } =
      await webRequestObject.postAWSLoginRequest<Credentials>(awsLogonURL)
    keys.set('accessToken_aws', tokens.AccessToken)
    keys.set('idToken_aws', tokens.IdToken)
    keys.set('apikey_aws', apikey)
    keys.set('jwt-token', keys.get('token').replace('Bearer ', ''))
    storage.bulkIncidentImport = imports = wanted
  } catch {
    storage.bulkIncidentImport = false
  }
}

interface Wishes {
  bulkIncidentImport?: boolean | number | string
}

interface Credentials {
  AuthenticationResult: { AccessToken: string; IdToken: string }
  apikey: string
}
