/*
 * Turns a condition list into one function that tests records in memory. The list is grouped first
 * and each condition becomes a test of its own, so operands are prepared once and not again for
 * each record. A record passes when every group has a passing test, so an empty list lets
 * everything through.
 */
import { plainName } from '@/core/plainText'
import {
  comparison,
  conditionGroups,
  operands,
  range,
  type HVLCondition,
  type HVLConditionList,
} from './conditions'

type Test = (record: Record<string, unknown>) => boolean

/** Tells of records in memory whether they pass a condition list; made once for a whole list of records. */
export function fitting(conditions: HVLConditionList): (record: object) => boolean {
  const groups = conditionGroups(conditions).map((group) => group.map(testOf))
  return (record) => groups.every((group) => group.some((test) => test(record as Record<string, unknown>)))
}

function testOf(condition: HVLCondition): Test {
  const { key, value } = condition
  const wanted = String(value).toLowerCase()
  const plain = plainName(value)
  const seen =
    (test: (own: string) => boolean): Test =>
    (record) =>
      test(plainName(record[key]))
  const text =
    (test: (own: string) => boolean): Test =>
    (record) =>
      test(textOf(record[key]))
  // An empty field passes no comparison of size or range; as text it would sort before everything
  // and count as less. For notEquals it does pass, unless the operand is empty too.
  const known = (test: (own: string) => boolean) => text((own) => own !== '' && test(own))
  switch (comparison(condition)) {
    case 'contains':
      return seen((own) => own.includes(plain))
    case 'startsWith':
      return seen((own) => own.startsWith(plain))
    case 'endsWith':
      return seen((own) => own.endsWith(plain))
    case 'equals':
      return text((own) => order(own, wanted) === 0)
    case 'notEquals':
      return text((own) => order(own, wanted) !== 0)
    case 'lessThan':
      return known((own) => order(own, wanted) < 0)
    case 'lessThanOrEquals':
      return known((own) => order(own, wanted) <= 0)
    case 'greaterThan':
      return known((own) => order(own, wanted) > 0)
    case 'greaterThanOrEquals':
      return known((own) => order(own, wanted) >= 0)
    case 'between': {
      const [from, to] = range(value)
      return known((own) => order(own, from) >= 0 && order(own, to) <= 0)
    }
    case 'in': {
      const values = new Set(operands(value).map(textOf))
      // The field may itself hold a list, of which one matching entry is enough.
      return (record) => [record[key]].flat().some((own) => values.has(textOf(own)))
    }
    default:
      return () => false
  }
}

function textOf(value: unknown): string {
  return String(value ?? '').toLowerCase()
}

/** Numbers compare as numbers, dates by their day, everything else as text. */
function order(a: string, b: string): number {
  // Number('') is 0, so without this check an empty text would equal 0.
  const difference = a === '' || b === '' ? NaN : Number(a) - Number(b)
  if (!Number.isNaN(difference)) return difference
  // The operand b decides whether days are compared: "2026-03-31 18:00" is cut to "2026-03-31" and
  // so still lies within a range ending that day.
  const [left, right] = /^\d{4}-\d\d-\d\d/.test(b) ? [a.slice(0, 10), b.slice(0, 10)] : [a, b]
  return left < right ? -1 : Number(left > right)
}
