/*
 * Loads a victim or witness and lays out the record screen: title, facts, pictures, notes and
 * linked incidents. `load` gets the detail and passes it on to `withVenue`, as the record itself
 * has only the venue's id; `view` then turns whatever the detail holds at that moment into texts.
 */
import { isOn, listOf } from '@/core/compare'
import { friendlyTime } from '@/core/dates'
import { chosenText, loadPersonChoices, type PersonField } from '@/shared/forms/recordForm/personFields'
import { withVenue } from '@/shared/directory/venues'
import { incidentLink } from '@/shared/records/links'
import { entered, filled, type RecordScreen } from '@/shared/records/record'
import { categoriesOf, nameOf, personKinds, type PersonDetail, type PersonKind } from './person'
import { loadPerson } from './requests'

/** How a victim or a witness is shown. */
export const personRecord = (kind: PersonKind): RecordScreen<PersonDetail> => ({
  role: 'victimWitness',

  async load(id, signal) {
    // Not awaited, so slow choices don't hold up the record.
    void loadPersonChoices()
    const detail = await loadPerson(kind, id, signal)
    return withVenue(detail, detail.person.id)
  },

  // A venue id without a name leaves out the venue line; without an id the line stays, with no
  // value.
  view({ person, venue, linked_images, incident, link }) {
    const text = (name: string) => entered(person[name])
    const choice = (name: PersonField) => chosenText(kind, name, entered(person[name]))
    // Town, county and country are shown by the text of their choice, the other parts as entered.
    // Empty parts are dropped before joining, so a street and a postcode alone make two lines
    // without a gap.
    const address = [
      ...['address_usr', 'address_2_usr', 'address_3_usr'].map(text),
      choice('town_usr'),
      choice('county_usr'),
      text('postcode_usr'),
      choice('country_usr'),
    ]
    const incidents = listOf(incident).map(incidentLink)
    return {
      title: nameOf(person),
      states: [{ label: personKinds[kind].title, tone: 'info' }],
      facts: [
        { label: 'Category', value: categoriesOf(person), full: true },
        { label: 'Title', value: choice('title_usr') },
        { label: 'Gender', value: choice('sex_usr') },
        { label: 'Personal mobile', value: text('p_mob_usr') },
        { label: 'Telephone at home', value: text('p_tph_usr') },
        { label: 'E-mail', value: text('email_usr'), full: true },
        { label: 'Address', value: address.filter(Boolean).join('\n'), full: true },
        // There is one, though its name hasn't come yet.
        ...(Number(person.id) && !venue ? [] : [{ label: 'Venue', value: venue, full: true }]),
        { label: 'Last changed', value: friendlyTime(text('last_updated')), full: true },
      ],
      pictures: listOf(linked_images),
      link,
      hasNotes: isOn(person.add_comm),
      sections: filled({ name: 'incidents', label: 'Incidents', count: incidents.length, links: incidents }),
    }
  },
})
