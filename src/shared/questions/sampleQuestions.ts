import { reactive } from 'vue'
import { AskedQuestion } from './asked'
import type { QuestionHost } from './host'
import { readQuestions, type QuestionRecord } from './question'

/** Questions for the catalogue of elements. */

type Sample = Partial<QuestionRecord> & {
  question_id: number
  question_type: number
  options?: string[]
  /** By option the questions that it brings. */
  brings?: Record<number, number[]>
}

/** These questions, ready to be answered; those that an answer or a copy brings are not among them. */
export function askAll(samples: Sample[]): AskedQuestion[] {
  const questions = readQuestions(
    samples.map(({ options = [], brings = {}, ...record }) => ({
      question_title: '',
      is_child: '0',
      questionoptions: JSON.stringify(options),
      childquestionsbyoption: JSON.stringify(brings),
      ...record,
    })),
  )
  return [...questions.values()]
    .filter((question) => !question.isChild)
    .map((question) => {
      const asked = reactive(new AskedQuestion(question, questions)) as AskedQuestion
      asked.show()
      return asked
    })
}

/** Shows what is wrong with an answer and sends nothing anywhere. */
export const sampleHost: QuestionHost = {
  answered: (asked) => (asked.checked = true),
  addFile: () => {},
  removeFile: () => {},
}
