/*
 * Turns the fields of an offender form or report into columns of `offenders` and a JSON `record`,
 * and stores them as a new or a changed offender. `columnsOf` does this mapping for every way in.
 * Both routes work inside `receiveForm` and check rights and the date of birth before they write.
 * A change is first reduced by `changedOffender` and then merged over the stored record by
 * `changeOffender`; links to other offenders come last, as they need the offender's id.
 */
import { changedFields } from '../changes'
import { isOn, listOf } from '../../src/core/compare'
import { birthDays, readMoment } from '../../src/core/dates'
import { modules } from '../../src/core/modules'
import { filledWith } from '../../src/shared/forms/recordForm/fields'
import { choices, flags, lists, marks, measures, texts } from '../../src/shared/registers/offenders/fields'
import { receiveForm, type Making } from '../receivedForms'
import { Refusal } from '../refusal'
import { chosenVenue, venueOfNew } from '../registers'
import type { Service, With } from '../server'
import type { SignedIn } from '../sessions'
import type { Store } from '../store'
import { enteredTexts, textOf } from '../texts'
import { sentTime } from '../times'
import { storedOffender, type StoredOffender } from './offenders'
import { linkOffender } from './records/links'

type Sent = Record<string, unknown>

/**
 * The `type` of an offender who has a first or a last name; without either, `columnsOf` stores 0.
 */
const KNOWN = 3

/**
 * Keeps just the given fields of each row, as texts, and drops rows in which all of these are
 * empty. Stored lists pass through here too in `changedOffender`, so that both sides have the same
 * shape.
 */
function rowsOf(value: unknown, fields: readonly string[]): Record<string, string>[] {
  return listOf(value as Sent[])
    .map((row) => Object.fromEntries(fields.map((field) => [field, textOf(row?.[field])])))
    .filter((row) => Object.values(row).some(Boolean))
}

/** Reports say it as a moment, which has another day elsewhere. */
const birthIn = (sent: Sent) =>
  readMoment(textOf(sent.dob_usr).slice(0, 10).replaceAll('/', '-'))?.format('YYYY-MM-DD') ?? ''

/** What a report says is taken as it is: nobody could correct it there. */
function checkBirth(sent: Sent): void {
  // The dates are compared as texts, which follows the calendar only while all of them are written
  // as YYYY-MM-DD. An empty date passes.
  const [birth, { min, max }] = [birthIn(sent), birthDays()]
  if (birth && (birth < min || birth > max)) throw new Refusal(422, 'Please correct the date of birth.')
}

/** The columns that a request fills; what it doesn't name stays as it is. */
function columnsOf(store: Store, user: SignedIn, sent: Sent, known?: StoredOffender) {
  // Ids: an empty list says that nothing was chosen, where it would be refused as a text.
  const {
    sex_usr,
    ethnicity_usr = sent.ethnicity,
    height_type_usr = sent.height_type_usrs,
    weight_usr,
    hair_color_usr,
    facial_hair_usr,
    ...others
  } = sent
  // The stored names stand in for those that weren't sent, because `type` depends on both. If only
  // an empty last name comes in for a stored "Ann", the first name stays and `type` remains 3. The
  // other texts go into the record.
  const {
    firstname_usr: first_name = known?.first_name ?? '',
    lastname_usr: last_name = known?.last_name ?? '',
    middlename_usr: middle_name,
    ...record
  } = enteredTexts(others, [...texts, ...choices])
  // Undefined means that the field wasn't sent and has to stay so. "4" becomes 4, while an empty
  // text, an empty list and 0 become null.
  const key = (value: unknown) => (value === undefined ? undefined : Number(value) || null)
  // Gives pairs only for fields that were sent; a pair for a missing one would overwrite its
  // stored value in the merge of `changeOffender`.
  const read = (fields: readonly string[], value: (field: string) => unknown) =>
    fields.filter((field) => sent[field] !== undefined).map((field) => [field, value(field)])
  // The converted values are spread after the texts, so they win where a name occurs in both. A
  // measure that is no number is stored as 0.
  return {
    ...{ first_name, last_name, middle_name },
    type: first_name || last_name ? KNOWN : 0,
    gender: key(sex_usr),
    ethnicity: key(ethnicity_usr),
    height: key(height_type_usr),
    build: key(weight_usr),
    hair_colour: key(hair_color_usr),
    facial_hair: key(facial_hair_usr),
    venue_id: chosenVenue(store, user, sent.venues_usr, known?.venue_id),
    record: {
      ...record,
      ...Object.fromEntries([
        ...read(['dob_usr'], () => birthIn(sent)),
        ...read(flags, (field) => Number(isOn(sent[field]))),
        ...read(measures, (field) => Number(sent[field]) || 0),
        ...Object.entries(lists).flatMap(([list, fields]) => read([list], () => rowsOf(sent[list], fields))),
      ]),
    },
  }
}

