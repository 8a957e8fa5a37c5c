import { address } from '@/core/addresses'
import { listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import type { RowPage } from '@/core/loaded'
import { network } from '@/core/network'
import { FailedRequest, webRequestObject, type RequestOptions } from '@/core/requests'
import type { RequestType } from '@/core/requestTypes'
import { hvlParameter, type HVLConditionList } from '@/shared/search/conditions/conditions'
import { fitting } from '@/shared/search/conditions/fitting'

export interface ListRequest extends Pick<RequestOptions, 'progress' | 'signal'> {
  start?: number
  limit?: number
  conditions?: HVLConditionList
  /** The fields that the service sorts by, in place of its own order. */
  orderby?: string[]
  requestType?: RequestType
}

interface Answer<Row> {
  data?: Row[]
  totalRowCount?: number
}

interface Directory<Row> {
  url: string
  /** What the device has of the list, in the service's form. */
  stored: () => Promise<Row[]>
}

/** A page of a directory: from the service, or without a network from what the device has. */
export async function listed<Row extends object>(
  { url, stored }: Directory<Row>,
  { start = 0, limit = 50, conditions = [], orderby, requestType = 111, ...options }: ListRequest,
): Promise<RowPage<Row>> {
  let known = network.online ? [] : await stored()
  if (!known.length) {
    const order = orderby && JSON.stringify({ orderby })
    const query = address(url, { start, limit, hvl: hvlParameter(conditions), orderby: order })
    try {
      const answer = await webRequestObject.postRequest<Answer<Row>>('GET', query, {}, requestType, options)
      return { rows: listOf(answer.data), total: answer.totalRowCount }
    } catch (failure) {
      if (!(failure instanceof FailedRequest) || failure.status !== 0) throw failure
      known = await stored()
      if (!known.length) throw failure
    }
  }
  const found = known.filter(fitting(conditions))
  return { rows: found.slice(start, start + limit), total: found.length }
}

/** Servers take addresses of a certain length only. */
const AT_ONCE = 500

/** The records with these ids, however many they are. */
export async function listedById<Row>(ids: Id[], load: (portion: Id[]) => Promise<Row[]>): Promise<Row[]> {
  const portions = Array.from({ length: Math.ceil(ids.length / AT_ONCE) }, (_, index) =>
    ids.slice(index * AT_ONCE, (index + 1) * AT_ONCE),
  )
  return (await Promise.all(portions.map(load))).flat()
}
