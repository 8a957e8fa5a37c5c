import { outcomeIds, typeIds } from '../fixed/classification'
import type { OfferedOutcome, Part } from './define'
import { FIRST_AID } from './safety'

const PAGE_BREAK = 0

/** The form's own fields; a fieldset is a part of the form, and 0 begins a new page in it. */
const fixed = {
  happened: {
    st1: { title: 'Reported by', fields: [31] },
    st2: { title: 'What happened', fields: [10, PAGE_BREAK, 11, PAGE_BREAK, 12], required: [10, 11, 12] },
    st3: { title: 'Where and when', fields: [48, PAGE_BREAK, 1008, 55, 1010] },
  },
  finish: {
    st4: { title: 'Files and comment', fields: [100, 20] },
    st5: { title: 'Signature', fields: [1001] },
    st6: { title: 'Thank you', fields: [225] },
  },
}

interface Fieldset {
  title: string
  fields: number[]
  required?: number[]
}

const fieldRecords = (ids: number[], required: number[] = []) =>
  Object.fromEntries(
    ids
      .filter((id) => id !== PAGE_BREAK)
      .map((id) => [id, { required: Number(required.includes(id)), question_hint: '', fk_fieldset_id: id }]),
  )

const ownFieldset = (id: string, { title, fields, required }: Fieldset) => ({
  config: { type: 'static', fieldset_name: title, pk_incident_report_fieldset: id },
  field_sequence: fields,
  fields: fieldRecords(fields, required),
})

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

const tab = (id: number, name: string, fieldset: [id: string, record: object][]) => ({
  config: { pk_incident_report_tabs: id, name },
  fieldset_sequence: fieldset.map(([id]) => id),
  fieldset: Object.fromEntries(fieldset),
})

const ownFieldsets = (group: Record<string, Fieldset>) =>
  Object.entries(group).map(([id, fieldset]): [string, object] => [id, ownFieldset(id, fieldset)])

/** Three tabs: what happened and when, the questions about it, and all that ends the report. */
export const formTabs = (parts: Part[]) => ({
  incident_report_tabs_sequence: [1, 2, 3],
  1: tab(1, 'Overview', ownFieldsets(fixed.happened)),
  2: tab(
    2,
    'Details',
    parts.map((part) => [String(part.id), questionFieldset(part)]),
  ),
  3: tab(3, 'Finish', ownFieldsets(fixed.finish)),
})

const signed: number[] = [outcomeIds.firstAid, outcomeIds.hospital, outcomeIds.policeInformed]
const injuries: number[] = [typeIds.injury, typeIds.slipOrFall]

/** What each outcome with a type hides until an answer brings it, and whether it has to be signed. */
export const formLinks = (outcomes: OfferedOutcome[]) =>
  outcomes.flatMap((outcome) =>
    outcome.types.map((type) => ({
      outcome_id: outcome.id,
      type_id: type,
      fieldset_id: injuries.includes(type) ? [] : [FIRST_AID],
      fields_to_show: signed.includes(outcome.id) ? [1001] : [],
      restrict_location: 0,
      restrict_location_data: [],
      offender_fields: { ban: 0, sanctioned: 0 },
    })),
  )
