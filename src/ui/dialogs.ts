import { shallowReactive } from 'vue'

export interface Question {
  title?: string
  text: string
  /** The answer that goes on; named after what it does, such as "Delete". */
  yes?: string
  /** Without it there is only one way out. */
  no?: string
  /** An answer that goes on and loses nothing. */
  keep?: string
  /** Going on destroys something. */
  danger?: boolean
}

export type Answer = boolean | 'keep'

export interface OpenQuestion extends Question {
  id: symbol
  answer: (answer: Answer) => void
}

/** Questions that wait for the person, the newest last. A test answers them in the person's place. */
export const questions = shallowReactive<OpenQuestion[]>([])

/** Asks before going on: `if (await confirm({ text: 'Delete this draft?', yes: 'Delete', danger: true })) …` */
export async function confirm(question: Omit<Question, 'keep'>): Promise<boolean> {
  return (await ask({ yes: 'Yes', no: 'No', ...question })) === true
}

/** Asks what becomes of something unfinished whose writer leaves it; false where they stay. */
export async function confirmLeaving(question: Question): Promise<'keep' | 'discard' | false> {
  const answer = await ask({ yes: 'Discard', no: 'Stay here', danger: true, ...question })
  return answer === true ? 'discard' : answer
}

/** For what is there again when its form opens the next time. */
export const forLater = (text: string) => ({ text: `${text} You can keep this for later.`, keep: 'Keep' })

/** What is lost when a form closes. */
export const unsavedText = ({ mayHaveArrived }: { mayHaveArrived?: boolean } = {}) =>
  mayHaveArrived
    ? 'No answer came when you saved this: it may have arrived or not.'
    : 'What you entered has not been saved.'

/** Asks before what somebody entered gets lost. */
export function confirmDiscard(no = 'Stay here', form?: { mayHaveArrived?: boolean }): Promise<boolean> {
  return confirm({ text: unsavedText(form), yes: 'Discard', no, danger: true })
}

/** Tells something that has to be read before going on. */
export async function inform(notice: Omit<Question, 'no' | 'keep' | 'danger'>): Promise<void> {
  await ask({ yes: 'OK', ...notice })
}

function ask(question: Question): Promise<Answer> {
  return new Promise((resolve) => {
    const id = Symbol()
    const answer = (given: Answer) => {
      const place = questions.findIndex((open) => open.id === id)
      if (place >= 0) questions.splice(place, 1)
      resolve(given)
    }
    questions.push({ ...question, id, answer })
  })
}
