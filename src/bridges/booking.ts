/*
 * Describes the form that books a conference and turns what was entered into the task that the
 * server stores. Moments are kept as local text such as "2027-01-31T23:45" and parsed when they
 * are compared, moved or sent. The lists to choose from are loaded by the preparation step and
 * read when the sections are built, so preparation has to finish before the sections can offer
 * them. Inserting sends the booking, passes on the server's message and returns the new id.
 */
import { constanObject } from '@/core/addresses'
import { present } from '@/core/clock'
import { pickedTime, readMoment } from '@/core/dates'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { staffOnLevel } from '@/shared/directory/pickers/staffByLevel'
import { staffService } from '@/shared/directory/staff'
import type { Problems } from '@/shared/forms/form'
import type { Choice } from '@/shared/forms/recordForm/fields'
import type { RecordKind } from '@/shared/forms/recordForm/recordForm'

export interface BookingFields {
  /** "2027-01-31T23:45" */
  start: string
  end: string
  title: string
  description: string
  /**
   * "1" for low to "3" for high, or an empty string while nothing is chosen, which is sent as 0.
   */
  priority: Id
  type: Id
  template: Id
  /** The access level of those who take part. */
  level: Id
  number: string
  code: string
  name: string
  greeting: string
  /**
   * 1 or 0, matching the ids of the Yes and No buttons.
   */
  recorded: Id
}

/** In minutes. */
export const USUAL_LENGTH = 30
/**
 * The same shape as the start and end fields, so a formatted moment can go straight back into the
 * form.
 */
const FORM = 'YYYY-MM-DDTHH:mm'

/** Nothing without a day or a time. */
const read = (moment: string) => (/^\d.*T\d/.test(moment) ? readMoment(moment) : undefined)

/** The moment some minutes later, which may lie on another day; nothing where there is none. */
export const later = (moment: string, minutes: number): string =>
  read(moment)?.add(minutes, 'minute').format(FORM) ?? ''

/** In minutes; nothing unless it begins and ends after that. */
export function lengthOf({ start, end }: Pick<BookingFields, 'start' | 'end'>): number | undefined {
  // From 23:45 to 00:15 on the next day gives 30. A missing moment, an equal one or an end before
  // the start gives undefined, not zero or a negative length.
  const [begins, ends] = [start, end].map(read)
  return begins && ends?.isAfter(begins) ? ends.diff(begins, 'minute') : undefined
}

/**
 * Splits "2027-01-31T23:45" into "2027-01-31" and "23:45". The cast relies on the T being there;
 * without it the time would be undefined.
 */
const apart = (moment: string) => moment.split('T') as [day: string, time: string]

const MINUTE = 60_000
/** The next half hour. */
function soon(): string {
  // Half an hour in milliseconds, 30 × 60,000 = 1,800,000. Dividing by it, rounding up and
  // multiplying again moves 14:01 on to 14:30, while exactly 14:30 stays as it is.
  const halfHour = USUAL_LENGTH * MINUTE
  return readMoment(Math.ceil(present().getTime() / halfHour) * halfHour)!.format(FORM)
}

/**
 * A missing start and a missing end are reported separately. The order is compared only when both
 * can be read, so an end isn't blamed for a start that is still empty; equal moments count as a
 * wrong order.
 */
function check({ start, end }: BookingFields): Problems {
  const [begins, ends] = [start, end].map(read)
  return {
    start: begins ? undefined : 'Say when the conference begins.',
    end: !ends
      ? 'Say when the conference ends.'
      : begins && !ends.isAfter(begins)
        ? 'The conference must end after it begins.'
        : undefined,
  }
}

/** What servers expect of every task, and what no conference has. */
const unused = Object.fromEntries(
  [
    'tcl_send_to',
    'tcl_categories',
    'tcl_levels',
    'tcl_organisation',
    'tcl_venue',
    'tcl_zone',
    'tcl_region',
    'assigned_to',
    'tcl_task_occurrence',
    'tcl_mandatory',
    'tcl_mandatory_period',
    'tcl_enable_comm_notes',
    'tcl_enable_status',
    'tcl_available_statuses',
    'tcl_link_to_module',
    'tcl_digital_signature',
    'tcl_online_form',
    'country',
    'conf_access_level',
  ].map((name) => [name, 0]),
)

/**
 * An answer without data counts as an empty list, so the callers can map over it without a check.
 */
const get = async <Row>(url: string, type: number) =>
  (await webRequestObject.postRequest<{ data?: Row[] }>('GET', url, null, type)).data ?? []

