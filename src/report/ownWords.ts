/*
 * Compares two states of a report and lists, as labelled text, what was written or chosen between
 * them. Plain members go through `changed`, which walks both states side by side down to single
 * values, and then `factOf`, which gives those values a label or drops them. Category, outcome,
 * type and the answers to questions are first turned into text for both states, and what the
 * earlier one also had is left out. Removed or emptied values yield nothing.
 */
import { same } from '@/core/compare'
import type { PersonField } from '@/shared/forms/recordForm/personFields'
import { chosenText, personFields } from '@/shared/forms/recordForm/personFields'
import { groupsOf } from '@/shared/questions/answerList'
import type { DynamicAnswerEntry, TimetableDay } from '@/shared/questions/answers'
import { revived, type KeptQuestion } from '@/shared/questions/kept'
import type { Questions } from '@/shared/questions/question'
import { filledDays, hoursOf } from '@/shared/questions/timetable'
import { toldAnswer } from '@/shared/questions/told'
import type { Fact } from '@/shared/records/record'
import type { FormConfiguration } from './model/configuration'
import type { Report } from './model/report'
import type { Content } from './model/writings'
import { categoryOf, outcomeOf, typeOf } from './rules/classification'

/** What the members of a report are called in which people write something. */
const names: Record<string, string | undefined> = {
  report_title: 'Title',
  date: 'Start',
  finish_date: 'Finish',
  venue_name: 'Venue',
  location_name: 'Place',
  notes: 'Place',
  address_1: 'Address',
  additionalComment: 'Comment',
  whyNot: 'Reason',
  police_log_number: 'Police log number',
  police_crime_reference_number: 'Crime reference',
  responding_officer_name: 'Responding officer',
  responding_officer_collar_number: 'Collar number',
  responding_officer_telephone: 'Telephone',
  responding_officer_email: 'E-mail',
  incharge_officername: 'Officer in charge',
  incharge_collar_number: 'Collar number',
  incharge_telephone: 'Telephone',
  incharge_email: 'E-mail',
  caption: 'Member of staff',
  call_log_note: 'Note of a call',
  licence_plate_vtk: 'Number plate',
  make_vtk: 'Make',
  model_vtk: 'Model',
  colour_vtk: 'Colour',
  description_vtk: 'Description',
  description_san: 'Sanction',
  incident_name: 'Product',
  incident_brand: 'Brand',
  incident_code: 'Code',
  incident_unitValue: 'Unit value',
  incident_quantity: 'Quantity',
  equipment_assetNumber: 'Asset number',
  equipment_description: 'Equipment',
  equipment_quantity: 'Quantity',
}

/**
 * Members labelled by the person form rather than by `names`. A member in neither list never shows
 * up in the result.
 */
const personal: readonly PersonField[] = [
  ...(['firstname_usr', 'middlename_usr', 'lastname_usr', 'sex_usr', 'dob_usr'] as const),
  ...(['approximate_age_usr', 'ethnicity_usr', 'weight_usr', 'hair_color_usr', 'facial_hair_usr'] as const),
  ...(['eye_color_usr', 'clothing_usr', 'char_notes_usr', 'other_details_usr', 'address_usr'] as const),
  ...(['address_2usr', 'address_3usr', 'postcode_usr', 'p_tph_usr', 'p_mob_usr', 'p_mail_usr'] as const),
]

type Members = Record<string, unknown>

/**
 * Also true of arrays, so callers that treat lists differently test for those first.
 */
const isRecord = (value: unknown): value is Members => typeof value === 'object' && !!value

/**
 * The first id present counts: `{ key: 5, id_usr: 12 }` is known by 5. A plain value is its own
 * id.
 */
const idOf = (entry: unknown) =>
  isRecord(entry) ? (entry.key ?? entry.id_usr ?? entry.id_vtk ?? entry.id ?? entry.value) : entry

/** What a register says of somebody was not written here; the name of those who are new in the report was chosen. */
function entered(entry: unknown, isNew: boolean): unknown {
  // Without an id above 0 the entry comes from no register, so all of it counts as written here.
  if (!isRecord(entry) || !(Number(entry.id_usr ?? entry.id_vtk) > 0)) return entry
  const { firstname_usr, lastname_usr, licence_plate_vtk, description_san } = entry
  return { ...(isNew && { firstname_usr, lastname_usr, licence_plate_vtk }), description_san }
}

