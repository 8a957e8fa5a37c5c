/*
 * Holds the kinds of note as plain data: each kind has an id, its wording and either flags or a
 * form of its own. `methodsFor` narrows the kinds to those that fit a module. `noteTitles` does
 * more than word a heading: `subjectOf` in `records.ts` refuses any module without a title there,
 * so an entry also opens a module to notes.
 */
import { modules } from '../../src/core/modules'
import type { CommsMethod } from '../../src/shared/notes/note'

/**
 * Keys are positions counted from 1, as text: `options('Yes', 'No')` gives "1" for Yes and "2" for
 * No. A label put in the middle shifts the keys of those behind it, so new ones belong at the end.
 */
const options = (...labels: string[]) => labels.map((label, index) => ({ keyval: String(index + 1), label }))

const policeForm = {
  title: 'Police',
  fields: [
    { field_id: 1, field_type: 'input', label: 'Log number' },
    { field_id: 2, field_type: 'radio', label: 'Did officers come?', options: options('Yes', 'No') },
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
      options: options('They will call back', 'They investigate', 'Closed by them'),
    },
    { field_id: 5, field_type: 'textarea', label: 'What they said' },
  ],
}

/**
 * Shared by the list and the filter in `methodsFor`, which must agree on the id.
 */
const floors = 217

/** The kinds of note, in the order in which they are offered. */
export const commsMethods: (CommsMethod & { id_comms: number })[] = [
  {
    id_comms: 1,
    name: 'Comment',
    button_name: 'Save comment',
    ...{ detail: 1, opt_with: 1, attachments: 1 },
  },
  { id_comms: 2, name: 'Phone call', button_name: 'Save call', ...{ detail: 1, opt_with: 1, duration: 1 } },
  {
    id_comms: 3,
    name: 'Follow-up',
    button_name: 'Save follow-up',
    ...{ detail: 1, opt_with: 1, deadline: 1, remind_me: 1 },
  },
  {
    id_comms: 4,
    name: 'Signed visit',
    button_name: 'Save visit',
    ...{ detail: 1, opt_with: 1, attachments: 1, duration: 1, digital_signature: 1 },
  },
  { id_comms: 5, name: 'Police contact', button_name: 'Save contact', online_form: policeForm },
  { id_comms: floors, name: 'Floor checked', button_name: 'Save floor', detail: 1 },
]

/** What stands above the form, by the modules whose records have notes. */
export const noteTitles: Record<number, string | undefined> = {
  [modules.incidentReport]: 'Note about this incident',
  [modules.offender]: 'Note about this offender',
  [modules.vehicle]: 'Note about this vehicle',
  [modules.victimWitness]: 'Note about this person',
  [modules.staff]: 'Note about this colleague',
  [modules.venuesManager]: 'Note about this venue',
  [modules.inMail]: 'Note about this message',
  [modules.taskCheckLists]: 'Note about this task',
  [modules.conferenceBridge]: 'Note about this conference',
}

/**
 * Only the kind with the id `floors` depends on the module: an incident report gets all six kinds,
 * a venue the first five. The order stays that of the list.
 */
export const methodsFor = (module: number) =>
  commsMethods.filter(({ id_comms }) => id_comms !== floors || module === modules.incidentReport)
