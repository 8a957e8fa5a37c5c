/*
 * Checks the import of CSV files in two groups. The first works on text alone: which template a
 * file fits, how cells are read and written, and how a label is filled. The second sends files
 * through CsvImport to the test service, answers its questions and looks for the records in the
 * store.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { csvRows } from '@/core/csv'
import { keys } from '@/core/keys'
import { logOnToStorage } from '@/shared/application/session/storageLogon'
import { questions } from '@/ui/dialogs'
import { cutOff, service, signIn } from '../../../../tests/support/service'
import { filled, templateOf, type KnownTemplate } from './check'
import { CsvImport } from './csvImport'
import { ImportCsvService } from './requests'
import { readSheet, textOf } from './sheet'
import type { TemplateName } from './templates'

/**
 * Victims and Witnesses have the same columns, so only the file's name can tell them apart.
 */
const templates: KnownTemplate[] = Object.entries({
  Incident: 'Date,Type,Venue',
  'Product Stock': 'Product,Quantity',
  Victims: 'First Name,Last Name',
  Witnesses: 'First Name,Last Name',
}).map(([label, columns]) => ({ name: label, label, url: label, header: columns.split(',') }))

/**
 * Gives the template's label or the message of the failure, so that one table covers both
 * outcomes.
 */
const fit = (name: string, text: string) => {
  try {
    return templateOf(name, readSheet(text), templates).label
  } catch (failure) {
    return (failure as Error).message
  }
}
const WRONG = 'The first line of this file fits none of the templates.'

