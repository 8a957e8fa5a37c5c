/*
 * Stores new victims and witnesses and changes known ones. Both routes run inside `receiveForm`
 * and let `columnsOf` sort the sent fields into columns, categories, a venue and a JSON record.
 * New people go through `making.put`, changes through `changePerson`, which merges them into what
 * is stored.
 */
import { changedFields } from '../changes'
import { modules } from '../../src/core/modules'
import { texts } from '../../src/shared/registers/victimsWitnesses/fields'
import { victimCategories } from '../data/fixed/choices'
import { nextPerson } from '../data/people'
import type { PicturedKind } from '../data/recordPictures'
import { receiveForm, type Making } from '../receivedForms'
import { Refusal } from '../refusal'
import { chosenVenue, idsOf, venueOfNew } from '../registers'
import type { Service, With } from '../server'
import type { SignedIn } from '../sessions'
import type { Store } from '../store'
import { enteredTexts } from '../texts'
import { sentTime } from '../times'
import { storedPerson, type PersonKind, type StoredPerson } from './people'

type Sent = Record<string, unknown>

/** The columns that a request fills; what it doesn't name stays as it is. */
function columnsOf(store: Store, user: SignedIn, sent: Sent, known?: StoredPerson) {
  // Three fields have columns of their own under other names; all the rest ends up in the JSON
  // record.
  const {
    firstname_usr: first_name,
    lastname_usr: last_name,
    email_usr: email,
    ...record
  } = enteredTexts(sent, texts)
  // Undefined means that the request didn't mention categories, which differs from an empty list.
  // Ids that aren't among the known categories are filtered out below.
  const categories = sent.category_usr === undefined ? undefined : idsOf(sent.category_usr)
  return {
    ...{ first_name, last_name, email, record },
    categories: categories?.filter((id) => victimCategories.some(({ id_uct }) => id_uct === id)),
    venue_id: chosenVenue(store, user, sent.venues_usr, known?.venue_id),
  }
}

/** Makes a record of a victim or witness, from a form or a report. */
export const addPerson = (
  making: Making,
  store: Store,
  user: SignedIn,
  kind: PersonKind,
  sent: Sent,
): number =>
  making.put(
    { kind, ...columnsOf(store, user, sent), venue_id: venueOfNew(store, user, sent.venues_usr) },
    { id: nextPerson(store), org_id: user.organisation, created_by: user.id },
  )

export function changePerson(store: Store, user: SignedIn, known: StoredPerson, sent: Sent): void {
  // The record is taken apart from the columns because it has to be merged: a stored `{a: 1, b:
  // 2}` with a sent `{b: 3}` becomes `{a: 1, b: 3}`. Writing only the sent part would lose `a`. No
  // right is checked here, so the caller does that first.
  const { record, ...columns } = columnsOf(store, user, sent, known)
  store.update('people', known.id, {
    ...columns,
    record: { ...JSON.parse(known.record), ...record },
    updated: sentTime(new Date()),
  })
}

/**
 * `insert` and `update` are the ends of the addresses; `pictures` is the kind under which
 * `record_pictures` files them.
 */
const kinds: [kind: PersonKind, insert: string, update: string, pictures: PicturedKind][] = [
  ['victim', 'insertvictims', 'updatevictims', 'Victims'],
  ['witness', 'insertwitness', 'updatewitness', 'Witness'],
]

/** Adding victims and witnesses, and changing them. */
export default function routes(app: Service): void {
  const { store } = app

  for (const [kind, insert, update, pictures] of kinds) {
    app.post(`/api/v1/${insert}`, async (request, reply) => {
      const { user, input } = request
      const id = receiveForm(store, request, 'people', (making) => {
        user.must(modules.victimWitness, 'add')
        // Looked up without the kind, since the earlier record may be of the other one.
        const known =
          making.known && store.one<StoredPerson>('SELECT * FROM people WHERE id = ?', [making.known])
        // Whoever was taken for a victim may be sent again as a witness.
        if (known) {
          // Both kinds share the numbers of one table, so pictures of either belong to this
          // person. Naming the two kinds spares pictures of other records that happen to have the
          // same number.
          const own = "record_id = ? AND kind IN ('Victims', 'Witness')"
          store.run(`UPDATE record_pictures SET kind = ? WHERE ${own}`, [pictures, known.id])
        }
        const venue_id = venueOfNew(store, user, input.venues_usr)
        // `venue_id` comes last to replace the one from `columnsOf`. With `kind` among the
        // columns, a known person can change from one kind to the other.
        const columns = { kind, ...columnsOf(store, user, input, known || undefined), venue_id }
        return making.put(
          { ...columns, updated: sentTime(new Date()) },
          { id: nextPerson(store), org_id: user.organisation, created_by: user.id },
        )
      })
      // The number alone, without a document around it.
      return reply.type('application/json').send(String(id))
    })

    app.post<With<'id'>>(`/api/v1/${update}/:id`, async (request) =>
      receiveForm(store, request, 'people', (making) => {
        const { user, params, input } = request
        const person = storedPerson(store, user, kind, params.id)
        if (!person) throw new Refusal(404, `This ${kind} no longer exists.`)
        // Has to come before `changePerson`, which writes straight away.
        making.mustChange(user, modules.victimWitness, person.id)
        // This route doesn't call `making.put`, so it names the record itself.
        making.record = person.id
        // Stored categories are parsed and given the name of the request's field, to match the
        // input. Whatever `changedFields` leaves out keeps its stored value.
        const category_usr = JSON.parse(person.categories) as number[]
        changePerson(store, user, person, changedFields(input, { category_usr }))
        return { data: person.id }
      }),
    )
  }
}
