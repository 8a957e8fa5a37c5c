/*
 * Edits a venue: turns the loaded record into form fields, offers their choices, keeps the
 * position in step with country and postcode, and sends the result. `venueKind` hands the steps to
 * `RecordForm` as callbacks, and `VenueForm` adds what happens between them. A change of country
 * or postcode marks the position as behind and starts a timer; `save` looks the place up first
 * where it is still behind. All forms share `places`, which has to be filled before `fieldsOf` and
 * `sectionsOf` run.
 */
import { address, constanObject } from '@/core/addresses'
import { listOf, same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import type { Id } from '@/core/ids'
import { label } from '@/core/labels'
import { typedText } from '@/core/plainText'
import { webRequestObject } from '@/core/requests'
import { employmentWebRequestType } from '@/core/requestTypes'
import { searchPlaces } from '@/elements/map/places'
import { filterPreselection } from '@/shared/device/lists/lists'
import { exchanged } from '@/shared/forms/aside'
import { withUnchanged } from '@/shared/forms/entries/difference'
import type { Sent } from '@/shared/forms/entries/entry'
import { filledWith, type Choice, type NameOf, type Sections } from '@/shared/forms/recordForm/fields'
import { RecordForm, type RecordKind, type Stored } from '@/shared/forms/recordForm/recordForm'
import { pictureKinds } from '@/shared/media/recordPictures/kinds'
import type { LocationRecord, Sector } from '@/shared/search/location/locations'
import { loadVenue, type Venue } from './requests'
import { venueText } from './texts'

/**
 * These go by the same name in `Venue` and in the form, so `fieldsOf` copies them in one go.
 * `VenueFields` takes its keys from here; a field whose name or value differs between the two
 * needs its own line there.
 */
const texts = [
  ...(['venue_code', 'venue_site_number', 'address', 'address2', 'address3'] as const),
  ...(['postcode', 'county', 'city', 'name_cnt'] as const),
]

/** A venue as it is changed; the server knows places and categories by their ids then. */
interface VenueFields extends Record<(typeof texts)[number], string> {
  name: string
  telephone: string
  id_venuectg_vc: Id
  sector: Id[]
  country_vns: Id
  region_vns: Id
  zone_vns: Id
  gLat: Id
  gLng: Id
}

/**
 * A venue tells its category by `category_venuectg` alone, and `fieldsOf` finds the id in this
 * list.
 */
export interface Category {
  id_venuectg: Id
  category_venuectg: string
}

const categories = () => configuration.get<Category[]>('venueCategories') ?? []
const sectors = () => configuration.get<Sector[]>('venueSectors') ?? []

/**
 * Null and undefined become an empty string, while 0 stays "0".
 */
const text = (value: unknown) => String(value ?? '')
/**
 * A zero, a digit and eight or nine more characters, so 10 or 11 in all. "01632 960 001" has 13 as
 * it is written and passes with its 11 digits once the spaces are gone.
 */
const TELEPHONE = /^0\d.{8,9}$/
/** People write numbers in groups, as profiles show them. */
const isTelephone = (number: string) =>
  !number || [number, number.replaceAll(' ', '')].some((written) => TELEPHONE.test(written))

/** After the last key that somebody presses. */
const PAUSE = 600
/** Nobody waits longer for a place. */
const LONGEST = 10_000

/** A venue while it is changed. Its position follows the country and postcode that somebody enters. */
export class VenueForm extends RecordForm<VenueFields> {
  /**
   * The latest lookup. `locate` compares it with its own to learn whether a newer one has begun.
   */
  private search?: AbortController
  /** Somebody changed the address, and the position doesn't follow it yet. */
  private behind = false
  /**
   * Does nothing at first, so that `locate` and `follow` can call it before any timer runs.
   */
  private stopWaiting = () => {}

  /**
   * Each form gets a kind of its own, because the kind holds the message of the last change.
   */
  constructor(id: Id) {
    super(venueKind(), id)
  }

  /** Another country may have other regions, and another region other zones. */
  choosePlace(level: 'country_vns' | 'region_vns', id: Id): void {
    const { fields } = this
    // Choosing the same entry again must not clear the region and zone below it.
    if (same(id, fields[level])) return
    const { region_vns, zone_vns } = fields
    // What was chosen under the old id is put aside, and what was put aside for the new id comes
    // back, if there is anything. So a country chosen by mistake and taken back costs nobody their
    // region and zone.
    const earlier = exchanged(this.aside, level, [fields[level], id], { region_vns, zone_vns })
    const isCountry = level === 'country_vns'
    // Without an earlier choice to restore, the region stays if the new country has it too, and
    // likewise the zone in a new region. Taking the country back keeps the region, as `regionsIn`
    // then gives them all; taking the region back drops the zone, as `zonesIn` then gives none.
    const stays = isCountry
      ? !earlier?.region_vns && regionsIn(id).some(({ id_rgs }) => same(id_rgs, region_vns))
      : !earlier?.zone_vns && zonesIn(id).some(({ pk_zone }) => same(pk_zone, zone_vns))
    if (!stays) Object.assign(fields, { region_vns: '', zone_vns: '' }, earlier)
    // Has to come after the reset, which for a new region also overwrites `region_vns` itself.
    fields[level] = id
    if (isCountry) this.follow()
  }

  /**
   * Setting `fields.postcode` directly would leave the position where it was.
   */
  changePostcode(postcode: string): void {
    this.fields.postcode = postcode
    this.follow()
  }

  override async save(): Promise<Id | undefined> {
    // Where the place could not be looked up before, there may be a connection by now.
    let isBehind = this.behind
    // `locate` resolves with true when a newer lookup took its place, and then one more is needed
    // for what is entered now. A failed lookup resolves with false, so the venue is saved with its
    // old position rather than not at all.
    while (isBehind) isBehind = await this.locate()
    return super.save()
  }

  /**
   * Each change starts the pause anew. `behind` is set at once and not when the timer ends, so
   * that saving within the 600 ms still looks the place up.
   */
  private follow(): void {
    this.behind = true
    this.stopWaiting()
    this.stopWaiting = this.after(PAUSE, () => void this.locate())
  }

  /** A place that can't be found soon leaves the position as it is. Resolves with whether somebody went on meanwhile. */
  private async locate(): Promise<boolean> {
    // A save may come before the timer ends; without this the same place would be looked up a
    // second time.
    this.stopWaiting()
    this.search?.abort()
    const mine = (this.search = new AbortController())
    const giveUp = this.after(LONGEST, () => mine.abort())
    try {
      const found = await this.placeOf(mine.signal)
      // A newer lookup has begun during the wait, and this older answer must not overwrite its
      // position.
      if (this.search !== mine) return true
      if (found) Object.assign(this.fields, { gLat: found.lat, gLng: found.lng })
      // Also where nothing was found: the search did answer, and asking again for the same words
      // waits for the next change. After an error this line is skipped, and `behind` stays set.
      this.behind = false
    } catch {
      // Saving looks it up again.
    } finally {
      giveUp()
    }
    // Reached after an error too. A lookup that a newer one aborted gives true here, one that ran
    // out of time gives false.
    return this.search !== mine
  }

  private async placeOf(signal: AbortSignal): Promise<{ lat: Id; lng: Id } | undefined> {
    const { postcode, country_vns } = this.fields
    const before = this.known!.fields as VenueFields
    // Back at the known postcode and country, the venue gets its known position back without a
    // search, which might place it slightly elsewhere.
    if (postcode === before.postcode && same(country_vns, before.country_vns)) {
      return { lat: before.gLat, lng: before.gLng }
    }
    // The search takes words, so the id is turned into the country's name. For an unknown country
    // the query is just ", EH1 1AA".
    const country = places.country?.find(({ id_cnt }) => same(id_cnt, country_vns))?.name_cnt ?? ''
    return (await searchPlaces(`${country}, ${postcode}`, undefined, signal))[0]
  }
}

/** Countries, regions and zones; they come before the form shows. */
let places: LocationRecord = {}
/**
 * Without stored lists this becomes an empty object, and the choices of places are empty then.
 */
const loadPlaces = async () => (places = (await filterPreselection.get()) ?? {})

/**
 * A region can belong to several countries. No country gives every region, so that a record
 * without one can still find its region by name.
 */
const regionsIn = (country: Id) =>
  country
    ? (places.regions ?? []).filter((region) => region.country.some(({ id_cnt }) => same(id_cnt, country)))
    : (places.regions ?? [])

/**
 * Unlike regions, zones are not offered until a region is chosen.
 */
const zonesIn = (region: Id) =>
  region
    ? (places.zones ?? []).filter((zone) => zone.region.some(({ fk_region }) => same(fk_region, region)))
    : []

/**
 * Takes the entered values because the regions offered depend on the country, and the zones on the
 * region. `gLat` alone stands here for the whole position; `gLng` has no field of its own.
 */
function sectionsOf(entered: VenueFields): Sections<NameOf<VenueFields>> {
  const choices = <Entry>(
    entries: Entry[],
    id: (entry: Entry) => Id,
    name: (entry: Entry) => string,
  ): Choice[] => entries.map((entry) => ({ id: id(entry), label: name(entry) }))
  return [
    {
      fields: [
        { name: 'name', label: venueText(1, 'Name'), required: true, wide: true },
        { name: 'venue_code', label: venueText(2, 'Site code') },
        { name: 'venue_site_number', label: venueText(2163, 'Site number') },
        {
          name: 'id_venuectg_vc',
          label: venueText(4, 'Category'),
          as: 'choice',
          options: choices(
            categories(),
            (one) => one.id_venuectg,
            (one) => one.category_venuectg,
          ),
        },
        {
          name: 'sector',
          label: venueText(31, 'Sectors'),
          as: 'choices',
          options: choices(
            sectors(),
            (one) => one.sector_id,
            (one) => one.sector_title,
          ),
        },
        { name: 'telephone', label: venueText(6, 'Telephone'), as: 'phone' },
      ],
    },
    {
      title: venueText(2168, 'Address'),
      fields: [
        { name: 'gLat', label: 'Position', wide: true },
        { name: 'address', label: venueText(2168, 'Address'), wide: true },
        { name: 'address2', label: venueText(2169, 'Address line 2') },
        { name: 'address3', label: venueText(2170, 'Address line 3') },
        { name: 'postcode', label: venueText(5, 'Postcode') },
        { name: 'city', label: venueText(10, 'City') },
        { name: 'county', label: venueText(11, 'County') },
        {
          name: 'country_vns',
          label: venueText(15, 'Country'),
          as: 'choice',
          options: choices(
            places.country ?? [],
            (one) => one.id_cnt,
            (one) => one.name_cnt,
          ),
        },
        {
          name: 'region_vns',
          label: venueText(12, 'Region'),
          as: 'choice',
          options: choices(
            regionsIn(entered.country_vns),
            (one) => one.id_rgs,
            (one) => one.name_rgs,
          ),
        },
        {
          name: 'zone_vns',
          label: venueText(14, 'Zone'),
          as: 'choice',
          options: choices(
            zonesIn(entered.region_vns),
            (one) => one.pk_zone,
            (one) => one.zone_name,
          ),
        },
      ],
    },
  ]
}

/**
 * Builds a new object and a new `sector` list at each call, so that forms don't share what is
 * entered.
 */
const blank = (): VenueFields => ({
  ...filledWith(texts, () => ''),
  ...{ name: '', telephone: '', id_venuectg_vc: '', sector: [] },
  ...{ country_vns: '', region_vns: '', zone_vns: '', gLat: '', gLng: '' },
})

/** Records name most choices by their words. */
function fieldsOf(venue: Venue): VenueFields {
  // Looks among the regions of the venue's country, or among all where it has none. Of several
  // with the same name the last one counts.
  const region = regionsIn(venue.country_vns ?? '').findLast(({ name_rgs }) => same(name_rgs, venue.name_rgs))
  // Depends on the region above: where that isn't found, `zonesIn('')` gives nothing and the zone
  // stays empty.
  const zone = zonesIn(region?.id_rgs ?? '').findLast(({ zone_name }) => same(zone_name, venue.zone_vns))
  const category = categories().findLast((one) => same(one.category_venuectg, venue.category_venuectg))
  return {
    ...filledWith(texts, (name) => text(venue[name])),
    name: text(venue.venue_name),
    telephone: text(venue.telephone).replace(/\s/g, ''),
    id_venuectg_vc: category?.id_venuectg ?? '',
    sector: listOf(venue.sector_array),
    country_vns: venue.country_vns ?? '',
    region_vns: region?.id_rgs ?? '',
    zone_vns: zone?.pk_zone ?? '',
    gLat: venue.gLat ?? '',
    gLng: venue.gLng ?? '',
  }
}

async function load(id: Id, signal: AbortSignal): Promise<Stored<VenueFields>> {
  // A venue names its region and zone, and the lists tell their ids.
  const [{ venue, linked_images }] = await Promise.all([loadVenue(id, signal), loadPlaces()])
  // Runs after both have arrived. With `places` still empty, the region and zone would look as if
  // the venue had none.
  return { fields: fieldsOf(venue), images: linked_images }
}

/** Half of a position lies elsewhere, and a region in its own country only. */
const together: (keyof VenueFields)[][] = [
  ['gLat', 'gLng'],
  ['country_vns', 'region_vns', 'zone_vns'],
]

/** What has no choice is left out, unless somebody took it back. */
function sentVenue(entered: VenueFields, before: VenueFields) {
  // An empty region is left out if it was empty before, but sent as '' if the venue had one, since
  // that is how it is taken away.
  const left = (['region_vns', 'zone_vns', 'id_venuectg_vc'] as const).filter(
    (name) => !entered[name] && !before[name],
  )
  const named = Object.entries(entered).filter(([name]) => !left.some((one) => one === name))
  return { ...(Object.fromEntries(named) as VenueFields), venue_active: 1 }
}

function change(id: Id, entered: VenueFields, sent: Sent, before: VenueFields): Promise<{ msg: string }> {
  // Both versions pass through `sentVenue`, so that they are compared in the same shape. `sector`
  // is split off because an empty list must not appear in the request: spreading its length of 0
  // adds no key.
  const { sector, ...venue } = withUnchanged(sentVenue(entered, before), sentVenue(before, before), together)
  const url = address(constanObject.UPDATE_VENUE, id)
  return webRequestObject.postRequest(
    'POST',
    url,
    // The server takes sectors away that aren't named.
    { ...venue, ...(sector.length && { sector }), ...sent },
    employmentWebRequestType.UPDATE_VENUE,
  )
}

/**
 * `update` writes the server's message into `saved`, the same object that the kind hands out, so
 * it has to be set before `update` resolves.
 */
function venueKind(): RecordKind<VenueFields> {
  const title = venueText(2158, 'Edit venue')
  const saved = { added: '', changed: '' }
  return {
    role: 'venuesManager',
    name: 'venue',
    titles: { add: title, edit: title },
    saveLabel: venueText(2183, 'Save'),
    saved,
    pictures: pictureKinds.venue,
    pictureTexts: { title: venueText(2178, 'Pictures'), add: venueText(2177, 'Add photo') },
    prepare: loadPlaces,
    sections: sectionsOf,
    // An empty object means nothing is wrong. `typedText` comes first, so that invisible marks
    // around a pasted number don't count as characters.
    check: ({ telephone }) =>
      isTelephone(typedText(telephone))
        ? {}
        : { telephone: `${label('app_common', 3386, 'Please enter a valid telephone number')}.` },
    blank,
    load,
    async update(id, entered, sent, before) {
      saved.changed = (await change(id, entered, sent, before)).msg
    },
  }
}
