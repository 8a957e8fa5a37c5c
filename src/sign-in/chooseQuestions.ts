/*
 * Collects the two questions with their answers, posts them, and lets the sign-in flow decide what
 * follows. The pair stays in the form when sending fails, so it can be submitted again.
 */
import { constanObject } from '@/core/addresses'
import { Loaded } from '@/core/loaded'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { Form } from '@/shared/forms/form'
import { isComplete, questionLists, questionPair } from '@/shared/application/security/questions'
import type { SignInFlow } from './flow'

/** A person's first choice of security questions, which the server wants before it lets them go on. */
export class ChooseQuestions extends Form {
  readonly lists = new Loaded(questionLists)
  pair = questionPair()

  constructor(private readonly flow: SignInFlow) {
    super()
  }

  get ready(): boolean {
    return isComplete(this.pair)
  }

  async submit(): Promise<void> {
    // An incomplete pair ends here without a request or a message.
    if (!this.ready) return
    await this.send(async () => {
      await webRequestObject.postRequest(
        'POST',
        constanObject.SAVESECURITYQUESTION,
        this.pair,
        WebRequestType.POST_SECURITY_QUESTION,
        { progress: true },
      )
      // Reached only once the request has succeeded.
      this.flow.questionsChosen()
    })
  }
}
