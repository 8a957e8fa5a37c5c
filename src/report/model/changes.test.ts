/*
 * Puts a marked entry into each list of the service and of the form, and looks up the name under
 * which it lands. The two sets of names are then compared both ways, so a list known to one side
 * alone fails unless `otherwise` excuses it.
 */
import { expect, test } from 'vitest'
import { readQuestions } from '@/shared/questions/question'
import { lists } from '../../../service/routes/reports/changes'
import { parts } from './allParts'
import { Report } from './report'

const MARK = 'marked'
/** An entry that every list takes. */
const entry = [MARK, MARK]

/** The list that has the entry, such as "offender.offenderDetails". */
function listIn(record: object): string {
  const members = Object.entries(record)
  const [name, value] = members.find(([, value]) => JSON.stringify(value)?.includes(MARK)) ?? ['', []]
  // A pair may also become a key with its value, so an object with the mark as key counts as the
  // list itself. Otherwise the path grows: `offender`, then `offender.offenderDetails`.
  return Array.isArray(value) || MARK in value ? name : `${name}.${listIn(value)}`
}

const inService = lists.map((list) => listIn(list.put({}, [entry])))

const inForm = parts.flatMap(({ lists = [], send }) =>
  lists.map((list) => {
    const offender = { isOffenderInvolved: 'yes' as const, offenderDetails: [] }
    const report = Object.assign(new Report(readQuestions([])), { locationType: 4, offender })
    list.put(report, [entry])
    // An empty name means that nothing sent has the mark; then the report's own member names the
    // list.
    return listIn(send(report, () => report)) || listIn(report)
  }),
)

/** What only one of them has as a list. */
const otherwise: Record<string, string> = {
  linkedEvents: 'each goes to the service as soon as it is linked',
  dynamicQues: 'the form lays over the answers themselves',
  fileid: 'the form lays over the files themselves',
  delete_images: 'the same list',
}

test.each([
  ['service', inService, inForm],
  ['form', inForm, inService],
])('what others added to a list stays: the %s knows each that the other knows', (who, own, others) => {
  const missing = others.filter((name) => !own.includes(name) && !otherwise[name])
  expect(missing, `the ${who} doesn't lay over: ${missing.join(', ')}`).toEqual([])
})
