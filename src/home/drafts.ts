import { address, constanObject } from '@/core/addresses'
import { listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { webRequestObject } from '@/core/requests'

interface Draft {
  inc_id: Id
  reference: string
  date: string
  category?: string | null
  type?: string | null
  venue?: string | null
}

/** The reports that somebody saved and has yet to submit. */
export const drafts = new Loaded<Draft[]>(async (signal) => {
  const url = address(constanObject.INCIDENT_REPORT_LIST_BY_CATEGORY, 0, { mydraft: 1, page: 1 })
  const answer = await webRequestObject.postRequestJSON<{ data: Draft[] }>(
    'POST',
    url,
    { mydraft: 1 },
    undefined,
    { signal },
  )
  return listOf(answer.data)
})
