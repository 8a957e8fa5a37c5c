/*
 * Defines the kinds of note, what the form of each asks, and the title above it for each module.
 * Screens are offered the list that methodsFor gives, and problemsOf looks up the sent type in
 * that same list, so what is offered and what is accepted can't drift apart. A module without a
 * title here has no notes at all, as subjectOf refuses it.
 */
import { modules } from '../../../src/core/modules'
import { options } from '../../data/fixed/checklists'

/**
 * Notes keep the label beside each answer, and noteDetail reads both from the note. Rewording a
 * label here therefore leaves stored answers as they were.
 */
const policeForm = {
  title: 'Police',
  fields: [
    { field_id: 1, field_type: 'input', label: 'Log number' },
    { field_id: 2, field_type: 'radio', label: 'Did officers attend?', options: options('Yes', 'No') },
    {
      field_id: 3,
      field_type: 'checkbox',
      label: 'Handed over',
      options: options('Camera footage', 'Statements', 'Goods'),
    },
    {
      field_id: 4,
      field_type: 'select',
      label: 'What happens next',
      options: options('They will call back', 'They are investigating', 'They have closed it'),
    },
    { field_id: 5, field_type: 'textarea', label: 'What they said' },
  ],
}

/** Offered for incidents only. */
const FLOOR_CHECKED = 217

/**
 * Each name becomes a key with the value 1 on its kind of note. Of these, problemsOf looks at
 * detail alone; durations and dates are checked whatever the kind.
 */
type Field =
  'detail' | 'opt_with' | 'attachments' | 'duration' | 'deadline' | 'remind_me' | 'digital_signature'

/** A kind of note with what its form asks. */
const method = (id_comms: number, name: string, button_name: string, ...fields: Field[]) => ({
  id_comms,
  name,
  button_name,
  ...(Object.fromEntries(fields.map((field) => [field, 1])) as Partial<Record<Field, 1>>),
})

/** The kinds of note, in the order in which they are offered. */
export const commsMethods = [
  method(1, 'Comment', 'Save comment', 'detail', 'opt_with', 'attachments'),
  method(2, 'Phone call', 'Save call', 'detail', 'opt_with', 'duration'),
  method(3, 'Follow-up', 'Save follow-up', 'detail', 'opt_with', 'deadline', 'remind_me'),
  method(
    4,
    'Signed visit',
    'Save visit',
    'detail',
    'opt_with',
    'attachments',
    'duration',
    'digital_signature',
  ),
  { ...method(5, 'Police contact', 'Save contact'), online_form: policeForm },
  method(FLOOR_CHECKED, 'Floor checked', 'Save note', 'detail'),
]

/** What stands above the form, by the modules whose records have notes. */
export const noteTitles: Record<number, string | undefined> = {
  [modules.incidentReport]: 'Note about this incident',
  [modules.offender]: 'Note about this offender',
  [modules.vehicle]: 'Note about this vehicle',
  [modules.Equipment]: 'Note about this equipment',
  [modules.victimWitness]: 'Note about this person',
  [modules.staff]: 'Note about this colleague',
  [modules.venuesManager]: 'Note about this venue',
  [modules.inMail]: 'Note about this message',
  [modules.taskCheckLists]: 'Note about this task',
  [modules.conferenceBridge]: 'Note about this conference',
}

/**
 * Sending type 217 for a vehicle is refused with "Please choose a type.", because problemsOf
 * searches this filtered list.
 */
export const methodsFor = (module: number) =>
  commsMethods.filter(({ id_comms }) => id_comms !== FLOOR_CHECKED || module === modules.incidentReport)
