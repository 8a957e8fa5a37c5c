/*
 * Looks for a typed text in the records of many modules at once and answers with one flat list.
 * Places describe where to look: `find` gives the parts of a query and `describe`, where there is
 * one, words a row's description. `searchEverything` drops the places whose right the user lacks,
 * moves those of the current list to the front, then runs one query for each that is left. Which
 * single records somebody may see is up to the `where` clause of a place, since the right opens
 * only the module as a whole.
 */
import { modules } from '../../../src/core/modules'
import { typedText } from '../../../src/core/plainText'
import { joined, names, plates, withWords, type Clause } from '../../clauses'
import { offenderChoices } from '../../data/fixed/choices'
import { isAlert } from '../../data/messages/send'
import { withOffenderWords } from '../../data/offenders'
import { vehicleKinds } from '../../data/vehicles'
import { visibleIncidents, visibleVenues } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { incidentVenue, incidentWords, venueNames } from '../incidents/list'
import { fullName, NOW, plain } from '../../texts'
import { readText } from '../messages/detail'
import { toldBans } from '../records/bans'

/**
 * Rows keep further columns that their place selects, such as `gLat` and `gLng` of venues, because
 * they are spread into the answer whole.
 */
interface Found {
  /** As the client knows the module. */
  module: string
  id: number
  name: string
  /**
   * Stays null where the query finds none, as for a victim without a venue, unless the place is
   * formatted or has `describe`.
   */
  description: string
}

/** Where records of all modules are looked for. */
interface Place {
  module: string
  /** Who may look at them. */
  right: number
  /** The lists whose own records come first when somebody searches from there. */
  lists: string[]
  /** Its descriptions are formatted. */
  isFormatted?: boolean
  /**
   * `select` has to yield `id` and `name`. Only the values of `where` are bound, so the other
   * parts must not contain placeholders.
   */
  find(user: SignedIn, text: unknown): { select: string; from: string; where: Clause; order: string }
  /** Tells of a row more than its columns do. */
  describe?(user: SignedIn, row: Record<string, unknown>): string
}

/**
 * `more` brings no values, so it can't hold a placeholder. An OR in it needs brackets of its own,
 * or its second half would match records of other organisations.
 */
const ofOrganisation = (user: SignedIn, more = '1'): Clause => ({
  sql: `org_id = ? AND ${more}`,
  values: [user.organisation],
})

const both = (...clauses: Clause[]) => joined(clauses, ' AND ')

/**
 * Victims and witnesses share a table and a right, and only `kind` tells them apart. It is written
 * into the SQL itself, which its type limits to two words.
 */
const person = (kind: 'victim' | 'witness'): Place => ({
  module: kind,
  right: modules.victimWitness,
  lists: ['victimwitness'],
  find: (user, text) => ({
    select: `id, ${fullName} AS name, (SELECT name FROM venues WHERE id = venue_id) AS description`,
    from: 'people',
    where: both(
      ofOrganisation(user, `kind = '${kind}'`),
      withWords(text, [names('first_name'), names('last_name'), 'email']),
    ),
    order: 'last_name, first_name',
  }),
})

/**
 * Messages are bound to a reader by their copy, not by the organisation. One dated ahead, as
 * `planAhead` writes them, stays hidden until its time, and a draft is found by its sender alone.
 */
const message = (module: string, right: number, which: string): Place => ({
  module,
  right,
  lists: ['alertNotificatin'],
  find: (user, text) => ({
    select: `id, subject AS name, (SELECT ${fullName} FROM users WHERE id = sender_id) AS description`,
    from: 'messages',
    where: both(
      {
        sql: `${which} AND date <= ${NOW} AND (is_draft = 0 OR sender_id = ?) AND id IN (SELECT message_id FROM message_copies WHERE user_id = ? AND deleted = 0)`,
        values: [user.id, user.id],
      },
      withWords(text, ['subject', readText, ['sender_id', 'users', names(fullName)]]),
    ),
    order: 'date DESC',
  }),
})

/**
 * `kind` serves both as the module's name in the answer and as the value in the table, so the two
 * must stay the same word.
 */
const resource = (kind: string, right: number): Place => ({
  module: kind,
  right,
  lists: ['resources'],
  isFormatted: true,
  find: (user, text) => ({
    select: 'id, title AS name, detail AS description',
    from: 'resources',
    where: both(ofOrganisation(user, `kind = '${kind}'`), withWords(text, ['title', 'detail'])),
    order: 'title',
  }),
})

/**
 * Built anew for each search, as incidents and venues need the store to tell what is visible. The
 * order here is the order of the answer: sorting is stable, so a search from `resources` puts
 * document, link and faq first in this order, and the others follow as they stand.
 */
