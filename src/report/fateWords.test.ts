/*
 * Checks the texts and choices that fateWords gives for a report or changes that have not gone
 * out. Each row builds a Standing by hand from a waiting row, from what has arrived, or from both,
 * and compares the words with literal sentences. No page, device store or server takes part.
 */
import { expect, it } from 'vitest'
import { Standing } from '@/shared/device/outbox/standing'
import type { InsertType, ReportRow } from '@/shared/device/outbox/types'
import { changesWords, foundWords, leavingWords } from './fateWords'

/**
 * Only the insert type and the refusal are filled in, and the cast hides that the rest of the row
 * is absent. Without a second argument the refusal is undefined, which stands for a row that was
 * not refused.
 */
const waiting = (insertType: InsertType, refusal?: string) =>
  ({ json_data: { insertType }, refusal }) as ReportRow

const laterThan = (done: string, stays: string) =>
  `The last changes have not been ${done} yet. If you discard them, the ${stays} before.`

// The last column may be left out, and then the found text has to equal the leaving text. The
// refused rows fill it in, because foundWords shows the refusal itself where leavingWords speaks
// of the last changes. In the row that goes out again 'No.' is no longer shown, so the column is
// left out there too.
it.each<[what: string, standing: Standing, left: string, isDraft: boolean, found?: string]>([
  ['never saved', new Standing(), 'It has not been sent yet.', true],
  ['a draft', new Standing(undefined, 'save'), laterThan('saved', 'draft stays as you saved it'), true],
  ['a waiting draft', new Standing(waiting('save')), laterThan('saved', 'draft stays as you saved it'), true],
  [
    'a waiting submission',
    new Standing(waiting('submit'), 'save'),
    laterThan('submitted', 'report stays as you submitted it'),
    false,
  ],
  [
    'refused',
    new Standing(waiting('submit', 'No.')),
    laterThan('saved', 'report stays on this device as you submitted it'),
    true,
    'No.',
  ],
  [
    'a refused submission of a draft',
    new Standing(waiting('submit', 'No.'), 'save'),
    laterThan('saved', 'report stays on this device as you submitted it'),
    true,
    'No.\nIf you discard it, the draft stays as the server has it.',
  ],
  [
    'refused and going out again',
    new Standing(waiting('submit', 'No.'), 'save', true),
    laterThan('submitted', 'report stays as you submitted it'),
    false,
  ],
  [
    'submitted',
    new Standing(undefined, 'submit'),
    laterThan('submitted', 'report stays as you submitted it'),
    false,
  ],
])('says what becomes of a report that is %s', (_what, standing, left, isDraft, found = left) => {
  // Comparing both texts in one array shows both in a failure, not just the first that differs.
  expect([leavingWords(standing).text, foundWords(standing).text]).toEqual([left, found])
  // The two save labels are worded differently, so only their presence is compared.
  expect([leavingWords(standing).save, foundWords(standing).save].map(Boolean)).toEqual([isDraft, isDraft])
})

// Each row passes true for wasSubmitted, so the refused text speaks of the incident, not of the
// draft. In the second row the waiting save counts as the last step, although a submission has
// arrived, hence "what you saved before".
it.each<[what: string, standing: Standing, text: string]>([
  ['not saved', new Standing(undefined, 'submit'), 'They have not been saved yet.'],
  [
    'written after others that wait',
    new Standing(waiting('save'), 'submit'),
    'The last ones have not been saved yet. If you discard them, what you saved before is still sent.',
  ],
  [
    'refused',
    new Standing(waiting('save', 'No.'), 'submit'),
    'No.\nIf you discard them, the incident stays as it is.',
  ],
])('says what becomes of changes that were %s', (_what, standing, text) => {
  expect(changesWords(standing, true).text).toBe(text)
})
