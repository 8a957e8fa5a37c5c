/*
 * Turns an offender's detail into the screen that shows it. Loading fetches the record and
 * completes it with its venue, and view then builds everything from that detail alone: title,
 * warnings, facts and the linked sections. Looks go into the main facts, while identity, address
 * and contacts go into a section of their own near the end. Choices may arrive as words or as
 * keys, so they are put into words on the way.
 */
import { isOn, listOf, same } from '@/core/compare'
import { friendlyTime } from '@/core/dates'
import { withVenue } from '@/shared/directory/venues'
import { chosenText, loadPersonChoices } from '@/shared/forms/recordForm/personFields'
import { spoken } from '@/shared/forms/recordForm/measures'
import { incidentLink, offenderLink, vehicleLink } from '@/shared/records/links'
import { entered, filled, fullName, joined, type Fact, type RecordScreen } from '@/shared/records/record'
import {
  choiceText,
  lookOf,
  nameOf,
  warningsOf,
  type LinkedProduct,
  type Mark,
  type OffenderDetail,
  type OffenderRecord,
} from './offender'
import { loadOffender } from './requests'
import { OTHER } from './sections'

/** Organisations without a list of their own have these. */
const eyeColours: Record<string, string | undefined> = { 1: 'Blue', 2: 'Brown', 3: 'Green', 4: 'Hazel' }

/**
 * One line for each mark, such as "Left arm: rose". Marks with neither place nor description leave
 * no blank line, and with none at all the text is empty, which lets the flag speak instead.
 */
const marksText = (marks: Mark[] | undefined) =>
  listOf(marks)
    .map(({ value, desc }) => joined(': ', value, desc))
    .filter(Boolean)
    .join('\n')

/** Some servers tell the word for a choice, some its key. */
const choice = (list: Parameters<typeof choiceText>[0], key: unknown, told?: unknown) =>
  entered(told) ?? choiceText(list, key) ?? (Number(key) || key === '0' ? undefined : entered(key))

/** 0 stands for what nobody measured. */
const measured = (value: unknown, unit: string, say: (value: number) => string) =>
  Number(value) > 0 ? `${Number(value)} ${unit} (${say(Number(value)).replace(/ {2,}/g, ' ')})` : undefined

/** How somebody is recognised. What tells one person from another at a glance comes first. */
function looksOf(offender: OffenderRecord, { tattoo, piercing, scar }: OffenderDetail): Fact[] {
  // A key that the organisation's list lacks falls back to the fixed colours. For 2, choice finds
  // no label and gives undefined because the key is a number, so the fact reads "Brown". A colour
  // told as a word is shown as it is.
  const eyes = offender.eye_color_usr
  // Described marks win over the flag. "Yes" appears only if the flag is on and no row has any
  // text.
  const marks: Fact[] = [
    { label: 'Tattoos', value: marksText(tattoo) || (isOn(offender.tattoo_usr) ? 'Yes' : undefined) },
    { label: 'Scars', value: marksText(scar) || (isOn(offender.scar_usr) ? 'Yes' : undefined) },
    { label: 'Piercings', value: marksText(piercing) || (isOn(offender.piercing_usr) ? 'Yes' : undefined) },
    { label: 'Clothing', value: entered(offender.clothing_usr) },
  ]
  // A height or weight of 0 gives no value here, so the filter below drops the fact.
  const more: Fact[] = [
    { label: 'Height', value: measured(offender.slider_height_value, 'cm', spoken.height) },
    { label: 'Weight', value: measured(offender.slider_weight_value, 'kg', spoken.weight) },
    { label: 'Glasses', value: isOn(offender.glasses_usr) ? 'Yes' : undefined },
  ]
  const known = ({ value }: Fact) => value
  // The facts written out here stay even without a value, so a gap in the description can be seen.
  // The measures, glasses, marks and clothing appear only when known, and the marks and clothing
  // take the full width.
  return [
    { label: 'Gender', value: choice('gender', offender.sex_usr, offender.gender_title) },
    { label: 'Age, roughly', value: entered(offender.approximate_age_usr) },
    { label: 'Ethnicity', value: choice('ethnicity', offender.ethnicity_usr, offender.ethnicity) },
    { label: 'Build', value: choice('build', offender.build_type_usr ?? offender.weight_usr) },
    { label: 'Height, roughly', value: choice('height', offender.height_type_usr) },
    { label: 'Hair', value: choice('haircolour', offender.hair_color_usr) },
    {
      label: 'Facial hair',
      value: choice('facialhair', offender.facial_hair_usr, offender.facial_hair_title),
    },
    { label: 'Eyes', value: choice('eyecolour', eyes) ?? eyeColours[String(eyes)] },
    ...more.filter(known),
    ...marks.filter(known).map((mark) => ({ ...mark, full: true })),
  ]
}

