/*
 * Lists victims and witnesses and answers with the details of one. Both kinds live in the table
 * `people` and get the same routes from one loop, which takes addresses, titles and picture kinds
 * from `kinds`. A list builds a clause without the kind, counts both kinds with it, and adds the
 * kind only for the page itself. Details look the person up by number, organisation and kind
 * before anything else is read.
 */
import { modules } from '../../src/core/modules'
import { names, withWords, type Clause } from '../clauses'
import { victimCategories } from '../data/fixed/choices'
import { linkedImages, pictureCount, type PicturedKind } from '../data/recordPictures'
import { Refusal } from '../refusal'
import {
  all,
  among,
  idsOf,
  neighbours,
  ownedBy,
  registerPage,
  searched,
  type OwnedList,
  type Search,
} from '../registers'
import { ofOrganisation } from '../rights'
import { originOf, type Service, type With } from '../server'
import type { SignedIn } from '../sessions'
import type { Store } from '../store'
import { linkedIncidents } from './records/links'

/**
 * These words are also the values of the column `kind`, and they form `my_victim` and
 * `victim_detail` in requests and answers.
 */
export type PersonKind = 'victim' | 'witness'

/** What the two kinds are called in addresses and answers. */
const kinds: Record<PersonKind, { title: string; list: string; details: string; pictures: PicturedKind }> = {
  victim: { title: 'Victim', list: 'ListVictims', details: 'GetVictimsDetails', pictures: 'Victims' },
  witness: { title: 'Witness', list: 'ListWitnesses', details: 'GetWitnessDetails', pictures: 'Witness' },
}

export interface StoredPerson {
  id: number
  kind: PersonKind
  venue_id: number | null
  updated: string
  /**
   * JSON: the ids of the categories, as `withTitles` and `inCategory` read them.
   */
  categories: string
  /**
   * JSON: the fields that have no column of their own.
   */
  record: string
}

/** A victim or witness of the person's organisation; nothing for others. */
export const storedPerson = (store: Store, user: SignedIn, kind: PersonKind, id: unknown) =>
  store.one<StoredPerson>('SELECT * FROM people WHERE id = ? AND org_id = ? AND kind = ?', [
    Number(id) || 0,
    user.organisation,
    kind,
  ])

/**
 * The kind only decides which pictures are counted; it doesn't restrict the rows, so a query needs
 * `ofKind` or a known number besides. Trimming removes the space that an empty first or last name
 * would leave in `fullname`.
 */
const rowOf = (kind: PersonKind) => `id AS id_usr, first_name AS firstname_usr, last_name AS lastname_usr,
  email AS email_usr, trim(first_name || ' ' || last_name) AS fullname, updated AS last_updated, categories,
  ${pictureCount(kinds[kind].pictures, 'people.id')} AS images`

const ofKind = (kind: PersonKind): Clause => ({ sql: 'kind = ?', values: [kind] })

/** Categories of victims and witnesses with their names. */
export const withTitles = (ids: string) =>
  victimCategories.filter(({ id_uct }) => (JSON.parse(ids) as number[]).includes(id_uct))

/** People who belong to one of the categories. */
function inCategory(sent: unknown): Clause {
  // One shared category is enough: somebody in 2 and 5 fits a search for 5 and 7. The clause names
  // `people.categories`, so it only works in queries on that table. Without ids it sets no
  // condition.
  const ids = idsOf(sent)
  const own = 'SELECT 1 FROM json_each(people.categories) WHERE value IN (SELECT value FROM json_each(?))'
  return ids.length ? { sql: `EXISTS (${own})`, values: [JSON.stringify(ids)] } : all()
}

/** Victims and witnesses: their lists, and all that is known of one. */
export default function routes(app: Service): void {
  const { store } = app

  for (const kind of Object.keys(kinds) as PersonKind[]) {
    const { title, list, details, pictures } = kinds[kind]

    // The shorter address has no `owner`, and the handler then adds no condition for one.
    for (const url of [`/api/v1/${list}`, `/api/v1/${list}/:owner/:id`]) {
      app.route<OwnedList>({
        method: ['GET', 'POST'],
        url,
        async handler(request, reply) {
          const { user, input, params } = request
          user.must(modules.victimWitness, 'view')
          const search: Search = input.search ?? {}
          // The kind is missing here so that the count below covers both.
          const fitting = all(
            ofOrganisation(user),
            searched(store, user, search, modules.victimWitness),
            inCategory(search.category),
            among('created_by', input.type === `my_${kind}` ? user.id : 0),
            withWords(search.name, [names('first_name'), names('last_name'), 'email']),
            params.owner ? ownedBy(store, user, params) : all(),
          )
          const counted = store.all<{ kind: PersonKind; rows: number }>(
            `SELECT kind, count(*) AS rows FROM people WHERE ${fitting.sql} GROUP BY kind`,
            fitting.values,
          )
          // A kind without hits has no group in the result, so zeros come first: three victims
          // alone give 3 and 0.
          const count = {
            victim: 0,
            witness: 0,
            ...Object.fromEntries(counted.map((one) => [one.kind, one.rows])),
          }
          // Only a search by name is refused when this kind has no hits. The refusal carries both
          // counts, so it still shows hits of the other kind.
          if (!count[kind] && search.name) {
            return reply.status(404).send({ error: `No matching ${title} found.`, count })
          }
          const page = registerPage<{ categories: string }>(store, request, {
            table: 'people',
            select: rowOf(kind),
            where: all(fitting, ofKind(kind)),
            total: count[kind],
          })
          const add_comm = Number(user.may(modules.comms, 'add'))
          // Replaces the JSON text of each row by the categories with their titles.
          const data = page.data.map((row) => ({ ...row, categories: withTitles(row.categories), add_comm }))
          return { ...page, data, count }
        },
      })
    }

    app.get<With<'id'>>(`/api/v1/${details}/:id`, async (request) => {
      const { user, params } = request
      // The kind is part of the lookup: the number of a witness finds nothing at the address for
      // victims.
      const person = storedPerson(store, user, kind, params.id)
      if (!person) throw new Refusal(404, `This ${kind} no longer exists.`)
      user.must(modules.victimWitness, 'view')
      const { id, venue_id, record } = person
      // Reads the person again under the names that lists use. The row has just been found, so it
      // can't be missing.
      const { categories, ...shown } = store.one<{ categories: string }>(
        `SELECT ${rowOf(kind)} FROM people WHERE id = ?`,
        [id],
      )!
      const add_comm = Number(user.may(modules.comms, 'open'))
      // Columns are spread after the JSON record and win over its fields. `id` becomes the venue's
      // number while `id_usr` stays the person's, and the neighbours are sought within the same
      // organisation and kind.
      return {
        data: {
          // The record of a person names their venue so.
          [`${kind}_detail`]: [{ ...JSON.parse(record), ...shown, id: venue_id, add_comm }],
          categories: withTitles(categories),
          incident: linkedIncidents(store, user, [modules.victimWitness, id]),
          linked_images: linkedImages(store, pictures, id, originOf(request)),
          link: neighbours(store, 'people', all(ofOrganisation(user), ofKind(kind)), person),
        },
      }
    })
  }
}
