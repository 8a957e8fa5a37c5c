import { expect, test } from 'vitest'
import { offenderSections } from '@/shared/registers/offenders/sections'
import { changedRow, columnsOf, problemsOf, type Field } from './fields'
import { spoken } from './measures'
import { editedText } from './texts'

test.each<[as: Field['as'], value: unknown, isRight: boolean]>([
  ['text', ' ', false],
  ['venue', [], false],
  ['height', 0, true],
  ['email', 'dana.whitlow@example.org', true],
  ['email', 'dana@[10.0.0.1]', true],
  ['email', 'ana+work@example.org', true],
  ['email', "o'brien@example.photography", true],
  ['email', 'dana@example', false],
  ['phone', '0123456 in the evening', true],
])('a required field of the kind "%s" takes %j: %s', (as, value, isRight) => {
  const sections = [
    'pictures' as const,
    { fields: [{ name: 'it' as const, label: 'It', as, required: true }] },
  ]
  expect(!problemsOf(sections, { it: value }).it).toBe(isRight)
})

test('heights and weights are said as people know them', () => {
  expect([175, 170, 0].map(spoken.height)).toEqual(['5 ft  9 in', '5 ft  7 in', '0 ft 0 in'])
  expect([80, 0].map(spoken.weight)).toEqual(['12 st 8 lbs', '0 st 0 lb'])
})

test.each([
  ['<b>Not Entered</b>', ''],
  [null, ''],
  ['Marks &amp; Sons &lt;Ltd&gt;', 'Marks & Sons <Ltd>'],
])('%j is edited as %j', (stored, edited) => expect(editedText(stored)).toBe(edited))

test('an offender is asked for tattoos only who has some, and for the name of an unusual document', () => {
  const fields = (entered: object) => offenderSections(entered).flatMap((section) => section.fields)
  const names = (entered: object) => fields(entered).map(({ name }) => name)
  expect(names({ tattoo_usr: '1' })).toContain('tattoo')
  expect(names({ tattoo_usr: 0 })).not.toContain('tattoo')
  const documents = fields({}).find(({ name }) => name === 'form_identity')!
  const other = { form_identity_usr: 5, form_identity_refernce: '77', form_identity_other: 'Library card' }
  expect(columnsOf(documents, other)).toHaveLength(3)
  const passport = changedRow(documents, other, 'form_identity_usr', 1)
  expect(columnsOf(documents, passport)).toHaveLength(2)
  expect(passport).toEqual({ form_identity_usr: 1, form_identity_refernce: '77', form_identity_other: '' })
})
