/*
 * Checks the rules of a report against small hand-made forms: how a sequence of fields is cut into
 * pages, which of them a person meets, what is hidden, what still counts as missing, and which
 * classification is filled in beforehand. Two builders make the reports and pages; helpers within
 * the groups then prepare input or reduce a result to field numbers or a text like "1 of 2", so
 * that a case fits on one row. Several tables call these helpers in the rows themselves, so the
 * rules run while the tables are built, before the tests start. Each report is built anew, so
 * cases share no answers.
 */
import { describe, expect, it, test } from 'vitest'
import { AskedQuestion } from '@/shared/questions/asked'
import { fields } from '@/shared/questions/formFields'
import { readQuestions } from '@/shared/questions/question'
import { sampleConfiguration } from '../../../tests/support/report/sampleForm'
import type { CivilRecoveryConfiguration } from '../model/configuration'
import type { ProductLine } from '../model/parts/goods'
import type { Offender } from '../model/parts/offenders'
import { Report } from '../model/report'
import { hidesCivilRecovery } from './civilRecovery'
import { completeness, countQuestion } from './counts'
import { withDefaults } from './defaults'
import { hiddenFieldsets } from './hidden'
import { layOut, type ReportPageEntry } from './layout'
import { pagesOnTheWay, withoutFields } from './pages'
import { entriesOf, shownTabs } from './tabs'

/**
 * The parts replace whole members of a fresh report and are not merged into them: whoever passes
 * `offender` has to give all that the rules read from it.
 */
const reportWith = (parts: Partial<Report> = {}) => Object.assign(new Report(readQuestions([])), parts)

/**
 * Key, title and fieldset all follow from the field numbers, so pages with different fields belong
 * to different fieldsets unless a test overrides `fieldSetId`. Field 10 alone gives "set 10" and
 * "Page 10", names that expectations further down spell out.
 */
const page = (...fields: number[]): ReportPageEntry => ({
  key: fields.join(),
  fields,
  field_group_title: `Page ${fields}`,
  fieldSetId: `set ${fields}`,
  fieldsType: 'static',
  parent_tab_id: '1',
})

describe('the layout', () => {
  // Puts the sequence into a single static fieldset on one tab and returns the fields of each page
  // beside the fieldsets of that tab.
  const cut = (field_sequence: (number | string)[], leftOut: number[] = []) => {
    const config = { type: 'static' as const, fieldset_name: 'A', pk_incident_report_fieldset: 'a' }
    const incident_tabs = {
      incident_report_tabs_sequence: [1],
      1: {
        config: { pk_incident_report_tabs: 1 },
        fieldset_sequence: ['a'],
        fieldset: { a: { config, field_sequence } },
      },
    }
    // The tab's list is made here, before fields are left out. That is why fieldset "a" is still
    // expected in the last row, where the thank-you page alone remains.
    const { pages, tabs } = layOut({ incident_tabs })
    return [withoutFields(pages, leftOut).map(({ fields }) => fields), tabs[0].fieldSet]
  }

  // In the second row the numbers come as text, and breaks stand first and twice in a row: the cut
  // gives [], [10], [], [11], [225], and the empty pages are dropped. The last two rows name no
  // thank-you field, so the layout adds that page itself, and leaving out fields does not touch
  // it.
  test.each([
    [
      [fields.category, 0, fields.outcome, fields.type, 0, fields.thankYou],
      [],
      [[fields.category], [fields.outcome, fields.type], [fields.thankYou]],
      ['a'],
    ],
    [
      ['0', '10', '0', '0', '11', '0', '225'],
      [],
      [[fields.category], [fields.outcome], [fields.thankYou]],
      ['a'],
    ],
    // The page that tells a report's number is never missing.
    [
      [fields.category, 0, fields.outcome, fields.type],
      [fields.outcome],
      [[fields.category], [fields.type], [fields.thankYou]],
      ['a'],
    ],
    [[fields.category, fields.outcome], [fields.category, fields.outcome], [[fields.thankYou]], ['a']],
  ])('cuts %o without %o into %o', (sequence, leftOut, pages, fieldsets) => {
    expect(cut(sequence, leftOut)).toEqual([pages, fieldsets])
  })

  it('numbers the tabs that have something to fill in', () => {
    const tabs = ['a', 'b', 'c'].map((id) => ({ id, name: id, fieldSet: [id] }))
    // `new Set('a')` takes a text apart into its characters, which gives the wanted id only
    // because it is one letter long. The hidden tab uses up no number: "b" starts at 1.
    expect(shownTabs(tabs, new Set('a')).map(({ id, indexCount }) => [id, indexCount])).toEqual([
      ['b', 1],
      ['c', 2],
    ])
  })

  it('lists a fieldset of several pages once, and none without a title', () => {
    const [first, second, nameless] = [page(fields.category), page(fields.outcome), page(fields.type)]
    // The second page shares the fieldset of the first, which stands for both. The third has a
    // fieldset of its own and is missing from the result for its empty title alone.
    const pages = [first, { ...second, fieldSetId: first.fieldSetId }, { ...nameless, field_group_title: '' }]
    expect(entriesOf('1', pages)).toEqual([first])
  })
})

