/*
 * Lays down what a file of each importable sort may contain and how one of its rows becomes a
 * record. An entry joins a module, the columns that read cells into named values, and a save
 * function that takes those values together with the importer's store and user. Cells are read
 * before save runs, so save deals with typed values and refuses by throwing. Incidents go through
 * the same filing as reports, goods are attached to an existing incident, and the rest are
 * inserted under the user's organisation.
 */
import { modules } from '../../../src/core/modules'
import { typedText } from '../../../src/core/plainText'
import { incidentStatus, offenderChoices, productKinds, victimCategories } from '../../data/fixed/choices'
import { insertPerson } from '../../data/people'
import { Refusal } from '../../refusal'
import { incidentOf, mustEdit } from '../../rights'
import { keepTrail } from '../incidentChanges/trail'
import { UNSIGNED } from '../reports/corrections'
import { fileReport } from '../reports/receive'
import {
  column,
  count,
  email,
  moment,
  money,
  named,
  oneOf,
  required,
  text,
  venue,
  type Column,
  type Importer,
  type Row,
} from './column'

/**
 * The row is typed loosely here so that kinds with different columns fit into one record. A caller
 * must therefore hand save a row read with the columns of that same kind.
 */
export interface Kind {
  /** Whoever may add records of this module may import them. */
  module: number
  /**
   * The keys are the names under which save receives the values; the heading in the file is the
   * first argument of column.
   */
  columns: Record<string, Column>
  /** The columns that decide whether a record is refused although each of its cells can be read. */
  decidedBy: string[]
  save(importer: Importer, row: Record<string, unknown>): unknown
}

/**
 * Infers the row type from the columns, so a save function that asks for a field without a column
 * doesn't compile. That link is lost in the returned Kind, whose save is declared as a method and
 * so accepts the narrower parameter.
 */
function kind<Columns extends Record<string, Column>>(
  module: number,
  columns: Columns,
  save: (importer: Importer, row: Row<Columns>) => unknown,
  decidedBy: (keyof Columns & string)[] = [],
): Kind {
  return { module, columns, decidedBy, save: save }
}

/** Each is a report at a venue, as a device would send it. */
const incident = kind(
  modules.incidentReport,
  {
    date: required(column('Date', moment)),
    category: required(column('Category', named('categories'))),
    outcome: required(column('Outcome', named('outcomes'))),
    type: required(column('Type', named('types'))),
    venue: required(column('Venue', venue)),
    title: column('Title', text),
    description: column('Description', text),
  },
  ({ store, user }, { date, category, outcome, type, venue, title = '', description }) => {
    // Title falls back to an empty string, while a missing description sends null in place of a
    // comment object.
    fileReport(store, user, {
      insertType: 'submit',
      date: date.toISOString(),
      categoryID: category,
      outcomeID: outcome,
      typeId: type,
      locationType: '0',
      venueID: venue,
      report_title: title,
      comment: description ? { additionalComment: description } : null,
    })
  },
  ['category', 'outcome', 'type', 'venue'],
)

