import { expect, test } from 'vitest'
import { runsOf } from './fonts'
import { Paper } from './paper'

test.each([
  ['Zoë Müller, £5', ['latin']],
  ['Łukasz', ['latin-ext', 'latin']],
  ['Жанна und Ωμέγα', ['cyrillic', 'latin', 'greek']],
])('the letters of %j come from the fonts that have them', (text, fonts) => {
  const runs = runsOf(text, false)
  expect(runs.map(({ font }) => font)).toEqual(fonts)
  expect(runs.map((run) => run.text).join('')).toBe(text)
})

test('whatever is written down fits onto pages', async () => {
  const paper = new Paper('Long', 'Pellmoor Group', 'Foot')
  paper.paragraph(`${'W'.repeat(3000)}\n\n${'word '.repeat(3000)}`)
  paper.table([{ label: 'Name', share: 1, value: (name) => name }], Array<string>(90).fill('Ångström'))
  expect(paper.pictures([{ source: Buffer.from('GIF89a'), caption: 'old.gif' }])).toEqual(['old.gif'])
  const pages = (await paper.finish()).toString('latin1').match(/\/Type \/Page\b/g)
  expect(pages!.length).toBeGreaterThan(5)
})