/** Who somebody is, and where they can be reached. */
function personOf(
  offender: OffenderRecord,
  { form_identity, offender_statement, venue }: OffenderDetail,
): Fact[] {
  // The second and third address lines go by other names here than in the form: address_2_usr in
  // the record, address_2usr in the form.
  const address = joined(
    '\n',
    offender.address_usr,
    offender.address_2_usr,
    offender.address_3_usr,
    chosenText('offender', 'state_usr', offender.state_usr),
    offender.postcode_usr,
    chosenText('offender', 'country_usr', offender.country_usr),
  )
  // A paper of the kind OTHER is labelled with the name that was typed for it. If that is empty,
  // the label of its kind is used, and "Document" if the list has none.
  const papers = listOf(form_identity).map(
    ({ form_identity_usr, form_identity_refernce, form_identity_other }): Fact => ({
      label:
        (same(form_identity_usr, OTHER) ? entered(form_identity_other) : undefined) ??
        choiceText('form_identity_usr', form_identity_usr) ??
        'Document',
      value: entered(form_identity_refernce),
    }),
  )
  const statements = listOf(offender_statement).map(
    ({ offender_statement_usr, offender_statement_usr_comment: comment }): Fact => ({
      label: 'Statement',
      value: joined(': ', choiceText('offender_statement_usr', offender_statement_usr), comment),
      full: true,
    }),
  )
  // Papers and statements are spread among the other facts, and those without a value go in the
  // filter below. A paper without a reference number is therefore not shown.
  const facts: Fact[] = [
    { label: 'Title', value: choiceText('titles', offender.title_usr) },
    ...papers,
    { label: 'Address', value: address },
    { label: 'Venue', value: venue },
    { label: 'Personal mobile', value: entered(offender.p_mob_usr) },
    { label: 'Telephone at home', value: entered(offender.p_tph_usr) },
    { label: 'Telephone', value: entered(offender.telephone_usr) },
    { label: 'Work mobile', value: entered(offender.mobile_usr) },
    { label: 'E-mail', value: entered(offender.p_mail_usr) ?? entered(offender.email_usr) },
    ...statements,
    { label: 'Other details', value: entered(offender.other_details_usr), full: true },
  ]
  const known = facts.filter(({ value }) => value)
  const birth = { label: 'Date of birth', value: friendlyTime(entered(offender.dob_usr)) }
  // The date of birth stays as an empty fact as long as anything else is known. With nothing known
  // at all the list is empty, rather than holding one blank line.
  return birth.value || known.length ? [birth, ...known] : []
}

/**
 * Two razors at 4.5 read "2 × Razor, £4.50 each"; "each" is left out for a quantity of 1 or none.
 * Without a quantity the text starts with the name alone, and without a price it ends there.
 */
const productFact = ({
  product_name,
  product_type,
  product_brand,
  quantity,
  unit_value,
}: LinkedProduct): Fact => ({
  label: joined(', ', product_type, product_brand),
  value: [
    [quantity, entered(product_name) ?? 'pieces'].filter(Boolean).join(' × '),
    entered(unit_value) && `£${Number(unit_value).toFixed(2)}${Number(quantity) > 1 ? ' each' : ''}`,
  ]
    .filter(Boolean)
    .join(', '),
  full: true,
})

/** An offender for somebody who may meet them: face and warnings, how to recognise them, then what they did. */
const record: RecordScreen<OffenderDetail> = {
  role: 'offender',
  async load(id, signal) {
    // Its words for choices are mostly there before the record is, and nobody waits for them either.
    void loadPersonChoices()
    const detail = await loadOffender(id, signal)
    // The id of the record is that of the venue; the offender's own is id_usr. A detail without a
    // record passes undefined.
    return withVenue(detail, detail.offender_detail[0]?.id)
  },

  view(detail) {
    // With no record in the detail, the screen is still built, from an offender with an empty id.
    const [offender = { id_usr: '' }] = detail.offender_detail
    const { id_usr, sex_usr, approximate_age_usr } = offender
    const incidents = listOf(detail.incident).map(incidentLink)
    const offenders = listOf(detail.linked_offender).map(offenderLink)
    const vehicles = listOf(detail.vehicle).map(vehicleLink)
    const places = listOf(detail.linked_locations)
    // Places with the same coordinates count as one spot. Three places at two spots leave the zoom
    // open, while two places at one spot get the zoom of 10.
    const spots = new Set(places.map(({ latitude, longitude }) => `${latitude} ${longitude}`))
    return {
      title: nameOf(offender),
      about: nameOf(offender) === fullName() ? lookOf({ id_usr, sex_usr, approximate_age_usr }) : undefined,
      states: [{ label: entered(offender.offender_category) ?? 'Unknown Offender', tone: 'neutral' }],
      warnings: [...listOf(detail.bans), ...warningsOf(detail)],
      facts: [
        ...[{ label: 'What stands out', value: entered(offender.char_notes_usr), full: true }].filter(
          ({ value }) => value,
        ),
        ...looksOf(offender, detail),
        { label: 'Last changed', value: friendlyTime(entered(offender.last_updated)), full: true },
      ],
      pictures: listOf(detail.linked_images),
      link: detail.link,
      hasNotes: isOn(offender.add_comm),
      sections: filled(
        { name: 'incidents', label: 'Incidents', count: incidents.length, links: incidents },
        { name: 'offenders', label: 'Offenders', count: offenders.length, links: offenders },
        { name: 'vehicles', label: 'Vehicles', count: vehicles.length, links: vehicles },
        // From as near as this, places far from each other would all lie outside.
        { name: 'places', label: 'Locations', places, zoom: spots.size > 1 ? undefined : 10 },
        {
          name: 'products',
          label: 'Products',
          facts: listOf(detail.linked_products?.products).map(productFact),
        },
        { name: 'person', label: 'Personal details', facts: personOf(offender, detail) },
      ),
    }
  },
}
export default record
