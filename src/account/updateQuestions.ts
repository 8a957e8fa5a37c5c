import { constanObject } from '@/core/addresses'
import { same } from '@/core/compare'
import type { Code } from '@/core/configuration'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { Form } from '@/shared/forms/form'
import {
  questionLists,
  questionPair,
  questionTitles,
  type QuestionPair,
} from '@/shared/application/security/questions'

interface CurrentQuestions {
  data: { question1: Id; question2: Id }
  /** Whether they must be answered before others take their place. */
  showsecurity_question: Code
}

async function currentQuestions() {
  const { data, showsecurity_question } = await webRequestObject.postRequest<CurrentQuestions>(
    'GET',
    constanObject.getSecurityQuestionId,
    null,
    WebRequestType.GET_SECURITY_QUESTION_ID,
    { progress: true },
  )
  const lists = await questionLists()
  return {
    ...data,
    lists,
    titles: questionTitles(lists, data.question1, data.question2),
    protected: same(showsecurity_question, 1),
  }
}

/** Replaces the signed-in user's security questions, after the current ones have been answered. */
export class UpdateQuestions extends Form {
  readonly current = new Loaded(currentQuestions)
  pair = questionPair()
  /** The server's word that the new questions are in force. */
  success = ''
  private verified = false
  /** What was chosen before the current questions had to be answered again. */
  private chosen = questionPair()

  /** Whether the current questions are still to be answered. */
  get verifying(): boolean {
    return !!this.current.value?.protected && !this.verified
  }

  async submit(): Promise<void> {
    const { verifying } = this
    const refused = await this.send(() => (verifying ? this.verify() : this.update()))
    if (refused?.status !== 403) return
    // The answers count for some minutes only, and others may be asked for since another device set them.
    await this.current.renew()
    this.verified = false
    if (verifying || !this.verifying) return
    this.chosen = this.pair
    this.pair = questionPair()
  }

  private async verify(): Promise<void> {
    const { question1: question_1, question2: question_2 } = this.current.value!
    const pair = { ...this.pair, question_1, question_2 }
    await post(constanObject.verifySecurityQuestion, pair, WebRequestType.VERIFY_SECURITY_QUESTION)
    this.verified = true
    this.pair = this.chosen
  }

  private async update(): Promise<void> {
    const url = constanObject.updateSecurityQuestion
    this.success = (await post(url, this.pair, WebRequestType.UPDATE_SECURITY_QUESTIONS)).data
  }
}

function post(url: string, pair: QuestionPair, requestType: number): Promise<{ data: string }> {
  return webRequestObject.postRequest('POST', url, pair, requestType, { progress: true })
}
