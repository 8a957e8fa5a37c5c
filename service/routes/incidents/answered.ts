import { comparison, operands, type HVLCondition } from '../../../src/shared/search/conditions/conditions'
import { barePlate, samePlate, typedPlate, type Clause } from '../../clauses'
import { where, type ListFields } from '../../conditions'
import { REGISTRATION } from '../../data/questions/parking'
import { Refusal } from '../../refusal'

/** Reports whose answers pass a condition list of its own, with the questions' ids as keys. */
export function answered({ value }: HVLCondition): Clause {
  const conditions = [value].flat().filter((one): one is HVLCondition => !!one && typeof one === 'object')
  const questions = conditions.map(({ key }): [string, ListFields[string]] => {
    const id = Number(key)
    if (!Number.isInteger(id)) throw new Refusal(422, `There is no question "${key}".`)
    const within = (test: string) =>
      `incidents.id IN (SELECT incident_id FROM incident_answers WHERE question_id = ${id} AND ${test})`
    return [key, id === REGISTRATION ? withPlate(within) : { column: 'answer', within }]
  })
  return where(conditions, Object.fromEntries(questions))
}

/** Where a whole number plate is named, all of its spellings fit; what somebody typed of one fits as in registers. */
const withPlate =
  (within: (test: string) => string) =>
  (condition: HVLCondition): Clause => {
    const { key, value } = condition
    const asked = comparison(condition)
    if (asked === 'in' || asked === 'equals' || asked === 'notEquals') {
      const plates = asked === 'in' ? operands(value) : [value]
      const named = `${samePlate('answer')} IN (SELECT ${samePlate('value')} FROM json_each(?))`
      return { sql: within(asked === 'notEquals' ? `NOT ${named}` : named), values: [JSON.stringify(plates)] }
    }
    const column = barePlate('answer')
    return where([{ ...condition, value: typedPlate(String(value)) }], { [key]: { column, within } })
  }
