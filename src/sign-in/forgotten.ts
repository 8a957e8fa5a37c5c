/*
 * Replaces a forgotten password in up to two steps that pass their state through the sign-in flow.
 * `Forgotten` sends the address and stores it in the flow, together with the questions if the
 * server offers them. `ForgottenAnswers` reads both, so it can only follow that step, and its
 * lists must have loaded before its questions or checks are used.
 */
import { constanObject } from '@/core/addresses'
import { isOn } from '@/core/compare'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { Form } from '@/shared/forms/form'
import { questionLists, questionPair, questionTitles } from '@/shared/application/security/questions'
import type { SignInFlow } from './flow'
import { chosenLanguage } from '@/shared/application/translation/language'

/** The server's ids of the two questions that somebody may answer instead of waiting for a mail. */
export interface AskedQuestions {
  question1: Id
  question2: Id
}

/** Says whose password is forgotten; the server decides how it may be replaced. */
export class Forgotten extends Form {
  email: string

  constructor(private readonly flow: SignInFlow) {
    super()
    // Copied once, so what is typed here reaches the flow only after the server has answered.
    this.email = flow.forgottenAddress
  }

  async submit(): Promise<void> {
    await this.send(async () => {
      const email = this.email.trim()
      const answer = await webRequestObject.postRequestJSON<{ data?: AskedQuestions; email_sent?: unknown }>(
        'POST',
        constanObject.forgotPassword,
        { email, language_selected: chosenLanguage.value },
        WebRequestType.FORGOT_PASSWORD,
        { progress: true },
      )
      this.flow.forgottenAddress = email
      // A mail goes before questions. If the answer has neither, the pane stays as it is.
      if (isOn(answer.email_sent)) {
        this.flow.show('reset-sent')
      } else if (answer.data?.question1) {
        // Stored before the pane changes, because the next form reads the questions from the flow.
        this.flow.askedQuestions = answer.data
        this.flow.show('forgotten-answers')
      }
    })
  }
}

/** Replaces a forgotten password for whoever answers their two security questions. */
export class ForgottenAnswers extends Form {
  readonly lists = new Loaded(questionLists)
  answers = questionPair()
  password = ''
  repeated = ''

  constructor(private readonly flow: SignInFlow) {
    super()
  }

  get questions(): string[] {
    const { question1, question2 } = this.flow.askedQuestions!
    return questionTitles(this.lists.value!, question1, question2)
  }

  get ready(): boolean {
    // This only asks whether everything is filled in; whether the passwords match is checked on
    // submit.
    return Object.values(this.entries()).every(Boolean)
  }

  async submit(): Promise<void> {
    this.forgive()
    // An empty text means that nothing is wrong; any other is shown and keeps the request from
    // going out.
    this.failure = this.mistake()
    if (this.failure) return
    await this.send(async () => {
      const { answer_1, answer_2 } = this.answers
      const answer = await webRequestObject.postRequest<{ data: string }>(
        'POST',
        constanObject.forgotPasswordWithSecurityQuestion,
        { answer_1, answer_2, password: this.password.trim(), value: this.flow.forgottenAddress },
        WebRequestType.FORGOT_PASSWORD_SECURITY_QUESTION,
        { progress: true },
      )
      // The server's own sentence is what the sign-in pane shows as good news.
      this.flow.success = answer.data
      this.flow.show('sign-in')
    })
  }

  /** What has to be filled in, under the names of the server's texts for what is missing. */
  private entries() {
    // The answers are renamed because `mistake` uses these names to look up the texts.
    const { answer_1: answer1, answer_2: answer2 } = this.answers
    return { answer1, answer2, password: this.password, repeatPassword: this.repeated }
  }

  private mistake(): string {
    const texts = this.lists.value!.security_questions_error_messages
    // The order of the entries decides: with the first answer given and both the second answer and
    // the password empty, the text for `answer2` is shown.
    const missing = Object.entries(this.entries()).find(([, text]) => !text)
    if (missing) return texts[missing[0] as keyof typeof texts]
    // Both are trimmed, as the password is when sent, so "abc " and "abc" match.
    return this.repeated.trim() === this.password.trim() ? '' : texts.confirmPassword
  }
}