/** The form that books a conference; `told` hears what the server says once it is booked. */
export function bookingForm(told: (text: string) => void): RecordKind<BookingFields> {
  // Belongs to this one form. The preparation replaces the arrays, so whoever reads them must go
  // through this object and not hold on to an array from before.
  const choices: Record<'types' | 'templates' | 'levels', Choice[]> = { types: [], templates: [], levels: [] }
  return {
    role: 'conferenceBridge',
    name: 'conference',
    titles: { add: 'Book conference', edit: '' },
    saved: { added: '', changed: '' },
    async prepare() {
      // The three requests run side by side. If one fails the preparation fails as a whole, before
      // any of the lists has been changed.
      const [types, templates, levels] = await Promise.all([
        get<{ id_it: Id; name_it: string }>(constanObject.CommsTaskTypes, WebRequestType.CommsTaskTypes),
        get<{ task_type: Id; name: string }>(constanObject.GetTemplate, WebRequestType.GetTemplate),
        staffService.getStaffAccessLevels(),
      ])
      choices.types = types.map(({ id_it, name_it }) => ({ id: id_it, label: name_it }))
      // A template is identified by its task type here, and that is the value sent as the
      // template's id.
      choices.templates = templates.map(({ task_type, name }) => ({ id: task_type, label: name }))
      choices.levels = levels.map(({ id_ulv, level_ulv }) => ({ id: id_ulv, label: level_ulv }))
    },
    blank() {
      // Taken once, so that the end is counted from the very same start: 23:30 leads to 00:00 on
      // the next day.
      const start = soon()
      return {
        start,
        end: later(start, USUAL_LENGTH),
        title: '',
        description: '',
        priority: '',
        type: '',
        template: '',
        level: '',
        number: '',
        code: '',
        name: '',
        greeting: '',
        recorded: 0,
      }
    },
    // A function and not a fixed list, because the options have to be read after the preparation
    // has put the loaded lists in place.
    sections: () => [
      {
        fields: [
          { name: 'title', label: 'Title', required: true, wide: true },
          { name: 'start', label: 'Begins' },
          { name: 'end', label: 'Ends' },
          { name: 'level', label: 'Who takes part', as: 'choice', options: choices.levels, wide: true },
          { name: 'description', label: 'Description', as: 'lines' },
        ],
      },
      {
        title: 'Dialling in',
        fields: [
          { name: 'number', label: 'Conference number', as: 'phone' },
          { name: 'code', label: 'Access code' },
          { name: 'name', label: 'Friendly name' },
          { name: 'greeting', label: 'Voice greeting' },
          {
            name: 'recorded',
            label: 'Record the call',
            as: 'buttons',
            options: [
              { id: 1, label: 'Yes' },
              { id: 0, label: 'No' },
            ],
          },
        ],
      },
      {
        title: 'Kind',
        fields: [
          {
            name: 'priority',
            label: 'Priority',
            as: 'buttons',
            options: ['Low', 'Medium', 'High'].map((label, index) => ({ id: String(index + 1), label })),
            wide: true,
          },
          { name: 'type', label: 'Type', as: 'choice', options: choices.types },
          { name: 'template', label: 'Template', as: 'choice', options: choices.templates },
        ],
      },
    ],
    check,
    // The zeros for unused fields come first and the values in `sent` last, so the latter win over
    // any field of the same name. Choices left empty go out as 0. Where a level was chosen, its
    // staff are looked up before the booking is sent, so a failed lookup means that nothing is
    // booked.
    async insert(entered, sent) {
      const { msg, data } = await webRequestObject.postRequest<{ msg: string; data: Id }>(
        'POST',
        constanObject.AddconferenceBridge,
        {
          ...unused,
          date_task: pickedTime(...apart(entered.start)),
          date_deadline: pickedTime(...apart(entered.end)),
          priority_task: entered.priority || 0,
          title_task: entered.title.trim(),
          tcl_task_type: entered.type || 0,
          tasktype: entered.type || 0,
          template_id: entered.template || 0,
          friendly_name: entered.name,
          voice_greeting: entered.greeting,
          conference_number: entered.number,
          conference_access_code: entered.code,
          record: entered.recorded,
          data_type: 2,
          description_task: entered.description,
          s_flag: 1,
          assiend_staff: entered.level ? await staffOnLevel(entered.level) : '',
          ...sent,
        },
        WebRequestType.AddconferenceBridge,
      )
      // Reached only once the request has succeeded; a failure leaves through the rejected promise
      // and nothing is told.
      told(msg)
      return data
    },
  }
}