const places = (store: Store): Place[] => [
  {
    module: 'incident',
    right: modules.incidentReport,
    lists: ['incident', 'activitywall'],
    // In SQLite a null on either side of `||` makes the whole name null, and the answer then says
    // Unknown.
    find: (user, text) => ({
      select: `id, reference || ' ' || title AS name, ${venueNames} AS description`,
      from: 'incidents',
      where: both(
        visibleIncidents(store, user),
        withWords(text, [['type_id', 'types'], incidentVenue, incidentWords]),
      ),
      order: 'date DESC',
    }),
  },
  {
    module: 'offender',
    right: modules.offender,
    lists: ['offender'],
    // Selects no description, but the columns from which `describe` makes one.
    find: (user, text) => ({
      select: `id, ${fullName} AS name, gender, record ->> 'approximate_age_usr' AS age, record ->> 'char_notes_usr' AS notes, record ->> 'clothing_usr' AS clothing`,
      from: 'offenders',
      where: both(ofOrganisation(user), withOffenderWords(text)),
      order: 'updated DESC',
    }),
    // Many have no name.
    describe: (user, { id, name, gender, age, notes, clothing }) => {
      // An age of 40 reads "about 40". A gender without an entry or a missing age leaves a gap,
      // which the filter below takes out.
      const look = [offenderChoices.gender[gender as 1], age && `about ${String(age)}`]
      const bans = toldBans(store, user, Number(id))
      // Bans come first. Clothing helps out only where there is no name, which works because
      // `describe` gets the row before Unknown is filled in.
      return [...bans, look.filter(Boolean).join(', '), !name && clothing, notes].filter(Boolean).join(' · ')
    },
  },
  {
    module: 'vehicle',
    right: modules.vehicle,
    lists: ['vehicles'],
    // The table holds other kinds too, so the kind has to be asked for. Trimming removes the blank
    // that an empty colour or model leaves at the end.
    find: (user, text) => ({
      select: "id, plate AS name, trim(colour || ' ' || make || ' ' || model) AS description",
      from: 'vehicles',
      where: both(
        ofOrganisation(user, `kind = ${vehicleKinds.vehicle}`),
        withWords(text, [plates, 'make', 'model', 'colour', 'description']),
      ),
      order: 'updated DESC',
    }),
  },
  person('victim'),
  person('witness'),
  {
    module: 'staff',
    right: modules.staff,
    lists: ['staffdirectory'],
    find: (user, text) => ({
      select: `id, id AS id_usr, ${fullName} AS name, job AS description`,
      from: 'users',
      where: both(
        ofOrganisation(user, 'active = 1'),
        withWords(text, [names('first_name'), names('last_name'), 'job']),
      ),
      order: 'first_name, last_name',
    }),
  },
  {
    module: 'venue',
    right: modules.venuesManager,
    lists: ['venuedirectory'],
    find: (user, text) => ({
      select: 'id, name, city AS description, latitude AS gLat, longitude AS gLng',
      from: 'venues',
      where: both(
        visibleVenues(store, user),
        { sql: 'active = 1', values: [] },
        withWords(text, ['name', 'site_number', 'code', 'city']),
      ),
      order: 'name',
    }),
  },
  message('In-Mail', modules.inMail, "type = 'inmail'"),
  message('Notifications', modules.alertNotification, isAlert),
  message('comms', modules.comms, "type = 'comms'"),
  resource('document', modules.documentsLibrary),
  resource('link', modules.linksManager),
  resource('faq', modules.faqManager),
]

/** The first records of each module that fit a text. Those of the list that somebody searches from come first. */
export function searchEverything(store: Store, user: SignedIn, text: unknown, list = ''): Found[] {
  // Without this, an empty search would go on to query the places.
  if (!typedText(text)) return []
  return places(store)
    .filter(({ right }) => user.may(right, 'view'))
    .sort((one, other) => Number(other.lists.includes(list)) - Number(one.lists.includes(list)))
    .flatMap(({ module, isFormatted, find, describe }) => {
      const { select, from, where, order } = find(user, text)
      // The limit holds for each place by itself, so a module with many matches can't crowd out
      // the others.
      const rows = store.all<Omit<Found, 'module'>>(
        `SELECT ${select} FROM ${from} WHERE ${where.sql} ORDER BY ${order} LIMIT 8`,
        where.values,
      )
      // Later keys win: the name and description made here replace those of the row. Spreading
      // false or undefined adds nothing, so other descriptions stay as the query gave them.
      return rows.map((row) => ({
        module,
        ...row,
        name: row.name || 'Unknown',
        ...(isFormatted && { description: plain(row.description) }),
        ...(describe && { description: describe(user, { ...row }) }),
      }))
    })
}
