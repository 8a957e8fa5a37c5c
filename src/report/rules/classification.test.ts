/*
 * Tests which types a report is offered, whether outcome or type must be chosen again, and when a
 * page can be passed without asking. The table rows vary one base report, and the first table
 * varies the sample configuration too, so that a row shows the effect of a single rule.
 */
import { expect, test } from 'vitest'
import { fields } from '@/shared/questions/formFields'
import { readQuestions } from '@/shared/questions/question'
import type { OutcomeTypeLink, TypeRecord } from '../model/configuration'
import { Report } from '../model/report'
import { leavesNoChoice, misfit, typesFor } from './classification'
import { sampleConfiguration } from '../../../tests/support/report/sampleForm'

const { classification } = sampleConfiguration
/**
 * The base is category 1, outcome 6 and type 10, which fit together; a row's parts are laid over
 * it.
 */
const reportWith = (parts: Partial<Report> = {}) =>
  Object.assign(new Report(readQuestions([])), { categoryID: 1, outcomeID: 6, typeId: 10 }, parts)

// A row gives limits for type 10, additions to its link with outcome 6, changes to the report and
// whether the type is offered. Ids may be texts on one side and numbers on the other, so '7' has
// to match 7. Of the venues [5, 4] only the first is compared with the barred 4, so the type
// stays.
test.each<[string, Partial<TypeRecord>, Partial<OutcomeTypeLink>, Partial<Report>, boolean]>([
  ['everywhere', {}, {}, {}, true],
  ['in another category', { catId: [2] }, {}, {}, false],
  ['in another area', { swas_area_check: 1, assigned_swas: ['7'] }, {}, {}, false],
  ['in its area', { swas_area_check: 1, assigned_swas: ['7'] }, {}, { swasAreaID: 7 }, true],
  [
    'in its sector',
    { assigned_sectors_check: '1', assigned_sectors: ['3'] },
    {},
    { venue: { id: 5, sector_id: 3 } },
    true,
  ],
  ['to others', { assigned_levels_check: 1, assigned_levels: ['1'] }, {}, {}, false],
  ['to this person', { assigned_levels_check: 1, assigned_levels: ['2'] }, {}, {}, true],
  [
    'at a barred venue',
    {},
    { restrict_location: 1, restrict_location_data: [4] },
    { location: { venueData: '4' } },
    false,
  ],
  [
    'where the first of several venues is not barred',
    {},
    { restrict_location: 1, restrict_location_data: [4] },
    { location: { venueData: [5, 4] } },
    true,
  ],
])('a type is offered %s as its limits say', (_where, limits, link, parts, offered) => {
  // Only type 10 gets the limits. Type 9 stays free of them, so a result of [9] shows that one
  // type was taken out and not the whole list.
  const configuration = {
    ...sampleConfiguration,
    incident: {
      ...sampleConfiguration.incident,
      outcome_type_link: [{ outcome_id: 6, type_id: 10, ...link }],
    },
    classification: {
      ...classification,
      type: classification.type.map((type) => (type.id_it === 10 ? { ...type, ...limits } : type)),
    },
  }
  const ids = typesFor(reportWith(parts), configuration).map(({ id_it }) => id_it)
  expect(ids).toEqual(offered ? [10, 9] : [9])
})

// Outcome 5 has one type, so typesFor returns it before it looks at areas, although the report
// isn't in area 7.
test('the only type of an outcome is taken wherever it was', () => {
  const limits = { swas_area_check: 1, assigned_swas: ['7'] }
  const type = classification.type.map((one) => ({ ...one, ...limits }))
  const configuration = { ...sampleConfiguration, classification: { ...classification, type } }
  expect(typesFor(reportWith({ outcomeID: 5 }), configuration)).toHaveLength(1)
})

test.each([
  [{}, undefined],
  [{ categoryID: 2 }, undefined],
  [{ categoryID: 2, outcomeID: 5, typeId: 9 }, fields.outcome],
  [{ outcomeID: -1 }, fields.outcome],
  [{ outcomeID: 5 }, fields.type],
  [{ typeId: -1 }, fields.type],
  [{ categoryID: 2, typeId: 11 }, fields.type],
])('of %o the field %s has to be chosen again', (parts, field) => {
  // Type 11 belongs to every outcome but only to category 1, so with category 2 it fails on its
  // category alone.
  const [first, ...others] = classification.type
  const type = [first, ...others, { ...first, id_it: 11, catId: [1] }]
  const outcome = classification.outcome.map((one) => ({ ...one, typeId: [...one.typeId, 11] }))
  expect(misfit(reportWith(parts), { ...classification, outcome, type })).toBe(field)
})

test.each<[string, number[], Partial<Report>, boolean]>([
  ['the only outcome of its category', [fields.outcome], { categoryID: 2 }, true],
  ['one of two outcomes', [fields.outcome], { categoryID: 1 }, false],
  ['the only type of its outcome', [fields.type], { outcomeID: 5, typeId: 9 }, true],
  ['a type that does not fit here', [fields.type], { outcomeID: 5, typeId: -1 }, false],
  ['more than that', [fields.outcome, fields.start], { categoryID: 2 }, false],
])('a page that asks for %s', (_what, fields, parts, passed) => {
  // Only fields and fieldsType matter to leavesNoChoice; the other members just complete the
  // entry.
  const page = { key: '', fields, field_group_title: '', fieldSetId: 'st2', parent_tab_id: '1' }
  const entry = { ...page, fieldsType: 'static' } as const
  expect(leavesNoChoice(entry, reportWith(parts), classification)).toBe(passed)
})