describe('the pages on the way', () => {
  // Each inner list becomes one static page. No fieldset is hidden here, so a page can only go
  // because of an answer or because nobody requested it.
  const way = (pages: number[][], parts: Partial<Report> = {}, requested: number[] = [], lenient = false) => {
    const link = { outcome_id: 1, type_id: 1, fields_to_show: requested }
    const found = pagesOnTheWay(
      pages.map((fields) => page(...fields)),
      reportWith(parts),
      new Set(),
      link,
      lenient,
    )
    return found.map(({ fields }) => fields)
  }
  // These two neither decide about other pages nor depend on an answer or request, so they show
  // that the neighbours of a dropped page stay.
  const [before, after] = [fields.title, fields.attachments]
  const offender = { whyNot: '', offenderDetails: [{}] }

  // With a comment page and a signature page in a row, the first is passed over and the second
  // stays, although neither was requested. The lenient rows give no answer at all, which then
  // counts like "no": the pages for finding and selecting go, but a field that shares such a page
  // keeps it alive.
  test.each<[what: string, way: number[][], expected: number[][]]>([
    ['a comment nobody asked for', way([[before], [fields.comment], [after]]), [[before], [after]]],
    [
      'a comment that is asked for',
      way([[before], [fields.comment], [after]], {}, [fields.comment]),
      [[before], [fields.comment], [after]],
    ],
    [
      'a comment beside something else',
      way([[before], [fields.comment, after]]),
      [[before], [fields.comment, after]],
    ],
    [
      'the second of two such pages',
      way([[fields.comment], [fields.signature], [after]]),
      [[fields.signature], [after]],
    ],
    [
      'police not informed',
      way([[fields.police], [fields.policeOfficer], [after]], { securityIncident: { isPoliceInform: 'no' } }),
      [[fields.police], [after]],
    ],
    ['no offenders yet', way([[fields.policeOfficer], [fields.policeAction]]), [[fields.policeOfficer]]],
    [
      'offenders',
      way([[fields.offenders], [fields.findOffenders], [fields.selectedOffenders]], {
        offender: { ...offender, isOffenderInvolved: 'yes' },
      }),
      [[fields.offenders], [fields.findOffenders], [fields.selectedOffenders]],
    ],
    [
      'no offenders involved',
      way([[fields.offenders], [fields.findOffenders], [fields.selectedOffenders], [after]], {
        offender: { ...offender, isOffenderInvolved: 'no' },
      }),
      [[fields.offenders], [after]],
    ],
    [
      'victims not asked about, where that holds nobody up',
      way([[fields.victims], [fields.findVictims], [fields.selectedVictims]], {}, [], true),
      [[fields.victims]],
    ],
    [
      'a page shared with something else',
      way([[fields.vehicles], [fields.findVehicles, after], [fields.selectedVehicles]], {}, [], true),
      [[fields.vehicles], [after]],
    ],
  ])('%s', (_what, found, expected) => expect(found).toEqual(expected))
})

