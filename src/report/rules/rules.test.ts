import { describe, expect, it, test } from 'vitest'
import { AskedQuestion } from '@/shared/questions/asked'
import { readQuestions } from '@/shared/questions/question'
import type { CivilRecoveryConfiguration } from '../model/configuration'
import type { ProductLine } from '../model/parts/goods'
import type { Offender } from '../model/parts/offenders'
import { Report } from '../model/report'
import { sampleConfiguration } from '../model/sampleForm'
import { hidesCivilRecovery } from './civilRecovery'
import { completeness, countQuestion } from './counts'
import { withDefaults } from './defaults'
import { hiddenFieldsets } from './hidden'
import { layOut, type ReportPageEntry } from './layout'
import { pagesOnTheWay, withoutFields } from './pages'
import { entriesOf, shownTabs } from './tabs'

const reportWith = (parts: Partial<Report> = {}) => Object.assign(new Report(readQuestions([])), parts)

const page = (...fields: number[]): ReportPageEntry => ({
  key: fields.join(),
  fields,
  field_group_title: `Page ${fields}`,
  fieldSetId: `set ${fields}`,
  fieldsType: 'static',
  parent_tab_id: '1',
})

describe('the layout', () => {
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
    const { pages, tabs } = layOut({ incident_tabs })
    return [withoutFields(pages, leftOut).map(({ fields }) => fields), tabs[0].fieldSet]
  }

  test.each([
    [[10, 0, 11, 12, 0, 225], [], [[10], [11, 12], [225]], ['a']],
    [['0', '10', '0', '0', '11', '0', '225'], [], [[10], [11], [225]], ['a']],
    // The page that tells a report's number is never missing.
    [[10, 0, 11, 12], [11], [[10], [12], [225]], ['a']],
    [[10, 11], [10, 11], [[225]], ['a']],
  ])('cuts %o without %o into %o', (sequence, leftOut, pages, fieldsets) => {
    expect(cut(sequence, leftOut)).toEqual([pages, fieldsets])
  })

  it('numbers the tabs that have something to fill in', () => {
    const tabs = ['a', 'b', 'c'].map((id) => ({ id, name: id, fieldSet: [id] }))
    expect(shownTabs(tabs, new Set('a')).map(({ id, indexCount }) => [id, indexCount])).toEqual([
      ['b', 1],
      ['c', 2],
    ])
  })

  it('lists a fieldset of several pages once, and none without a title', () => {
    const [first, second, nameless] = [page(1), page(2), page(3)]
    const pages = [first, { ...second, fieldSetId: first.fieldSetId }, { ...nameless, field_group_title: '' }]
    expect(entriesOf('1', pages)).toEqual([first])
  })
})