/** Makes a record of an offender, from a form or a report. */
export const addOffender = (making: Making, store: Store, user: SignedIn, sent: Sent): number =>
  making.put(
    { ...columnsOf(store, user, sent), venue_id: venueOfNew(store, user, sent.venues_usr) },
    { org_id: user.organisation, created_by: user.id },
  )

export function changeOffender(store: Store, user: SignedIn, known: StoredOffender, sent: Sent): void {
  const { record, ...columns } = columnsOf(store, user, sent, known)
  // The merge goes one level deep: stored `{a: 1, b: 2}` with `{b: 3}` gives `{a: 1, b: 3}`, and a
  // list that is sent replaces the stored one as a whole. Writing `record` alone would lose the
  // fields that weren't sent.
  store.update('offenders', known.id, {
    ...columns,
    record: { ...JSON.parse(known.record), ...record },
    updated: sentTime(new Date()),
  })
}

/** What somebody changed in the form of an offender, whose lists others may have changed since. */
function changedOffender({ record }: StoredOffender, input: Sent): Sent {
  // Any of the lists may be missing from a stored record, hence the `listOf` around them below.
  const stored = JSON.parse(record) as Partial<Record<keyof typeof lists, Sent[]>>
  const changed = changedFields(input, {
    ...filledWith(marks, (list) => rowsOf(stored[list], lists[list])),
    // As forms send them.
    form_identity: listOf(stored.form_identity).map((paper) => ({ ...paper, offender_statement_usr: '0' })),
    offender_statement: listOf(stored.offender_statement),
  })
  // Whoever says that there are none speaks of those that they saw.
  for (const list of marks) if (listOf(changed[list] as Sent[]).length) changed[`${list}_usr`] = 1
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
      // When this form has already made a record, its stored names fill in for those that the
      // request leaves out.
      const known = making.known ? storedOffender(store, user, making.known) : undefined
      const venue_id = venueOfNew(store, user, input.venues_usr)
      // `venue_id` has to come after the spread, to replace the venue that `columnsOf` chose.
      const columns = { ...columnsOf(store, user, input, known), venue_id }
      const newOffenderId = making.put(
        { ...columns, updated: sentTime(new Date()) },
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
      // The right to change is settled before the offender is looked up.
      making.mustChange(user, modules.offender, Number(params.id))
      const known = storedOffender(store, user, params.id)
      if (!known) throw new Refusal(404, 'This offender no longer exists.')
      // Nothing is put through `making` in this route, so the record is named to it by hand.
      making.record = known.id
      const changed = changedOffender(known, input)
      // Looks at the reduced input, since that is what gets stored; a refusal here leaves the
      // offender and the links untouched.
      checkBirth(changed)
      changeOffender(store, user, known, changed)
      linkOffender(store, user, [modules.offender, known.id], input.linkedOffenderId)
      return { data: 'Offender details updated successfully.' }
    }),
  )
}
