/*
 * Checks how writing gets onto paper: runsOf splits a text into runs of one font each, Paper lays
 * out paragraphs, tables and pictures, and text turns markup into plain lines. The tests of
 * letters mostly call runsOf alone; those with a Paper fill it, look at what it could not print or
 * take, and finish it.
 */
import { expect, test } from 'vitest'
import { text } from '../routes/documents/words'
import { runsOf } from './fonts'
import { Paper } from './paper'

// Each row joins its runs with "|" in the order in which they stand from left to right. So the
// last Hebrew word comes first, while 12 keeps its digits in order.
test.each([
  ['Zoë Müller, £5', 'latin: Zoë Müller, £5'],
  ['Łukasz', 'latin-ext: Ł|latin: ukasz'],
  ['Жанна und Ωμέγα', 'cyrillic: Жанна|latin:  und |greek: Ωμέγα'],
  // From right to left, but for numbers and what stands beside a name.
  ['שלום (12) עולם', 'hebrew: עולם|latin:  (|latin: 12|latin: ) |hebrew: שלום'],
  ['Seen by محمد · 16:30', 'latin: Seen by |arabic: محمد|latin:  · 16:30'],
  // Their font turns digits once more.
  ['Paid ١٥٠', 'latin: Paid |arabic: ٠٥١'],
  ['تلفن ۰۲۰-۷۹', 'arabic: ۹۷|latin: -|arabic: ۰۲۰|latin:  |arabic: تلفن'],
])('the letters of %j come from the fonts that have them', (text, told) => {
  const runs = runsOf(text, false)
  expect(runs.map((run) => `${run.font.replace(/^(inter|noto-sans-\w+)-/, '')}: ${run.text}`).join('|')).toBe(
    told,
  )
})

test.each([
  ['서', 'kr'],
  ['王', 'sc'],
  ['ไ', 'thai'],
  ['ह', 'devanagari'],
  ['ਪੰ', 'gurmukhi'],
])('%s comes from the typeface of its language', (letter, name) => {
  expect(runsOf(letter, false)).toEqual([
    { text: letter, font: expect.stringMatching(`^noto-sans-${name}-`) },
  ])
})

test('an emoji is one sign, and a letter that no font has leaves a gap that is told', async () => {
  for (const sign of ['👍🏽', '👨‍👩‍👧', '🇬🇧', '1️⃣']) {
    // Each sign is several code points but must stay one run: the 1 of the last may not go to a
    // Latin font on its own.
    expect(runsOf(sign, false)).toEqual([{ text: sign, font: expect.stringMatching('^noto-emoji') }])
  }
  const paper = new Paper('Letters', 'Pellmoor Group', 'Foot')
  paper.paragraph('ਸਤਿ ខ្ញុំ സുഖം ආයුබෝවන් ቦርሳ 😀 ẹ́ Ꭳ!')
  expect([...paper.unprinted]).toEqual(['Ꭳ'])
  expect(runsOf('Ꭳ!', false).map(({ text }) => text)).toEqual(['□', '!'])
  await paper.finish()
})

test('Chinese letters are printed, in bold type too', () => {
  expect(runsOf('王', true)).toEqual([
    { text: '王', font: expect.stringMatching('noto-sans-sc'), isOutlined: true },
  ])
})

test('whatever is written down fits onto pages', async () => {
  const paper = new Paper('Long', 'Pellmoor Group', 'Foot')
  // The 3000 letters have no blank among them, so the line has to break within the word.
  paper.paragraph(`${'W'.repeat(3000)}\n\n${'word '.repeat(3000)}`)
  paper.table([{ label: 'Name', share: 1, value: (name) => name }], Array<string>(90).fill('Ångström'))
  const broken = 'iVBORw0KGgoAAAANSUhEUgAAAAkAAAAJCAYAAADgkQYQAAAAA0lEQVRjdXS2ewNNAAAAAElFTkSuQmCC'
  const pictures = [
    { source: Buffer.from('GIF89a'), caption: 'old.gif' },
    { source: Buffer.from(broken, 'base64'), caption: 'broken.png' },
  ]
  expect(paper.pictures(pictures)).toEqual(['old.gif', 'broken.png'])
  // Latin-1 makes one character of each byte, so the binary parts do no harm to the search. The \b
  // keeps "/Type /Pages" from being counted.
  const pages = (await paper.finish()).toString('latin1').match(/\/Type \/Page\b/g)
  expect(pages!.length).toBeGreaterThan(5)
})

test.each([
  ['if x < 5 > y', 'if x < 5 > y'],
  ['Seen by <b>Jo</b>\nat the door', 'Seen by Jo\nat the door'],
  ['Seen by <b>Jo</b>\r\nat the door', 'Seen by Jo\nat the door'],
  [
    '<p>Left &amp; ran.</p>\n<ul><li>One bag</li><li>Two coats</li></ul>',
    'Left & ran.\n\n• One bag\n• Two coats',
  ],
  ['One<br />two', 'One\ntwo'],
  ['One<div>two</div><div><br></div><div><b>three</b></div>', 'One\ntwo\n\nthree'],
  ['<ul><li><p>One</p></li></ul>', '• One'],
])('%j is printed as %j', (written, printed) => expect(text(written)).toBe(printed))

test('a text of many blanks holds nobody up', () => {
  // The tags go and the blanks stay: 3 + 300,000 + 3 characters. A pattern that tries anew from
  // each blank would run into the time limit.
  expect(text(`<b>One</b>${' '.repeat(300_000)}two`)).toHaveLength(300_006)
})