/** Goods of incidents that are there already. */
const stock = kind(
  modules.incidentReport,
  {
    reference: required(column('Incident Reference', text)),
    name: required(column('Product', text)),
    kind_id: required(column('Kind', oneOf(productKinds))),
    brand: column('Brand', text),
    code: column('Code', text),
    size: column('Size', text),
    area_id: column('Location', named('areas')),
    value: required(column('Unit Value', money)),
    quantity: required(column('Quantity', count)),
    recovered: column('Recovered', count),
    damaged: column('Damaged', count),
  },
  ({ store, user, changed }, { reference, ...product }) => {
    // The search keeps to the user's organisation, so an equal reference elsewhere is not matched.
    // The reference is taken out of the product, as it serves to find the incident and isn't
    // stored with the goods.
    const known = store.one<{ id: number }>('SELECT id FROM incidents WHERE org_id = ? AND reference = ?', [
      user.organisation,
      typedText(reference),
    ])
    const incident = incidentOf(store, user, known?.id)
    mustEdit(store, user, incident)
    const { quantity, recovered = 0, damaged = 0 } = product
    // Each count is held against the quantity on its own, not their sum: of 5 items, 5 recovered
    // and 5 damaged pass, while 6 recovered are refused. The zeros for missing counts serve this
    // comparison alone; the insert gets the product as it was read.
    if (Math.max(recovered, damaged) > quantity) {
      throw new Refusal(422, 'More were recovered or damaged than there were.')
    }
    store.insert('incident_products', { incident_id: incident.id, ...product })
    // Goods of a draft leave no mark in the trail. For other incidents the set shared by the rows
    // of a file lets the first row write the mark and later ones skip it; without a set, each row
    // writes.
    if (incident.status === incidentStatus.draft || changed?.has(incident.id)) return
    keepTrail(store, user, incident.id, 'report', UNSIGNED)
    changed?.add(incident.id)
  },
  ['reference', 'quantity', 'recovered', 'damaged'],
)

/** A new record belongs to whoever sent the file, and to their organisation. */
const add = ({ store, user }: Importer, table: string, record: object) =>
  store.insert(table, { ...record, org_id: user.organisation, created_by: user.id })

/**
 * Stored as the type when a first or last name is given. A middle name alone still leaves 0.
 */
const KNOWN = 3

const offender = kind(
  modules.offender,
  {
    first_name: column('First Name', text),
    middle_name: column('Middle Name', text),
    last_name: column('Last Name', text),
    gender: column('Gender', oneOf(offenderChoices.gender)),
    approximate_age_usr: column('Approximate Age', text),
    ethnicity: column('Ethnicity', oneOf(offenderChoices.ethnicity)),
    height: column('Height', oneOf(offenderChoices.height)),
    build: column('Build', oneOf(offenderChoices.build)),
    hair_colour: column('Hair Colour', oneOf(offenderChoices.haircolour)),
    category: column('Category', oneOf(offenderChoices.category)),
    venue_id: column('Venue', venue),
    char_notes_usr: column('Description', text),
  },
  (importer, { approximate_age_usr, char_notes_usr, ...offender }) => {
    // Age and description go into the nested record, the remaining values into columns of their
    // own.
    add(importer, 'offenders', {
      ...offender,
      type: offender.first_name || offender.last_name ? KNOWN : 0,
      record: { approximate_age_usr, char_notes_usr },
    })
  },
)

/**
 * Registrations are stored in capitals, so "ab12 cde" becomes "AB12 CDE".
 */
const vehicle = kind(
  modules.vehicle,
  {
    plate: required(column('Registration', (cell) => cell.toUpperCase())),
    make: column('Make', text),
    model: column('Model', text),
    colour: column('Colour', text),
    description: column('Description', text),
    venue_id: column('Venue', venue),
  },
  (importer, vehicle) => add(importer, 'vehicles', vehicle),
)

const categories = Object.fromEntries(victimCategories.map(({ id_uct, title_uct }) => [id_uct, title_uct]))

/** The names of the columns tell files of victims from those of witnesses. */
const people = (kindOfPerson: 'victim' | 'witness', title: string) =>
  kind(
    modules.victimWitness,
    {
      first_name: column(`${title} First Name`, text),
      last_name: column(`${title} Last Name`, text),
      email: column('Email', email),
      p_mob_usr: column('Mobile', typedText),
      category: column('Category', oneOf(categories)),
      venue_id: column('Venue', venue),
    },
    ({ store, user }, { p_mob_usr, category, ...person }) =>
      insertPerson(store, {
        ...person,
        kind: kindOfPerson,
        categories: category ? [category] : [],
        record: { p_mob_usr },
        org_id: user.organisation,
        created_by: user.id,
      }),
  )

/** What can be imported, by the word in its address. */
export const kinds: Record<string, Kind | undefined> = {
  incident,
  stock,
  offender,
  vehicle,
  victims: people('victim', 'Victim'),
  witnesses: people('witness', 'Witness'),
}