describe('civil recovery', () => {
  const report = (offenders: Offender[], products: ProductLine[], recProdect = 1) =>
    reportWith({
      offender: { isOffenderInvolved: 'yes', whyNot: '', offenderDetails: offenders },
      products,
      productTotals: { recProdect },
    })
  const line = (incident_unitValue: string, incident_checkbox = true) => [
    { incident_unitValue, incident_checkbox },
  ]

  // The last two columns are whether the organisation has the module and whether the form is
  // hidden. Without the module the limit lies between 10.00, which hides it, and 10.01, which does
  // not; goods that are not ticked do not help, even at 50.
  test.each<[what: string, report: Report, module: boolean, hidden: boolean]>([
    ['no goods', report([{}], []), true, true],
    ['no offender', report([], line('20')), true, true],
    ['goods of value without the module', report([{}], line('10.01')), false, false],
    ['small goods', report([{}], line('10.00')), true, false],
    ['small goods without the module', report([{}], line('10.00')), false, true],
    ['goods that were not ticked', report([{}], line('50', false)), false, true],
  ])('%s', (_what, report, hasCivilRecovery, hidden) => {
    expect(hidesCivilRecovery(report, { hasCivilRecovery, accessLevel: 1 })).toBe(hidden)
  })

  const needs = (...items: string[]) => ({ requiredDataForCivilRecoveryFormList: items })
  // Here the advanced form is on, and without further rules it shows even with neither offenders
  // nor goods. A first name of "UNKNOWN" is as good as none. An offender without `images` passes,
  // whereas a count of 0 does not. Rows that leave out the last column get 1 recovered product
  // from the default of `report`.
  test.each<
    [rules: Partial<CivilRecoveryConfiguration>, offenders: Offender[], hidden: boolean, recovered?: number]
  >([
    [{}, [], false],
    [{ civilRecoveryAllowedBasedOnAccessLevel: [1, 2] }, [], true],
    [needs('offenderFirstName'), [], true],
    [needs('offenderFirstName'), [{ firstname_usr: 'UNKNOWN' }], true],
    [needs('offenderFirstName'), [{ firstname_usr: 'Jo' }], false],
    [needs('offenderImage'), [{}], false],
    [needs('offenderImage'), [{ images: 0 }], true],
    [needs('recoveredProducts'), [{}], true, 0],
  ])('with rules %o and offenders %o is hidden: %s', (rules, offenders, hidden, recovered) => {
    const organisation = {
      civilRecovery: { advancedCivilRecoveryForm: true, ...rules },
      hasCivilRecovery: true,
      accessLevel: 3,
    }
    expect(hidesCivilRecovery(report(offenders, [], recovered), organisation)).toBe(hidden)
  })
})

describe('hidden fieldsets', () => {
  // Both rows of the link fit outcome 5 and type 9, one with numbers and one with text. A strict
  // comparison would find the first and give "old", so the cases check both that ids compare
  // loosely and that the later row holds.
  const hidden = (fieldset_id: string[], venuesWithKeyholders?: string[], venue: string | number = 5) => {
    const incident = {
      ...sampleConfiguration.incident,
      outcome_type_link: [
        { outcome_id: 5, type_id: 9, fieldset_id: ['old'] },
        { outcome_id: '5', type_id: '9', fieldset_id },
      ],
    }
    const report = reportWith({ outcomeID: 5, typeId: 9, venue: { id: venue } })
    return [...hiddenFieldsets(report, { ...sampleConfiguration, incident, venuesWithKeyholders }, [])]
  }

  it('are those of the last fitting row, and the keyholders of a venue without any', () => {
    expect(hidden(['st7', 'st11'])).toEqual(['st7', 'st11'])
    // Venue 5 is not in the list, so "st18" and "st7" join what the row hides. Without a list, as
    // above, or with '5' in it, as below, nothing is added. The order matters too, since the set
    // is compared as an array.
    expect(hidden(['st11'], ['4'])).toEqual(['st11', 'st18', 'st7'])
    expect(hidden(['st7'], ['5'])).toEqual(['st7'])
  })
})

