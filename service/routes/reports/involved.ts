/*
 * Makes a NamedKind for people whom reports name, bound to one kind of person and to the place
 * where a report keeps them. Reading and putting back use the same member and list, while queries
 * are narrowed to that kind's rows in the shared people table.
 */
import { listOf } from '../../../src/core/compare'
import { modules } from '../../../src/core/modules'
import { pictureCount } from '../../data/recordPictures'
import { addPerson, changePerson } from '../peopleForm'
import { storedPerson, withTitles, type PersonKind } from '../people'
import { knownInjury } from './injuries'
import type { NamedEntry, NamedKind } from './named'

interface Category {
  id_uct: number | string
}

type Kept = Pick<NamedKind, 'member' | 'pictures' | 'fileModule'> & {
  /** What the report answers there, and the list beside it. */
  answer: string
  list: string
}

/** Victims or witnesses whom reports name. */
export const involved = (kind: PersonKind, { member, answer, list, ...pictures }: Kept): NamedKind => ({
  ...pictures,
  member,
  module: modules.victimWitness,
  table: 'people',
  rows: `kind = '${kind}'`,
  shown: `id AS id_usr, first_name AS firstname_usr, last_name AS lastname_usr, email AS email_usr,
    ${pictureCount(pictures.pictures, 'people.id')} AS images`,
  idName: 'id_usr',
  // Undefined when the report lacks this part, which withLinked takes as leave to fill it from the
  // links.
  of: (report) => (report[member] as Record<string, NamedEntry[]> | undefined)?.[list],
  // The old part is spread first to keep its other members. Callers put back only lists with
  // entries, so the answer can be 'yes' and the reason why not is cleared.
  put: (report, entries) => ({
    [member]: { ...(report[member] as object), [answer]: 'yes', whyNot: '', [list]: entries },
  }),
  known(store, { id_usr: id }, incident) {
    const person = store.one<{ categories: string }>('SELECT categories FROM people WHERE id = ?', [
      Number(id),
    ])
    return {
      ...(person && { categories: withTitles(person.categories) }),
      ...knownInjury(store, incident, id),
    }
  },
  insert(making, store, user, entry) {
    // These may have been chosen after the person was written down.
    const categories = listOf(entry.categories as Category[]).map(({ id_uct }) => id_uct)
    // Categories [{ id_uct: 3 }] become category_usr [3], which replaces any category_usr that the
    // entry had.
    return addPerson(making, store, user, kind, { ...entry, category_usr: categories })
  },
  correct(store, user, id, changes) {
    const person = storedPerson(store, user, kind, id)
    if (person) changePerson(store, user, person, changes)
  },
})
