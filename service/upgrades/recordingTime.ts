import { questionTypes } from '../../src/shared/questions/questionTypes'
import type { Store } from '../store'

export const after = ['questions']
export const always = true

/** Until 2.0 this was a question for a time, which answers itself with the present one: no recording shows that. */
export function upgrade(store: Store): void {
  store.run(
    `UPDATE questions SET record = json_set(record, '$.question_type', ${questionTypes.line})
     WHERE id = 5303 AND record ->> 'question_type' = ${questionTypes.time}`,
  )
}
