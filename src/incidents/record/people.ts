/*
 * Turns the people of an incident record into linked records that lists can show, in three groups:
 * offenders, victims and witnesses. Rights are applied here: whoever may not see a kind of people
 * gets an empty group, not an error. The count is taken from the same groups, so it never tells of
 * people who are held back.
 */
import { address, constanObject } from '@/core/addresses'
import { isOn, listOf } from '@/core/compare'
import { friendlyTime } from '@/core/dates'
import { label } from '@/core/labels'
import { modules } from '@/core/modules'
import { can } from '@/core/rights'
import type {
  IncidentDetailRecord,
  IncidentOffender,
  IncidentPerson,
} from '@/shared/registers/incidents/details'
import { banOf, clothingOf, offenderName } from '@/shared/registers/incidents/told/offenders'
import { entered, joined, type LinkedRecord } from '@/shared/records/record'
import { words } from './texts'

export const offenderPicture = ({ ofndr_id }: IncidentOffender) =>
  address(constanObject.offenderImageBaseUrl, ofndr_id, 'profile_pic')

/** The people of an incident, as far as somebody may look at such people. */
export function peopleOf({ incident_details, ...record }: IncidentDetailRecord) {
  const incident = incident_details.inc_id
  const seesPeople = can('victimWitness')

  // Offenders have a right of their own, apart from the one for victims and witnesses, so somebody
  // may see one kind and not the other.
  const offenders = listOf(can('offender') ? record.linked_offenders : []).map((offender): LinkedRecord => ({
    module: modules.offender,
    id: offender.ofndr_id,
    incident,
    title: offenderName(offender),
    text: joined(
      ' · ',
      ...[offender.gender, offender.offender_category, offender.fk_offender_status],
      clothingOf(offender),
    ),
    picture: offenderPicture(offender),
    isPerson: true,
    ...(isOn(offender.is_currently_banned) && {
      state: banOf(offender, words, friendlyTime),
      tone: 'danger',
    }),
  }))

  // Victims and witnesses come in the same shape, so one function serves both. The first call
  // fixes the module and the picture address, the second takes the person.
  const person =
    (module: number | string, images: string) =>
    ({ id_victim, id_wit, Name, p_tel, p_phone, p_email }: IncidentPerson): LinkedRecord => {
      const id = id_victim ?? id_wit ?? ''
      // The marks stand before what was entered, and empty entries drop out: a phone 555 and a
      // mobile 777 without an email give “T: 555 · M: 777”.
      const told = Object.entries({ T: p_tel, M: p_phone, E: p_email })
      return {
        ...{ module, id, incident, isPerson: true },
        title: entered(Name) ?? label('incident', 2400, 'Unknown'),
        text: told
          .filter(([, value]) => entered(value))
          .map(([mark, value]) => `${mark}: ${value}`)
          .join(' · '),
        picture: address(images, id, 'profile_pic'),
      }
    }
  const victim = person(modules.victimWitness, constanObject.VICTIME_IMAGE)
  // Both kinds share one module number. The added letter keeps a witness apart from a victim with
  // the same id.
  const witness = person(`${modules.victimWitness}w`, constanObject.WITNESS_IMAGE)
  return {
    offenders,
    victims: listOf(seesPeople ? record.linked_victim : []).map(victim),
    witnesses: listOf(seesPeople ? record.linked_witness : []).map(witness),
  }
}

/**
 * Two offenders, one victim and no witness make 3. For somebody without the right to see victims
 * and witnesses the same record gives 2.
 */
export const countPeople = (record: IncidentDetailRecord) =>
  Object.values(peopleOf(record)).reduce((sum, people) => sum + people.length, 0)
