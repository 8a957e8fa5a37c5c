/*
 * Collects the offenders, victims and witnesses of an incident and how they were hurt. Each kind
 * joins two sources: records linked to the incident, and people written down in the report alone,
 * whose id is missing or not positive. A kind that the person may not view gives an empty list.
 * The three lists are built before the injuries, which take their names from them and are left out
 * for people who are in none.
 */
import { isOn, listOf } from '../../../../src/core/compare'
import { modules } from '../../../../src/core/modules'
import type { IncidentPerson } from '../../../../src/shared/registers/incidents/details'
import { offenderChoices, offenderStatuses, policeActions, sanctions } from '../../../data/fixed/choices'
import { linkedIds } from '../../../data/links'
import { venuesOf, type StoredIncident } from '../../../rights'
import type { Store } from '../../../store'
import { bannedSince, bansOf, namedIn, type Ban, type SentBan } from '../../records/bans'
import type { DetailPart, OpenedIncident } from '../details'

/** Somebody whom a report names: by their record, or written down in the report alone. */
interface Named {
  id_usr?: number | string
  firstname_usr?: string
  middlename_usr?: string
  lastname_usr?: string
  email_usr?: string
  p_tph_usr?: string
  p_mob_usr?: string
  clothing_usr?: string
}

/** With what became of them there. */
interface NamedOffender extends Named, SentBan {
  offenderStatus?: number | string | null
  sanction?: { value: number | string; name: string } | ''
  description_san?: string
  sentenced?: unknown
  year?: number | string
  month?: number | string
  day?: number | string
}

/**
 * The first placeholder is the organisation, the others belong to linkedIds; `links` gives the
 * values in that order.
 */
const linkedTo = `org_id = ? AND id IN (${linkedIds})`
const links = ({ user, incident }: OpenedIncident, module: number) => [
  user.organisation,
  modules.incidentReport,
  incident.id,
  module,
]

/**
 * An id that is missing or no number becomes 0, which marks somebody without a record, as negative
 * ids do.
 */
const idOf = ({ id_usr }: Named) => Number(id_usr) || 0
/**
 * Empty parts are skipped: 'Ann', '' and 'Lee' give 'Ann Lee' with a single space.
 */
const nameOf = (...parts: unknown[]) => parts.filter(Boolean).join(' ')
const byKey = (choices: Record<number, string>, key: unknown) => choices[Number(key)] ?? ''

interface OffenderRow {
  id: number
  first_name: string
  middle_name: string
  last_name: string
  category: number | null
  gender: number | null
  /** JSON */
  record: string
  created: string
}

/** Whether one of some bans holds by now, and since when the first of them does. */
const banned = (days: (string | undefined)[]) => {
  // Undefined means that no ban holds, while an empty text is a ban without a known start. So
  // undefined, '' and '2024-03-05' give 1 and that day, and '' alone gives 1 and null.
  const begun = days.filter((day) => day !== undefined)
  return {
    is_currently_banned: Number(begun.length > 0),
    offenders_ban_from_date: begun.sort().find(Boolean) ?? null,
  }
}

/** Whether somebody is banned now where an incident happened, whichever report brought that about. */
function bannedThere(store: Store, incident: StoredIncident, offender: number) {
  const here = venuesOf(incident)
  // A ban counts here if it holds everywhere, came from this very incident, or came from one that
  // shares a venue with it.
  const holds = ({ isEverywhere, report }: Ban) =>
    isEverywhere || report.id === incident.id || venuesOf(report).some((venue) => here.includes(venue))
  return banned(
    bansOf(store, offender)
      .filter(holds)
      .map(({ since }) => since),
  )
}

