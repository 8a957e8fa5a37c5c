/*
 * Defines the forms that come with tasks and conferences, and fills them in for the first data.
 * Small helpers make fields without ids, and `checklist` numbers them by their position.
 * `filledIn` walks through the fields and returns answers under these ids, drawn from the options
 * or taken from the example. Wording, order and examples therefore shape both the form and the
 * invented answers.
 */
import type { FormField, FormOption } from '../../../src/shared/forms/onlineForm/onlineForm'
import type { Chance } from '../../invented'

/** What comes with a task or a conference to be filled in, and whether that is to be signed. */
export interface Checklist {
  id: number
  title: string
  fields: ChecklistField[]
  signature?: 'offered' | 'mandatory'
}

/** `example` is what people wrote there in the first data. */
type ChecklistField = FormField & { field_id: number; example?: string }

/** Answers by the ids of their fields. */
export type Answers = Record<number, FormField['answer']>

/**
 * Keys are positions counted from 1, as text: Yes is "1" and No is "2". Moving a label gives it
 * another key.
 */
export const options = (...labels: string[]): FormOption[] =>
  labels.map((label, index) => ({ keyval: String(index + 1), label }))

/**
 * Fields get their id only in `checklist`, so the helpers cannot set one.
 */
type Field = Omit<ChecklistField, 'field_id'>

/**
 * It has neither options nor an example, so `filledIn` passes it over.
 */
const heading = (label: string): Field => ({ field_type: 'heading', label })
/**
 * Without an example the field stays unanswered in the first data.
 */
const words = (label: string, example = ''): Field => ({ field_type: 'input', label, example })
const text = (label: string, example = ''): Field => ({ field_type: 'textarea', label, example })
/**
 * For radio and select fields the first label should be the usual answer and the second the
 * exception, because `filledIn` picks only from these two. So they need at least two labels.
 */
const choice = (field_type: 'radio' | 'select' | 'checkbox', label: string, ...labels: string[]): Field => ({
  field_type,
  label,
  options: options(...labels),
})
const inOrder = (label: string) => choice('radio', label, 'In order', 'Needs attention', 'Not checked')
const yesNo = (label: string) => choice('radio', label, 'Yes', 'No')

/**
 * Ids join the checklist and the position: the third field of checklist 7 is 703. Headings count,
 * too. This holds for up to 99 fields; a 101st in checklist 1 would be 201, the first of checklist
 * 2. Answers are kept under these ids, so new fields belong at the end: one put in between would
 * shift all that follow, and stored answers would point to the wrong questions.
 */
const checklist = (
  id: number,
  title: string,
  signature: Checklist['signature'],
  ...fields: Field[]
): Checklist => ({
  id,
  title,
  signature,
  fields: fields.map((field, index) => ({ field_id: id * 100 + index + 1, ...field })),
})

/**
 * These numbers are part of the field ids as well, so changing one would cut stored answers off
 * from their fields.
 */
export const checklistIds = {
  opening: 1,
  fireDoors: 2,
  panicAlarms: 3,
  signed: 4,
  closing: 5,
  lighting: 6,
  minutes: 7,
  briefing: 8,
}

/**
 * The order of the checklists does not matter, as `checklistOf` searches by id, but the order of
 * the fields within one does. One without fields is allowed; `filledIn` then returns an empty
 * object.
 */
