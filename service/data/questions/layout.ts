/*
 * Turns the form's own fieldsets and the question parts into one incident form. Both kinds end as
 * records of the same shape, a field sequence plus a map of fields by id, so that formTabs can
 * sort them together and deal them out to the tabs by name. formLinks then says for each pair of
 * outcome and type which of these fieldsets start hidden.
 */
import { fields as numbers } from '../../../src/shared/questions/formFields'
import { partsOf } from '../../parts'
import { outcomeIds, typeIds } from '../fixed/classification'
import type { OfferedOutcome, Part } from './define'
import { PAGE_BREAK, type Fieldset } from './fieldset'
import { FIRST_AID } from './safety'

/**
 * Awaited at the top level, so modules that import this one run only after the fieldsets are
 * loaded, and formTabs and foreignTo can stay synchronous.
 */
const files = await partsOf<{ default: Fieldset }>(new URL('../form/', import.meta.url))
const own = [...files.values()].map((file) => file.default)

/**
 * A page break is no field and gets no entry: ids [7, 0, 9] with required [9] give 7 with required
 * 0 and 9 with required 1. An object lists such number keys in ascending order, so the order on
 * the page has to come from field_sequence.
 */
const fieldRecords = (ids: number[], required: number[]) =>
  Object.fromEntries(
    ids
      .filter((id) => id !== PAGE_BREAK)
      .map((id) => [id, { required: Number(required.includes(id)), question_hint: '', fk_fieldset_id: id }]),
  )

const ownFieldset = ({ id, title, fields, required = [] }: Fieldset) => {
  const sequence = fields.map((field) => (field === PAGE_BREAK ? PAGE_BREAK : numbers[field]))
  return {
    config: { type: 'static', fieldset_name: title, pk_incident_report_fieldset: id },
    field_sequence: sequence,
    fields: fieldRecords(
      sequence,
      required.map((field) => numbers[field]),
    ),
  }
}

/**
 * Each page is closed by a break, the last one too: pages [[a, b], [c]] give a, b, 0, c, 0.
 * Questions that hang on an option are not collected here, only those that stand on a page
 * themselves.
 */
const questionFieldset = ({ id, title, pages }: Part) => {
  const questions = pages.flat()
  return {
    config: { type: 'dynamic', fieldset_name: title, pk_incident_report_fieldset: id },
    grp_title: title,
    field_sequence: pages.flatMap((page) => [...page.map((question) => question.id), PAGE_BREAK]),
    fields: fieldRecords(
      questions.map((question) => question.id),
      questions.filter((question) => question.required).map((question) => question.id),
    ),
  }
}

/** Three tabs: what happened and when, the questions about it, and all that ends the report. */
export function formTabs(parts: Part[]) {
  // The sort is stable, so parts at the same place keep the order in which they were passed in,
  // after any own fieldset at 50.
  const entries = [
    ...own.map((fieldset) => ({ ...fieldset, record: ownFieldset(fieldset) })),
    ...parts.map((part) => ({
      tab: 'Details',
      place: 50,
      id: String(part.id),
      record: questionFieldset(part),
    })),
  ].sort((a, b) => a.place - b.place)
  const tabs = ['Overview', 'Details', 'Finish'].map((name, position) => {
    const fieldsets = entries.filter(({ tab }) => tab === name)
    return {
      config: { pk_incident_report_tabs: position + 1, name },
      fieldset_sequence: fieldsets.map(({ id }) => id),
      fieldset: Object.fromEntries(fieldsets.map(({ id, record }) => [id, record])),
    }
  })
  return {
    incident_report_tabs_sequence: tabs.map(({ config }) => config.pk_incident_report_tabs),
    ...Object.fromEntries(tabs.map((tab) => [tab.config.pk_incident_report_tabs, tab])),
  }
}

const signed: number[] = [outcomeIds.firstAid, outcomeIds.hospital, outcomeIds.policeInformed]
/** People who did these may be banned. */
const banning: number[] = [typeIds.theft, typeIds.fraud, typeIds.antiSocialBehaviour]
/**
 * For these types first aid is open from the start; for others formLinks lists it as hidden.
 */
const injuries: number[] = [typeIds.injury, typeIds.slipOrFall]

/** The parts of the form that have nothing to do with a type. */
const foreignTo = (type: number) =>
  own.filter(({ types }) => types && !types.some((name) => typeIds[name] === type)).map(({ id }) => id)

/** What each outcome with a type hides until an answer brings it, and whether it has to be signed. */
export const formLinks = (outcomes: OfferedOutcome[]) =>
  outcomes.flatMap((outcome) =>
    outcome.types.map((type) => ({
      outcome_id: outcome.id,
      type_id: type,
      fieldset_id: [...(injuries.includes(type) ? [] : [FIRST_AID]), ...foreignTo(type)],
      fields_to_show: signed.includes(outcome.id) ? [numbers.signature] : [],
      restrict_location: 0,
      restrict_location_data: [],
      offender_fields: { ban: Number(banning.includes(type)), sanctioned: Number(banning.includes(type)) },
    })),
  )
