/*
 * Checks how the question about colleagues is answered, what the report then holds, and when the
 * form goes on without an answer. The tests talk to the step as its page would and move the form
 * themselves.
 */
import { expect, it } from 'vitest'
import { fields } from '@/shared/questions/formFields'
import { openPages } from '../../../../tests/support/report/openPages'
import { signIn } from '../../../../tests/support/service'
import type { StaffStep } from './staff.step'

const jo = { caption: 'Jo Hale', value: 7 }
const theft = { categoryID: 1, outcomeID: 5, typeId: 10 }
/**
 * Saying nothing and saying no differ only in `isDenied`; both hold an empty object where chosen
 * colleagues would be a list.
 */
const unsaid = { isSet: false, linkedStaff: {} }
const nobody = { ...unsaid, isDenied: true }

it('who was involved is asked for until somebody says who, or that nobody was', async () => {
  const { form, report, step } = await openPages<StaffStep>([[fields.linkedStaff], [fields.title]])
  const next = async () => {
    await form.next()
    return [form.page?.fields[0], Object.keys(step.errors)]
  }
  expect(await next()).toEqual([fields.linkedStaff, ['answer']])
  step.say('yes')
  // A yes without a name isn't written to the report yet; only the step remembers it.
  expect([await next(), report.linkedStaff]).toEqual([[fields.linkedStaff, ['staff']], undefined])
  step.choose([jo])
  expect([await next(), report.linkedStaff]).toEqual([[fields.title, []], { isSet: true, linkedStaff: [jo] }])
  await form.back()
  step.say('no')
  expect([await next(), report.linkedStaff]).toEqual([[fields.title, []], nobody])
  step.say('yes')
  // The no emptied the report's list, so Jo comes back from what was put aside.
  expect(step.chosen).toEqual([jo])
})

it('colleagues of one name are told apart by what they do and where, which no report tells', async () => {
  await signIn()
  const { report, step } = await openPages<StaffStep>([[fields.linkedStaff], [fields.title]])
  const { rows } = await step.findStaff('Mara Osei', 0, 10)
  expect(rows[0].about).toMatch(/^Security officer · .*Harbour Gate Centre/)
  step.choose(rows)
  // The description that helped to choose is dropped again, leaving name and id.
  expect(report.linkedStaff?.linkedStaff).toEqual([{ caption: 'Mara Osei', value: 6 }])
})

it('a call for help goes on also while nobody said who was involved', async () => {
  const { form, report, step } = await openPages<StaffStep>([[fields.linkedStaff], [fields.title]], {
    start: { category: 1, outcome: 5, type: 10 },
  })
  step.say('yes')
  await form.next()
  expect([form.page?.fields, report.linkedStaff]).toEqual([[fields.title], undefined])
})

// Only the first two cases write an answer, and it is the unsaid one, without `isDenied`. The
// others must leave the field undefined.
it.each([
  ['a draft passes for a no while nobody answered', {}, 'save', unsaid],
  ['so does a call for help that goes on', { start: { category: 1, outcome: 5, type: 10 } }, 'next', unsaid],
  ['a stored report stays as it is', { start: { stored: { incidentId: 1, ...theft } } }, 'save', undefined],
  ['whoever may go on without an answer leaves it open', { skip_validation: 1 as const }, 'next', undefined],
] as const)('%s', async (_what, options, press, linkedStaff) => {
  const { form, report } = await openPages([[fields.linkedStaff], [fields.title]], options)
  await form[press]()
  expect(report.linkedStaff).toEqual(linkedStaff)
})
