/*
 * Gets the questions from the sample or the server, and hands them over as a list only if the
 * answer can be one.
 */
import { constanObject } from '@/core/addresses'
import { listOf } from '@/core/compare'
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
  // The sample returns here, so it doesn't pass the check below.
  if (checkFeature('getMock')) return mockgenerateDynamicQuestion.getData()
  const url = constanObject.dynamicQuestionUrl
  const answer = await webRequestObject.postRequest<QuestionRecord[] | string | null>(
    'GET',
    url,
    null,
    requestType,
    options,
  )
  // An empty answer such as null becomes [] and passes. A list with entries needs just one that
  // has a question_id, so others without it would pass along with it.
  const questions = listOf(answer)
  // Without its questions a form would look complete.
  if ((answer && typeof answer === 'string') || (questions.length && !questions.some(isQuestion)))
    throw new Error('The server sent no questions.')
  return questions
}

/**
 * An entry that is a plain text has no question_id either, so it counts as no question.
 */
const isQuestion = (record: QuestionRecord | undefined) => record?.question_id !== undefined