export const checklists = [
  checklist(
    checklistIds.opening,
    'Opening the centre',
    'mandatory',
    heading('Before anybody comes in'),
    words('Time at which you switched off the alarm', '06:45'),
    yesNo('Was the alarm still on?'),
    inOrder('Service entrance'),
    inOrder('Loading bay and shutters'),
    inOrder('Plant room'),
    inOrder('Control room'),
    choice('select', 'Cameras that show a picture', 'All', 'All but one', 'Several are missing', 'None'),
    heading('Public areas'),
    inOrder('Main entrance'),
    inOrder('North doors'),
    inOrder('Car park entrance'),
    inOrder('Escalators'),
    inOrder('Lifts'),
    inOrder('Floors: dry and clear'),
    inOrder('Toilets'),
    inOrder('Parent and baby room'),
    choice('select', 'Lighting', 'All on', 'Some lamps out', 'A whole area is dark'),
    heading('Fire and first aid'),
    inOrder('Fire panel'),
    choice('checkbox', 'Emergency exits that are clear', 'Ground floor', 'First floor', 'Roof', 'Car park'),
    inOrder('Extinguishers'),
    inOrder('Defibrillator'),
    inOrder('First-aid boxes'),
    choice('checkbox', 'What is missing from the boxes', 'Plasters', 'Bandages', 'Gloves', 'Eye wash'),
    heading('Your team'),
    words('How many officers are on duty?', '4'),
    choice('checkbox', 'Handed out', 'Radios', 'Body-worn cameras', 'Keys', 'High-visibility vests'),
    yesNo('Did the radio test work everywhere?'),
    yesNo('Has everybody read the alerts of the night?'),
    words('Contractors who are expected', 'Two lift engineers at ten'),
    text('What did the night shift hand over?', 'A quiet night. One tenant forgot to set the alarm.'),
    text('What needs somebody to look after it today?', 'The shutter of bay 2 sticks.'),
  ),
  checklist(
    checklistIds.fireDoors,
    'Emergency exits',
    'offered',
    choice('checkbox', 'Exits that you opened', 'North', 'East', 'South', 'West', 'Service corridor'),
    yesNo('Was any of them blocked or wedged open?'),
    text('Where, and by what?'),
    inOrder('Signs and their lights'),
    inOrder('Door closers'),
    choice('select', 'What happens next', 'Nothing, all is well', 'Told the tenant', 'Called an engineer'),
  ),
  checklist(
    checklistIds.panicAlarms,
    'Panic alarms',
    undefined,
    words('Whom did you tell before you began?', 'The control room and all tenants'),
    choice(
      'checkbox',
      'Buttons that work',
      'Information desk',
      'Cash office',
      'Control room',
      'Car park office',
    ),
    words('Seconds until the control room answered', '12'),
    text('Remarks'),
  ),
  // Nothing is asked but that they sign it.
  checklist(checklistIds.signed, 'Read and understood', 'mandatory'),
  checklist(
    checklistIds.closing,
    'Closing the centre',
    'mandatory',
    yesNo('Has everybody left?'),
    choice('checkbox', 'Rooms that you looked into', 'Toilets', 'Changing rooms', 'Stairwells', 'Plant room'),
    inOrder('Shutters'),
    inOrder('Roof doors'),
    words('Vehicles left in the car park', '3'),
    words('Time at which you switched on the alarm', '22:20'),
    text('For the morning shift', 'A grey estate car on level 2 has a flat tyre. The owner knows.'),
  ),
  checklist(
    checklistIds.lighting,
    'Repair',
    undefined,
    choice('select', 'How is it now?', 'Repaired', 'Needs a spare part', 'Needs a specialist'),
    words('Part that was used or is needed'),
    yesNo('Is it safe until then?'),
  ),
  checklist(
    checklistIds.minutes,
    'Minutes of the call',
    'offered',
    words('Who took part?', 'Control room, both centre managers, police liaison'),
    text('What was decided?', 'Two more officers at the north doors until Sunday.'),
    choice('radio', 'Does this need another call?', 'No', 'Tomorrow', 'Next week'),
    choice('checkbox', 'Who is told', 'Venue managers', 'Tenants', 'Police', 'Press office'),
  ),
  checklist(
    checklistIds.briefing,
    'Briefing',
    undefined,
    words('How many people dialled in?', '14'),
    text('Questions that stayed open'),
  ),
]

/**
 * Gives undefined for null as for an unknown id, so a caller has to handle that or be sure of the
 * id.
 */
export const checklistOf = (id: number | null) => checklists.find((one) => one.id === id)

/** How people fill in a checklist: nearly everything is as it should be. */
export function filledIn({ fields }: Checklist, chance: Chance, done = fields.length): Answers {
  const answers: Answers = {}
  // `done` cuts the form off after so many fields, headings included. With 3, the opening
  // checklist has answers for 102 and 103 only, because 101 is a heading. `options` defaults to an
  // empty list so that text fields fall through to their example.
  for (const { field_id, field_type, options = [], example } of fields.slice(0, done)) {
    // A checkbox draws for each option and drops it on a 0 out of 0 to 4, so its answer is a list
    // that may be empty. Other choices take the second option on a 0 out of 0 to 11, otherwise the
    // first. Checkboxes have to be tested first, as they have options, too, and would end up with
    // a single one.
    if (field_type === 'checkbox') answers[field_id] = options.filter(() => chance.below(5) > 0)
    else if (options.length) answers[field_id] = options[chance.below(12) === 0 ? 1 : 0]
    else if (example) answers[field_id] = example
  }
  // Fields without an answer are absent here, not present with an empty value.
  return answers
}
