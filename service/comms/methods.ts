import { modules } from '../../src/core/modules'
import type { CommsMethod } from '../../src/shared/notes/note'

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

const floors = 217

/** The kinds of note, in the order in which they are offered. */
export const commsMethods: (CommsMethod & { id_comms: number })[] = [
  {
    id_comms: 1,
    name: 'Comment',
    button_name: 'Add comment',
    ...{ detail: 1, opt_with: 1, attachments: 1 },
  },
  { id_comms: 2, name: 'Phone call', button_name: 'Add call', ...{ detail: 1, opt_with: 1, duration: 1 } },
  {
    id_comms: 3,
    name: 'Follow-up',
    button_name: 'Add follow-up',
    ...{ detail: 1, opt_with: 1, deadline: 1, remind_me: 1 },
  },
  {
    id_comms: 4,
    name: 'Signed visit',
    button_name: 'Add visit',
    ...{ detail: 1, opt_with: 1, attachments: 1, duration: 1, digital_signature: 1 },
  },
  { id_comms: 5, name: 'Police contact', button_name: 'Add contact', online_form: policeForm },
  { id_comms: floors, name: 'Floor checked', button_name: 'Add floor', detail: 1 },
]

/** What stands above the form, by the modules whose records have notes. */
export const noteTitles: Record<number, string | undefined> = {
  [modules.incidentReport]: 'New note about this incident',
  [modules.offender]: 'New note about this offender',
  [modules.vehicle]: 'New note about this vehicle',
  [modules.victimWitness]: 'New note about this person',
  [modules.staff]: 'New note about this colleague',
  [modules.venuesManager]: 'New note about this venue',
  [modules.inMail]: 'New note about this message',
  [modules.taskCheckLists]: 'New note about this task',
  [modules.conferenceBridge]: 'New note about this conference',
}

export const methodsFor = (module: number) =>
  commsMethods.filter(({ id_comms }) => id_comms !== floors || module === modules.incidentReport)
