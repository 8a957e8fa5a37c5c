import { webRequestObject } from '@/core/requests'
import { withCredentials } from '@/shared/application/session/storageLogon'

interface Answer<Data> {
  data?: Data | null
  errors?: { message: string }[]
}

/** Asks the query service, which lets people in by a token of its own. */
export async function askQueryService<Data>(url: string, asked: object, signal?: AbortSignal): Promise<Data> {
  const document = JSON.stringify(asked)
  return withCredentials(async () =>
    dataOf(await webRequestObject.postAWSRequestCustomData<Answer<Data>>('POST', url, document, { signal })),
  )
}

/** The service answers mistakes like everything else, with the reason beside the data. */
function dataOf<Data>({ data, errors }: Answer<Data>): Data {
  if (!data || errors?.length) {
    throw new Error(errors?.[0]?.message ?? 'The server did not answer the question.')
  }
  return data
}
