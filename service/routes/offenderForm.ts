import { changedFields } from '../changes'
import { isOn, listOf } from '../../src/core/compare'
import { birthDays, readMoment } from '../../src/core/dates'
import { modules } from '../../src/core/modules'
import { flags, measures, texts } from '../../src/shared/registers/offenders/fields'
import { receiveForm, type Making } from '../received'
import { Refusal } from '../refusal'
import { chosenVenue, venueOfNew } from '../registers'
import type { Service, With } from '../server'
import type { SignedIn } from '../sessions'
import type { Store } from '../store'
import { enteredIn } from '../texts'
import { sentTime } from '../times'
import { storedOffender, type StoredOffender } from './offenders'
import { linkOffender } from './records/links'

type Sent = Record<string, unknown>

/** Forms send two lines of the address under other names than they get them. */
const lines = { address_2_usr: 'address_2usr', address_3_usr: 'address_3usr' }
/** Lists with the fields of their rows; one without a text says nothing. */
const lists = {
  tattoo: ['value', 'desc'],
  piercing: ['value', 'desc'],
  scar: ['value', 'desc'],
  form_identity: ['form_identity_usr', 'form_identity_refernce', 'form_identity_other'],
  offender_statement: ['offender_statement_usr', 'offender_statement_usr_comment'],
}

/** The lists of marks, with the fields that say whether somebody has any. */
const marks = { tattoo: 'tattoo_usr', piercing: 'piercing_usr', scar: 'scar_usr' } as const

const KNOWN = 3

const textOf = (value: unknown) => String(value ?? '').trim()

function rowsOf(value: unknown, fields: string[]): Record<string, string>[] {
  return listOf(value as Sent[])
    .map((row) => Object.fromEntries(fields.map((field) => [field, textOf(row?.[field])])))
    .filter((row) => Object.values(row).some(Boolean))
}

/** Reports say it as a moment, which has another day elsewhere. */
const birthIn = (sent: Sent) =>
  readMoment(textOf(sent.dob_usr).slice(0, 10).replaceAll('/', '-'))?.format('YYYY-MM-DD') ?? ''

/** What a report says is taken as it is: nobody could correct it there. */
function checkBirth(sent: Sent): void {
  const [birth, { min, max }] = [birthIn(sent), birthDays()]
  if (birth && (birth < min || birth > max)) throw new Refusal(422, 'Please correct the date of birth.')
}

/** The fields of the record that a request names; the others stay as they are. */
function recordOf(sent: Sent): Sent {
  const read = (fields: string[], value: (field: string) => unknown) =>
    fields.filter((field) => sent[field] !== undefined).map((field) => [field, value(field)])
  return Object.fromEntries([
    ...read([...texts, 'title_usr', 'eye_color_usr'], (field) => enteredIn(field, sent[field])),
    ...read(flags, (field) => Number(isOn(sent[field]))),
    ...read(measures, (field) => Number(sent[field]) || 0),
    ...read(['dob_usr'], () => birthIn(sent)),
    ...read(Object.keys(lists), (field) => rowsOf(sent[field], lists[field as keyof typeof lists])),
    ...Object.entries(lines)
      .filter(([, field]) => sent[field] !== undefined)
      .map(([kept, field]) => [kept, textOf(sent[field])]),
  ])
}

/** The columns that a request fills. */
function columnsOf(store: Store, user: SignedIn, sent: Sent, known?: StoredOffender) {
  const name = (field: string, before = '') => (sent[field] === undefined ? before : textOf(sent[field]))
  const key = (...fields: string[]) => {
    const field = fields.find((one) => sent[one] !== undefined)
    return field && (Number(sent[field]) || null)
  }
  const first_name = name('firstname_usr', known?.first_name)
  const last_name = name('lastname_usr', known?.last_name)
  return {
    first_name,
    last_name,
    middle_name: sent.middlename_usr === undefined ? undefined : textOf(sent.middlename_usr),
    type: first_name || last_name ? KNOWN : 0,
    gender: key('sex_usr'),
    ethnicity: key('ethnicity_usr', 'ethnicity'),
    height: key('height_type_usr', 'height_type_usrs'),
    build: key('weight_usr'),
    hair_colour: key('hair_color_usr'),
    facial_hair: key('facial_hair_usr'),
    venue_id: chosenVenue(store, user, sent.venues_usr, known?.venue_id),
    record: { ...JSON.parse(known?.record ?? '{}'), ...recordOf(sent) },
  }
}

/** Makes a record of an offender, from a form or a report. */
export const addOffender = (making: Making, store: Store, user: SignedIn, sent: Sent): number =>
  making.put(
    { ...columnsOf(store, user, sent), venue_id: venueOfNew(store, user, sent.venues_usr) },
    { org_id: user.organisation, created_by: user.id },
  )

export const changeOffender = (store: Store, user: SignedIn, known: StoredOffender, sent: Sent) =>
  store.update('offenders', known.id, {
    ...columnsOf(store, user, sent, known),
    updated: sentTime(new Date()),
  })

/** What somebody changed in the form of an offender, whose lists others may have changed since. */
function changedOffender({ record }: StoredOffender, input: Sent): Sent {
  const stored = JSON.parse(record) as Record<keyof typeof lists, Sent[] | undefined>
  const rows = Object.keys(marks) as (keyof typeof marks)[]
  const changed = changedFields(input, {
    ...Object.fromEntries(rows.map((list) => [list, rowsOf(stored[list], lists[list])])),
    // As forms send them.
    form_identity: listOf(stored.form_identity).map((paper) => ({ ...paper, offender_statement_usr: '0' })),
    offender_statement: listOf(stored.offender_statement),
  })
  // Whoever says that there are none speaks of those that they saw.
  for (const list of rows) if (listOf(changed[list] as Sent[]).length) changed[marks[list]] = 1
  return changed
}

/** Adding offenders and changing them. */
export default function routes(app: Service): void {
  const { store } = app

  app.post('/api/v1/insertoffender', async (request) => {
    const { user, input } = request
    return receiveForm(store, request, 'offenders', (making) => {
      user.must(modules.offender, 'add')
      checkBirth(input)
      const known = making.known ? storedOffender(store, user, making.known) : undefined
      const venue_id = venueOfNew(store, user, input.venues_usr)
      const columns = { ...columnsOf(store, user, input, known), venue_id }
      const newOffenderId = making.put(
        { ...columns, record: recordOf(input), updated: sentTime(new Date()) },
        { org_id: user.organisation, created_by: user.id },
      )
      linkOffender(store, user, [modules.offender, newOffenderId], input.linkedOffenderId)
      const message = 'Offender added successfully.'
      return { data: { newOffenderId, message, successMessage: message } }
    })
  })

  app.post<With<'id'>>('/api/v1/updateoffender/:id', async (request) =>
    receiveForm(store, request, 'offenders', (making) => {
      const { user, params, input } = request
      making.mustChange(user, modules.offender, Number(params.id))
      const known = storedOffender(store, user, params.id)
      if (!known) throw new Refusal(404, 'This offender no longer exists.')
      making.record = known.id
      const changed = changedOffender(known, input)
      checkBirth(changed)
      changeOffender(store, user, known, changed)
      linkOffender(store, user, [modules.offender, known.id], input.linkedOffenderId)
      return { data: 'Offender details updated successfully.' }
    }),
  )
}