describe('what is still missing', () => {
  const count = (field: number, parts: Partial<Report> = {}, productFields: string[] = []) => {
    const { actual, total } = completeness(reportWith(parts), [page(field)], new Map(), productFields)
    return `${actual} of ${total}`
  }
  const involved = (isOffenderInvolved: 'yes' | 'no', whyNot: string, offenderDetails: Offender[] | '') => ({
    offender: { isOffenderInvolved, whyNot, offenderDetails },
  })
  const vehicles = (licence_plate_vtk: string) => ({
    involvedVehicles: { areVehicleInvolved: 'yes' as const, licence_plate_vtk },
  })

  // A zero can be an answer: a longitude of 0 and a unit value of '0' both count as filled in,
  // while an empty venue list does not. Totals grow with the answers: two offenders make 3 in all,
  // and the one without `civil_recovery_it` leaves a gap. A plate counts from three characters,
  // the length that `LEAST` sets for a search.
  test.each([
    [count(fields.title), '0 of 0'],
    [count(fields.start), '1 of 1'],
    [count(fields.category), '0 of 1'],
    [count(fields.category, { categoryID: 3 }), '1 of 1'],
    [count(fields.location, { locationType: '3', newLocation: { lat: 51.5, lng: 0 } }), '1 of 1'],
    [count(fields.location, { locationType: '5', location: { notes: 'Car park' } }), '1 of 1'],
    [count(fields.location, { locationType: '4', location: { venueData: [] } }), '0 of 1'],
    [count(fields.location, { editing: true, location: { venueData: '-1' } }), '0 of 1'],
    [count(fields.location, { editing: true, locationType: 5, location: { venueData: '-1' } }), '1 of 1'],
    [count(fields.offenders), '0 of 2'],
    [count(fields.offenders, involved('no', '', '')), '1 of 2'],
    [count(fields.offenders, involved('no', 'Ran off', '')), '2 of 2'],
    [count(fields.offenders, involved('yes', '', [{ civil_recovery_it: 1 }, {}])), '2 of 3'],
    [count(fields.vehicles, vehicles('AB')), '1 of 2'],
    [count(fields.vehicles, vehicles('ABC')), '2 of 2'],
    [count(fields.victims, { victim: { isvictimInvolved: 'no', victimDetails: '' } }), '1 of 1'],
    [count(fields.police, { securityIncident: { isPoliceInform: 'no' } }), '1 of 2'],
    [count(fields.police, { securityIncident: { isPoliceInform: 'yes' } }), '2 of 2'],
    [count(fields.products, {}, ['incident_unitValue']), '0 of 0'],
    [count(fields.products, { products: [{}] }, ['incident_unitValue']), '0 of 1'],
    [count(fields.products, { products: [{ incident_unitValue: '0' }] }, ['incident_unitValue']), '1 of 1'],
  ])('%s', (found, expected) => expect(found).toBe(expected))

  it('counts a mandatory question with what its answer and copies brought', () => {
    const question = (question_id: number, more = {}) => ({
      question_id,
      question_title: '',
      question_type: 3,
      question_man: 1,
      questionoptions: '["Yes","No"]',
      is_child: '1',
      ...more,
    })
    // Option 0 of question 1 brings question 2, and each copy brings question 3. The limit of 2
    // leaves room for both copies added below.
    const questions = readQuestions([
      question(1, {
        childquestionsbyoption: '{"0":["2"]}',
        allow_question_array: 1,
        add_limit: 2,
        question_array: '[3]',
      }),
      question(2),
      question(3),
    ])
    const asked = new AskedQuestion(questions.get(1)!, questions)
    // Counts afresh at each call, as `asked` changes in place. The pair is what is answered and
    // what is needed, in the order in which the result lists them.
    const counted = () => Object.values(countQuestion(asked.question, asked))
    expect(counted()).toEqual([0, 1])
    asked.choose(0)
    expect(counted()).toEqual([1, 2])
    // The other option takes question 2 away again, so the total falls back to 1. Two copies then
    // raise it to 3, and an answer in the first of them makes 2 of 3.
    asked.choose(1)
    expect(counted()).toEqual([1, 1])
    asked.addCopy()
    asked.addCopy()
    asked.copies[0][0].choose(0)
    expect(counted()).toEqual([2, 3])
  })

  it('names the last page with a gap, and adds up the pages of a fieldset', () => {
    const pages = [
      page(fields.category),
      { ...page(fields.outcome), fieldSetId: 'set 10' },
      page(fields.start),
      { ...page(fields.type), field_group_title: '' },
    ]
    // Category and outcome are open and the start is filled in, which gives 1 of 3; the page
    // without a title adds nothing. `toMatchObject` ignores further members of an object but not
    // further entries of a list, so a third gap would fail here.
    expect(completeness(reportWith(), pages, new Map(), [])).toMatchObject({
      actual: 1,
      total: 3,
      gaps: [
        { page: { fields: [fields.category] }, missing: 1 },
        { page: { fields: [fields.outcome] }, missing: 1 },
      ],
      fieldsets: { 'set 10': { actual: 0, total: 2, title: 'Page 10' } },
    })
  })
})

describe('defaults', () => {
  const { category, outcome, type } = sampleConfiguration.classification
  const readOnly = { ...category[0], read_only: 1, read_only_access_level: [2] }
  const barred = type.map((one) =>
    one.id_it === 10 ? { ...one, assigned_levels_check: 1, assigned_levels: ['1'] } : one,
  )

  // The numbers are category, outcome and type, where -1 means that nothing was chosen. With
  // outcome 6 the type becomes 10, or 9 once 10 is barred for this person's level.
  test.each([
    ['the first category with its first type by name', {}, { category }, [1, 5, 9]],
    ['one that may be written to', {}, { category: [readOnly, category[1]] }, [2, 6, 10]],
    ['none where there is nothing to write to', {}, { category: [readOnly] }, [-1, -1, -1]],
    ['only what was not chosen', { categoryID: 1, outcomeID: 6 }, {}, [1, 6, 10]],
    ['no type that is not for this person', { categoryID: 1, outcomeID: 6 }, { type: barred }, [1, 6, 9]],
  ])('%s', (_what, chosen, list, expected) => {
    // The list of the row comes last, so that it replaces the sample's list of the same name and
    // leaves the others as they are.
    const classification = { category, outcome, type, ...list }
    const { categoryID, outcomeID, typeId } = withDefaults(reportWith(chosen), {
      ...sampleConfiguration,
      classification,
    })
    expect([categoryID, outcomeID, typeId]).toEqual(expected)
  })
})