describe('the pages on the way', () => {
  const way = (pages: number[][], parts: Partial<Report> = {}, requested: number[] = [], lenient = false) => {
    const link = { outcome_id: 1, type_id: 1, fields_to_show: requested }
    const found = pagesOnTheWay(
      pages.map((fields) => page(...fields)),
      reportWith(parts),
      new Set(),
      link,
      lenient,
    )
    return found.map(({ fields }) => fields.join())
  }
  const offender = { whyNot: '', offenderDetails: [{}] }

  test.each<[what: string, way: string[], expected: string[]]>([
    ['a comment nobody asked for', way([[1], [20], [2]]), ['1', '2']],
    ['a comment that is asked for', way([[1], [20], [2]], {}, [20]), ['1', '20', '2']],
    ['a comment beside something else', way([[1], [20, 2]]), ['1', '20,2']],
    ['the second of two such pages', way([[20], [1001], [2]]), ['1001', '2']],
    [
      'police not informed',
      way([[18], [72], [2]], { securityIncident: { isPoliceInform: 'no' } }),
      ['18', '2'],
    ],
    ['no offenders yet', way([[72], [201]]), ['72']],
    [
      'offenders',
      way([[210], [310], [205]], { offender: { ...offender, isOffenderInvolved: 'yes' } }),
      ['210', '310', '205'],
    ],
    [
      'no offenders involved',
      way([[210], [310], [205], [2]], { offender: { ...offender, isOffenderInvolved: 'no' } }),
      ['210', '2'],
    ],
    ['victims not asked about, where that holds nobody up', way([[98], [330], [213]], {}, [], true), ['98']],
    ['a page shared with something else', way([[54], [320, 5], [209]], {}, [], true), ['54', '5']],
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

  test.each([
    [count(1008), '0 of 0'],
    [count(55), '1 of 1'],
    [count(10), '0 of 1'],
    [count(10, { categoryID: 3 }), '1 of 1'],
    [count(48, { locationType: '3', newLocation: { lat: 51.5, lng: 0 } }), '1 of 1'],
    [count(48, { locationType: '5', location: { notes: 'Car park' } }), '1 of 1'],
    [count(48, { locationType: '4', location: { venueData: [] } }), '0 of 1'],
    [count(48, { editing: true, location: { venueData: '-1' } }), '0 of 1'],
    [count(48, { editing: true, locationType: 5, location: { venueData: '-1' } }), '1 of 1'],
    [count(210), '0 of 2'],
    [count(210, involved('no', '', '')), '1 of 2'],
    [count(210, involved('no', 'Ran off', '')), '2 of 2'],
    [count(210, involved('yes', '', [{ civil_recovery_it: 1 }, {}])), '2 of 3'],
    [count(54, vehicles('AB')), '1 of 2'],
    [count(54, vehicles('ABC')), '2 of 2'],
    [count(98, { victim: { isvictimInvolved: 'no', victimDetails: '' } }), '1 of 1'],
    [count(18, { securityIncident: { isPoliceInform: 'no' } }), '1 of 2'],
    [count(18, { securityIncident: { isPoliceInform: 'yes' } }), '2 of 2'],
    [count(57, {}, ['incident_unitValue']), '0 of 0'],
    [count(57, { products: [{}] }, ['incident_unitValue']), '0 of 1'],
    [count(57, { products: [{ incident_unitValue: '0' }] }, ['incident_unitValue']), '1 of 1'],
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
    const counted = () => Object.values(countQuestion(asked.question, asked))
    expect(counted()).toEqual([0, 1])
    asked.choose(0)
    expect(counted()).toEqual([1, 2])
    asked.choose(1)
    expect(counted()).toEqual([1, 1])
    asked.addCopy()
    asked.addCopy()
    asked.copies[0][0].choose(0)
    expect(counted()).toEqual([2, 3])
  })

  it('names the last page with a gap, and adds up the pages of a fieldset', () => {
    const pages = [
      page(10),
      { ...page(11), fieldSetId: 'set 10' },
      page(55),
      { ...page(12), field_group_title: '' },
    ]
    expect(completeness(reportWith(), pages, new Map(), [])).toMatchObject({
      actual: 1,
      total: 3,
      gaps: [
        { page: { fields: [10] }, missing: 1 },
        { page: { fields: [11] }, missing: 1 },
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

  test.each([
    ['the first category with its first type by name', {}, { category }, [1, 5, 9]],
    ['one that may be written to', {}, { category: [readOnly, category[1]] }, [2, 6, 10]],
    ['none where there is nothing to write to', {}, { category: [readOnly] }, [-1, -1, -1]],
    ['only what was not chosen', { categoryID: 1, outcomeID: 6 }, {}, [1, 6, 10]],
    ['no type that is not for this person', { categoryID: 1, outcomeID: 6 }, { type: barred }, [1, 6, 9]],
  ])('%s', (_what, chosen, list, expected) => {
    const classification = { category, outcome, type, ...list }
    const { categoryID, outcomeID, typeId } = withDefaults(reportWith(chosen), {
      ...sampleConfiguration,
      classification,
    })
    expect([categoryID, outcomeID, typeId]).toEqual(expected)
  })
})
