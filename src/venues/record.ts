/*
 * Turns a loaded venue into what the shared record screen shows: title, facts, pictures and
 * sections. Facts are built from the venue's own fields first, then its organisations and the
 * additional details. Linked incidents, offenders, vehicles, victims and witnesses become links of
 * one common shape, so that they can stand together in sections. Labels come by number, each with
 * a usual wording beside it.
 */
import { symRoundedStorefront } from '@quasar/extras/material-symbols-rounded'
import { listOf, same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { incidentLink, offenderLink, vehicleLink, type LinkedPerson } from '@/shared/records/links'
import {
  entered,
  filled,
  fullName,
  type Fact,
  type LinkedRecord,
  type RecordScreen,
} from '@/shared/records/record'
import type { Sector } from '@/shared/search/location/locations'
import { loadVenue, type Venue, type VenueDetail } from './requests'
import { venueText } from './texts'

/** The names of all sectors of a venue; its record names only the first. */
function sectorsOf({ sector_array, sector_title }: Venue): string | undefined {
  const known = configuration.get<Sector[]>('venueSectors') ?? []
  // Ids are matched with same, and one that the configuration does not know leaves undefined in
  // the list.
  const names = listOf(sector_array).map(
    (id) => known.find(({ sector_id }) => same(sector_id, id))?.sector_title,
  )
  // All names or none: ids 3 and 5 give "Retail, Food" if both are known, but if 5 is not, the
  // venue's single title is used. The length is asked first because every is true of an empty
  // list.
  return names.length && names.every(Boolean) ? names.join(', ') : entered(sector_title)
}

function factsOf(venue: Venue): Fact[] {
  // A prefix makes the value a link: "tel:" and 555 give tel:555. Without a prefix or a value
  // there is none.
  const fact = (id: number, usual: string, value: unknown, by = ''): Fact => ({
    label: venueText(id, usual),
    value: entered(value),
    href: by && entered(value) && by + entered(value),
    missing: 'Not supplied',
  })
  // The city is left out when empty; the other lines stay and carry the wording for a missing
  // value.
  return [
    { ...fact(6, 'Telephone', venue.telephone, 'tel:'), full: true },
    { ...fact(0, 'E-mail', venue.email_venue, 'mailto:'), full: true },
    fact(2168, 'Address', venue.address),
    fact(2169, 'Address line 2', venue.address2),
    fact(2170, 'Address line 3', venue.address3),
    ...(venue.city ? [fact(10, 'City', venue.city)] : []),
    fact(5, 'Postcode', venue.postcode),
    fact(11, 'County', venue.county),
    fact(14, 'Zone', venue.zone_vns),
    fact(12, 'Region', venue.name_rgs),
    fact(15, 'Country', venue.name_cnt),
    fact(2, 'Site code', venue.venue_code),
    fact(2163, 'Site number', venue.venue_site_number),
    fact(4, 'Category', venue.category_venuectg),
    fact(31, 'Sectors', sectorsOf(venue)),
  ]
}

/**
 * Takes module and state first and returns the function for one person, so that victims and
 * witnesses can share it in a map.
 */
const personLink =
  (module: string, state: string) =>
  (person: LinkedPerson): LinkedRecord => ({
    module,
    id: person.id,
    title: fullName(person.firstname_usr, person.lastname_usr),
    state,
    isPerson: true,
  })

const record: RecordScreen<VenueDetail> = {
  role: 'venuesManager',
  load: loadVenue,
  // What is not named here gathers in linked, from which the lists of linked records are taken.
  view({ venue, organisation, misc, linked_images, ...linked }) {
    const incidents = listOf(linked.linked_incident).map(incidentLink)
    // The order here is the order of the links. The state is written after the spread, so
    // "Offender" replaces any that offenderLink sets.
    const people = [
      ...listOf(linked.linked_offender).map((one) => ({ ...offenderLink(one), state: 'Offender' })),
      ...listOf(linked.linked_vehicles).map(vehicleLink),
      ...listOf(linked.linked_victim).map(personLink('257', 'Victim')),
      ...listOf(linked.linked_witness).map(personLink('257w', 'Witness')),
    ]
    // The title falls back from title_vna to venue_name and then to "Unknown". An empty list of
    // images is passed on as undefined, not as an empty list.
    return {
      title: entered(venue.title_vna) ?? entered(venue.venue_name) ?? 'Unknown',
      facts: [
        ...factsOf(venue),
        ...listOf(organisation).map(({ name }) => ({ label: venueText(40, 'Organisation'), value: name })),
        ...listOf(misc).map(({ title, value }) => ({ label: title, value })),
      ],
      pictures: listOf(linked_images).length ? listOf(linked_images) : undefined,
      icon: symRoundedStorefront,
      hasNotes: true,
      sections: [
        { name: 'map', label: 'Map' },
        { name: 'staff', label: 'Staff' },
        ...filled(
          { name: 'incidents', label: 'Latest incidents', links: incidents },
          { name: 'people', label: 'Seen here last', links: people },
        ),
        { name: 'lists', label: 'Linked records' },
      ],
    }
  },
}
export default record