describe('a file', () => {
  // Columns come before the name: 'incident list.csv' with a product and a quantity is Product
  // Stock. Of the name, only what stands before the first dot counts, so 'list.victims.csv' is
  // just 'list' and names neither template. 'Victims_and_witnesses.csv' names both, and the first
  // in the list is taken.
  test.each([
    ['incident list.csv', 'Product,Quantity\nCoat,2', 'Product Stock'],
    ['list.csv', '\ufeffDate;Type;Venue\r\n1;2;3\r\n', 'Incident'],
    ['Victims_and_witnesses.csv', 'First Name,Last Name\n,Brook', 'Victims'],
    ['march witnesses.CSV', 'First Name,Last Name\n"Ann, B.",Brook', 'Witnesses'],
    [
      'list.victims.csv',
      'First Name,Last Name\nAnn,Brook',
      `Please put "Victims" or "Witnesses" into the file's`,
    ],
    ['a.csv', 'Date,type,Venue\n1,2,3', `${WRONG}\nMissing: "Type"\nUnknown: "type"`],
    ['a.csv', 'Date,Type,Venue,Notes\n1,2,3', `${WRONG}\nUnknown: "Notes"`],
    ['a.csv', 'Venue,Date,Type\n1,2,3', `${WRONG}\nThe columns are in a different order.`],
    ['a.csv', 'Colour\nred', WRONG],
    ['a.csv', 'Date,Type,Venue\n\n,,\n\n', 'This file has no records.'],
    [
      'a.csv',
      'Date,Type,Venue\n1,2,3\n\n1,2,3,4\n1,"2,3',
      'Row 4: there are 4 cells, but only 3 columns.\nRow 5: a quotation mark is missing.',
    ],
  ])('named %s with %j: %s', (name, text, outcome) => {
    // Differences are told only for a template of which less than half the columns are missing.
    // With "type" for "Type" that is 1 of 3; 'Colour' lacks all columns of every template, so the
    // first sentence stands alone.
    expect(fit(name, text)).toContain(outcome)
  })

  test('of witnesses that is named after victims is refused', () => {
    // Each template now has a column of its own, so the header fits exactly one, and the name can
    // only agree or contradict. A name that says both agrees.
    const own = templates.map((one) => ({ ...one, header: [`${one.label} Name`] }))
    const sheet = readSheet('Witnesses Name\nAnn')
    expect(() => templateOf('victims.csv', sheet, own)).toThrow('but the file\'s name says "Victims".')
    expect(templateOf('victims and witnesses.csv', sheet, own).label).toBe('Witnesses')
  })

  test('that was exported holds no formula, and is read as it was', () => {
    const cells = ['+44 7700 900123', '-5', '=1+1', '\n=1+1', "'-5", "It's", "'Tis", '@a\r\nb', 'a-b']
    const file = csvRows([cells])
    // No cell may begin with one of these characters, not even behind its opening quotation mark,
    // as spreadsheets can take such a cell for a formula.
    expect(file).not.toMatch(/(^|,)"?[=+\-@\s]/)
    // The same line serves as header and as record, and both must come back as the cells were,
    // with "'-5" keeping the apostrophe it had before.
    expect(readSheet(`${file}\r\n${file}`)).toMatchObject({ header: cells, records: [{ cells }] })
  })

  test('keeps its accents in both encodings of spreadsheets', () => {
    // 0xeb at the end is not valid UTF-8, so these bytes need the other encoding. The text below
    // is UTF-8 with a byte order mark, which must not stay.
    expect(textOf(Uint8Array.of(0x5a, 0x6f, 0xeb))).toBe('Zoë')
    expect(textOf(new TextEncoder().encode('\ufeffZoë'))).toBe('Zoë')
  })

  test('is asked about by name and number of records', () => {
    const text = '%recordCount% of %recordCount% in %fileName% (%other%)'
    // In a replacement string, '$&' would stand for the mark itself. `filled` replaces through a
    // function, so the file's name goes in as it is.
    expect(filled(text, { recordCount: 12, fileName: '$&.csv' })).toBe('12 of 12 in $&.csv (%other%)')
  })
})

describe('an import', () => {
  beforeEach(async () => {
    // `send` waits for exactly one question, so none may be left from the test before.
    questions.length = 0
    await signIn()
    await logOnToStorage()
  })

  /** Fills a template and sends it. */
  async function send(name: TemplateName, ...rows: string[]) {
    const screen = new CsvImport([name])
    const header = await ImportCsvService.getCsvHeaders(screen.templates[0].url)
    // Not awaited yet: the import goes on only after the question that is answered below.
    const taken = screen.take(new File([[header.join(), ...rows].join('\n')], 'Filled.csv'))
    await expect.poll(() => questions).toHaveLength(1)
    const [asked] = questions
    // Somebody answers after their credentials of the storage service ran out.
    keys.set('idToken_aws', 'run out')
    asked.answer(true)
    // Waits for a failure or a question, whichever comes. After a failure there may be no question
    // left to answer, hence the `?.` below.
    await expect.poll(() => screen.failure || questions.length).toBeTruthy()
    questions[0]?.answer(true)
    return { imported: await taken, asked: asked.text, failure: screen.failure }
  }

  const newest = (table: string) => service.store.one(`SELECT * FROM ${table} ORDER BY id DESC`)
  const reference = () =>
    service.store.one<{ reference: string }>(
      'SELECT reference FROM incidents WHERE org_id = 655 AND status = 1',
    )!.reference

  // The rows are functions because `reference` asks the store, which has to wait until the test
  // runs. Values change on their way: '04-12-2026' is read with the day first, "£1,225.5" is
  // stored as 122550, in hundredths, and the plate gets capitals.
  test.each<[TemplateName, () => string, table: string, record: object]>([
    [
      'Incident',
      () =>
        '04-12-2026 16:42,Security,Police informed,Theft,Harbour Gate Centre,Two coats,Through the north gate',
      'incidents',
      { title: 'Two coats', date: '2026-12-04 16:42:00', type_id: 101, reporter_id: 1, status: 1 },
    ],
    [
      'Product_Stock',
      () => `${reference()},Wool coat,Clothing,,,L,Shop floor,"£1,225.5",2,1,`,
      'incident_products',
      { name: 'Wool coat', kind_id: 1, value: 122_550, quantity: 2, recovered: 1, damaged: 0 },
    ],
    ['Offender', () => ',,Brook,female,about 40', 'offenders', { last_name: 'Brook', gender: 2, type: 3 }],
    ['Vehicle', () => 'ab12 cde,Corvane', 'vehicles', { plate: 'AB12 CDE', make: 'Corvane', org_id: 655 }],
    ['Victims', () => 'Ann,Brook', 'people', { kind: 'victim', first_name: 'Ann' }],
    ['Witnesses', () => 'Ben,Brook,,,Customer', 'people', { kind: 'witness', categories: '[11]' }],
  ])('of %s reaches the register', async (name, row, table, record) => {
    expect(await send(name, row())).toEqual({
      imported: true,
      asked: 'Import Filled.csv? Number of records: 1.',
      failure: '',
    })
    // The service answers first, and files then.
    await expect.poll(() => newest(table)).toMatchObject(record)
  })

  test('files nothing when the service finds a mistake, and says in which rows', async () => {
    const before = newest('offenders')
    const { imported, failure } = await send(
      'Offender',
      'Ann,,Brook',
      'Ben,,Brook,Lady',
      '',
      'Cy,,Brook,,,,,,,,Nowhere',
    )
    expect([imported, newest('offenders')]).toEqual([false, before])
    // Rows are counted as in the file, with the header as row 1 and the empty line included: the
    // second record is row 3, the last one row 5. The record without a mistake isn't filed either.
    expect(failure.split('\n')).toEqual([
      'Row 3, Gender: "Lady" is none of Male, Female, Transgender, Unknown, N/A.',
      'Row 5, Venue: "Nowhere" is unknown.',
    ])
  })

  test('is offered to those who may add records, and says when the service is out of reach', async () => {
    const screen = new CsvImport(['Incident', 'Vehicle'])
    expect(screen.templates.map(({ label }) => label)).toEqual(['Incident', 'Vehicle'])
    await screen.take(new File(['x'], 'photo.png'))
    expect(screen.failure).toBe('This is not a CSV file.')
    cutOff()
    // This name passes the check that stopped the picture, so the import gets as far as needing
    // the service.
    await screen.take(new File(['x'], 'list.csv'))
    expect(screen.failure).toMatch('No connection')
    service.reconnect()
    await signIn('lena.marsh@example.org')
    // The screen is the same as before: its templates follow the rights of whoever is signed in
    // now.
    expect(screen.templates).toEqual([])
  })
})
