import { dataOf, type QueryAnswer } from '@/core/queryAnswer'
import { webRequestObject } from '@/core/requests'
import { withCredentials } from '@/shared/application/session/storageLogon'

/** Asks the query service, which lets people in by a token of its own. */
export async function askQueryService<Data>(url: string, asked: object, signal?: AbortSignal): Promise<Data> {
  const document = JSON.stringify(asked)
  const answer = await withCredentials(() =>
    webRequestObject.postAWSRequestCustomData<QueryAnswer<Data>>('POST', url, document, { signal }),
  )
  return dataOf(answer)
}
