/*
 * Fetches the questions with a GET under the caller's request type and options, or gives the
 * sample's data where `getMock` is on.
 */
import { constanObject } from '@/core/addresses'
import { checkFeature } from '@/core/config'
import { webRequestObject, type RequestOptions } from '@/core/requests'
import type { RequestType } from '@/core/requestTypes'
import type { QuestionRecord } from '@/shared/questions/question'
import { mockgenerateDynamicQuestion } from './sample'

/** The questions that the organisation's reports ask. */
export async function downloadDynamicQuestions(
  requestType: RequestType,
  options?: RequestOptions,
): Promise<QuestionRecord[]> {
  // Comes first, so that no request goes out then. Otherwise a null answer becomes an empty list.
  if (checkFeature('getMock')) return mockgenerateDynamicQuestion.getData()
  const url = constanObject.dynamicQuestionUrl
  return (
    (await webRequestObject.postRequest<QuestionRecord[] | null>('GET', url, null, requestType, options)) ??
    []
  )
}
