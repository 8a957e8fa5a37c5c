import { FailedRequest } from './requests'

/** What a service answers to a query in GraphQL. */
export interface QueryAnswer<Data> {
  data?: Data | null
  errors?: { message: string }[]
}

/** Mistakes are answered like everything else, with the reason beside the data. */
export function dataOf<Data>({ data, errors }: QueryAnswer<Data>): Data {
  if (data && !errors?.length) return data
  const error = errors?.[0]?.message ?? 'The server did not answer the question.'
  throw new FailedRequest(undefined, 200, 'error', error, { error })
}