function offendersOf(opened: OpenedIncident) {
  const { store, user, incident, report } = opened
  if (!user.may(modules.offender, 'view')) return []
  const { actionTaken } = (report.offender ?? {}) as { actionTaken?: Record<string, number | string> | '' }
  // Named people with a positive id serve to fill in the outcome of a linked record; without such
  // a record they are not listed.
  const named = namedIn<NamedOffender>(report)
  const rows = store.all<OffenderRow>(
    `SELECT * FROM offenders WHERE ${linkedTo} ORDER BY id`,
    links(opened, modules.offender),
  )

  const outcomeOf = (one: NamedOffender) => {
    const { sanction } = one
    const status = offenderStatuses.find(({ id_it }) => id_it === Number(one.offenderStatus))
    // actionTaken is keyed by the id as it was sent, and can be an empty text, which {} then
    // replaces.
    const action = policeActions.find(({ id }) => id === Number((actionTaken || {})[String(one.id_usr)]))
    // The fixed list's name wins over the one sent, which serves for a value that the list lacks.
    const result =
      sanction && (sanctions.find(({ value }) => value === Number(sanction.value)) ?? sanction).name
    // `sentenced` is left out when it is missing, null or empty, which keeps "not told" apart from
    // 0.
    return {
      fk_offender_status: status?.name_it ?? '',
      ...banned([bannedSince(one)]),
      police_action_taken: action?.name ?? '',
      ...((one.sentenced ?? '') !== '' && { sentenced: Number(isOn(one.sentenced)) }),
      term_year: Number(one.year) || 0,
      term_month: Number(one.month) || 0,
      term_days: Number(one.day) || 0,
      result_action_taken: [result, one.description_san].filter(Boolean).join(': '),
    }
  }
  return [
    ...rows.map(({ id, first_name, middle_name, last_name, category, gender, record, created }) => {
      const { address_usr, address_2_usr, address_3_usr, postcode_usr, dob_usr, p_mob_usr, clothing_usr } =
        JSON.parse(record)
      // The order of the spreads matters: bannedThere replaces the two ban fields of outcomeOf, so
      // bans from other reports count too. A record that the report does not name gets the outcome
      // of an empty object.
      return {
        ofndr_id: id,
        name: nameOf(first_name, middle_name, last_name),
        firstname_usr: first_name,
        middlename_usr: middle_name,
        lastname_usr: last_name,
        offender_category: byKey(offenderChoices.category, category),
        gender: byKey(offenderChoices.gender, gender),
        ...{
          address_usr,
          address_2_usr,
          address_3_usr,
          postcode_usr,
          dob_usr,
          clothing_usr,
          telephone_usr: p_mob_usr,
          time_added: created,
        },
        ...outcomeOf(named.find((one) => idOf(one) === id) ?? {}),
        ...bannedThere(store, incident, id),
      }
    }),
    ...named
      .filter((one) => idOf(one) <= 0)
      .map((one) => ({
        ofndr_id: idOf(one),
        name: nameOf(one.firstname_usr, one.middlename_usr, one.lastname_usr),
        firstname_usr: one.firstname_usr ?? '',
        lastname_usr: one.lastname_usr ?? '',
        clothing_usr: one.clothing_usr,
        ...outcomeOf(one),
      })),
  ]
}

interface PersonRow {
  id: number
  first_name: string
  last_name: string
  email: string
  /** JSON */
  record: string
}

/** Victims or witnesses, each under the name that their ids have. */
function peopleOf(
  opened: OpenedIncident,
  kind: 'victim' | 'witness',
  idName: 'id_victim' | 'id_wit',
  list: unknown,
) {
  if (!opened.user.may(modules.victimWitness, 'view')) return []
  // `kind` can stand in the text of the query because its type allows just two fixed words.
  const rows = opened.store.all<PersonRow>(
    `SELECT * FROM people WHERE kind = '${kind}' AND ${linkedTo} ORDER BY id`,
    links(opened, modules.victimWitness),
  )
  // Records and reports use the same names for telephone numbers, so both go through here. The
  // email is passed separately, because a record keeps it in a column.
  const told = (id: number, Name: string, { p_tph_usr, p_mob_usr }: Named, p_email = ''): IncidentPerson => ({
    [idName]: id,
    ...{ Name, p_tel: p_tph_usr ?? '', p_phone: p_mob_usr ?? '', p_email },
  })
  return [
    ...rows.map(({ id, first_name, last_name, email, record }) =>
      told(id, nameOf(first_name, last_name), JSON.parse(record), email),
    ),
    ...listOf(list as Named[])
      .filter((one) => one && idOf(one) <= 0)
      .map((one) => told(idOf(one), nameOf(one.firstname_usr, one.lastname_usr), one, one.email_usr)),
  ]
}

/** How people were hurt, told of those whom this person may look at. */
const injuriesOf = ({ store, incident }: OpenedIncident, names: Map<number, string>) =>
  store
    .all<{ person_id: number; answers: string }>(
      'SELECT person_id, answers FROM incident_injuries WHERE incident_id = ? ORDER BY person_id',
      [incident.id],
    )
    .filter(({ person_id }) => names.has(person_id))
    .map(({ person_id, answers }) => ({ ...JSON.parse(answers), Name: names.get(person_id) }))

/** Who was involved, as far as somebody may look at such people. */
const people: DetailPart = (opened) => {
  const { victim, Witness } = opened.report as Record<string, Record<string, unknown> | undefined>
  const linked_offenders = offendersOf(opened)
  const linked_victim = peopleOf(opened, 'victim', 'id_victim', victim?.victimDetails)
  const linked_witness = peopleOf(opened, 'witness', 'id_wit', Witness?.witnesses)
  // Of id_victim and id_wit, a person has just the one that peopleOf set. Somebody hidden for want
  // of a right is missing here, and so are their injuries.
  const names = new Map<number, string>([
    ...linked_offenders.map(({ ofndr_id, name }) => [ofndr_id, name] as const),
    ...[...linked_victim, ...linked_witness].map(
      (person) => [Number(person.id_victim ?? person.id_wit), String(person.Name)] as const,
    ),
  ])
  return { linked_offenders, linked_victim, linked_witness, injury: injuriesOf(opened, names) }
}
export default people
