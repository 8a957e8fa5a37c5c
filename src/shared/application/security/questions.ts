import { constanObject } from '@/core/addresses'
import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'

export interface SecurityQuestion {
  id_question: Id
  question_title: string
}

/** The questions that a person may choose from, one list for each of the two, and the texts that go with them. */
export interface QuestionLists {
  security_questions_1: SecurityQuestion[]
  security_questions_2: SecurityQuestion[]
  security_questions_title: { title_question_1: string; title_question_2: string }
  security_questions_error_messages: Record<
    'answer1' | 'answer2' | 'password' | 'repeatPassword' | 'confirmPassword',
    string
  >
}

export async function questionLists(): Promise<QuestionLists> {
  const answer = await webRequestObject.postRequest<{ data: QuestionLists }>(
    'GET',
    constanObject.GETSECURITYQUESTION,
    null,
    WebRequestType.GET_SECURITY_QUESTION,
    { progress: true },
  )
  return answer.data
}

/** The wording of a person's first and second question; empty where a list no longer has it. */
export function questionTitles(lists: QuestionLists, ...ids: unknown[]): string[] {
  return [lists.security_questions_1, lists.security_questions_2].map(
    (list, index) => list.find((question) => same(question.id_question, ids[index]))?.question_title ?? '',
  )
}

/** A person's two questions with the answers, as the server takes them. */
export interface QuestionPair {
  question_1: Id
  answer_1: string
  question_2: Id
  answer_2: string
}

export const questionPair = (question_1: Id = '', question_2: Id = ''): QuestionPair => ({
  question_1,
  answer_1: '',
  question_2,
  answer_2: '',
})

export const isComplete = (pair: QuestionPair) => Object.values(pair).every((value) => value !== '')
