import { keys } from '@/core/keys'
import { FailedRequest, webRequestObject } from '@/core/requests'
import { renewCredentials } from '@/shared/application/session/storageLogon'

interface Answer<Data> {
  data?: Data | null
  errors?: { message: string }[]
}

let renewal: Promise<void> | undefined

/**
 * Asks the query service, which lets people in by a token of its own. Nobody has one at first, and it runs out: a
 * refused question gets a new one and is asked once more.
 */
export async function askQueryService<Data>(url: string, asked: object, signal?: AbortSignal): Promise<Data> {
  const document = JSON.stringify(asked)
  const send = () =>
    webRequestObject.postAWSRequestCustomData<Answer<Data>>('POST', url, document, { signal })
  const token = keys.get('idToken_aws')
  const mayRenew = !!APP_CONFIG.awsLogonURL
  if (token || !mayRenew) {
    try {
      return dataOf(await send())
    } catch (failure) {
      if (!mayRenew || !(failure instanceof FailedRequest)) throw failure
    }
  }
  // Several questions may be refused together; one new token does for them all.
  if (keys.get('idToken_aws') === token) {
    renewal ??= renewCredentials().finally(() => (renewal = undefined))
    await renewal
  }
  return dataOf(await send())
}

/** The service answers mistakes like everything else, with the reason beside the data. */
function dataOf<Data>({ data, errors }: Answer<Data>): Data {
  if (!data || errors?.length) {
    throw new Error(errors?.[0]?.message ?? 'The server did not answer the question.')
  }
  return data
}