/** The members that say something else than before, however deep. */
function changed(value: unknown, before: unknown, name = ''): [name: string, value: unknown][] {
  // A different order of members also fails this test, but the walk below then finds each value
  // equal and still reports nothing.
  if (JSON.stringify(value) === JSON.stringify(before)) return []
  if (Array.isArray(value)) {
    const earlier = Array.isArray(before) ? before : []
    return value.flatMap((entry) => {
      // Matched by id, not position, so moving an entry or removing its neighbour doesn't make it
      // look new. From `['a']` to `['a', 'b']` only `b` is reported.
      const was = earlier.find((other) => same(idOf(other), idOf(entry)))
      return changed(entered(entry, !was), was, name)
    })
  }
  // Null ends up here too, and `factOf` drops it.
  if (!isRecord(value)) return [[name, value]]
  return Object.entries(value).flatMap(([member, part]) =>
    changed(part, isRecord(before) ? before[member] : undefined, member),
  )
}

function factOf([name, value]: [name: string, value: unknown]): Fact[] {
  // Only missing and empty values are dropped; a 0 is told as "0".
  if (value == null || value === '') return []
  const text = String(value)
  const person = personal.find((field) => field === name)
  if (person) {
    const [{ label }] = personFields('offender', person)
    return [{ label, value: chosenText('offender', person, value) ?? text }]
  }
  // Ids and flags that the walk turns up have no label and end here.
  const label = names[name]
  return label ? [{ label, value: text }] : []
}

function kindOf(report: Partial<Report>, { classification: list }: FormConfiguration): Fact[] {
  // The report may lack any of the three; -1 stands in for those, while its own values win.
  const kind = { categoryID: -1, outcomeID: -1, typeId: -1, ...report }
  return [
    { label: 'Category', value: categoryOf(kind, list)?.name },
    { label: 'Outcome', value: outcomeOf(kind, list)?.name_otc },
    { label: 'Type', value: typeOf(kind, list)?.name_it },
  ]
}

function answerText({ answer }: DynamicAnswerEntry, told: () => string): string {
  if (Array.isArray(answer)) {
    // A list without any filled day falls through to the general text below.
    const days = filledDays(answer) as TimetableDay[]
    if (days.length) return days.map((day) => [day.day, hoursOf(day), day.how].join(' ').trim()).join('\n')
  }
  if (isRecord(answer) && 'grid' in answer) {
    return answer.grid.questions.map((cell) => cell.template_column_value).join('\n')
  }
  // A space takes the place of each tag, so that `one<br>two` doesn't become one word.
  return told().replace(/<[^<>]*>/g, ' ')
}

function answersOf(list: KeptQuestion[], questions: Questions): Fact[] {
  const asked = list.flatMap((one) => revived(one, questions) ?? [])
  const given = asked.flatMap((one) => groupsOf(one)).flatMap(({ answer }) => answer)
  return given.flatMap((entry) => {
    const question = questions.get(entry.question_id)
    if (!question || question.type === 'signature') return []
    // Notes alone are enough for a fact; with an answer they follow on a line of their own.
    const value = [answerText(entry, () => toldAnswer(question, entry)), entry.ragNotes].filter(Boolean)
    return value.length ? [{ label: question.title, value: value.join('\n') }] : []
  })
}

/** What somebody wrote in a report since it was as before, for reading: nothing else that its form knows. */
export function ownWords(
  { report, answers }: Content,
  before: Content,
  configuration: FormConfiguration,
): Fact[] {
  const all = (content: Content) => [
    ...kindOf(content.report, configuration),
    ...answersOf(content.answers, configuration.questions),
  ]
  const earlier = all(before).map((fact) => JSON.stringify(fact))
  // Label and text count together: an answer that went from "Yes" to "No" is listed with "No", an
  // untouched one is not.
  const isNew = (fact: Fact) => !!fact.value && !earlier.includes(JSON.stringify(fact))
  return [...changed(report, before.report).flatMap(factOf), ...all({ report, answers }).filter(isNew)]
}
