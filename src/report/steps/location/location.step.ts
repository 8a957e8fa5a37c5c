import { isOn, same } from '@/core/compare'
import { locateWithin, type Place } from '@/core/device/location'
import { pointOf, type Point } from '@/core/geometry'
import type { Id } from '@/core/ids'
import { Latest } from '@/core/latest'
import { Loaded } from '@/core/loaded'
import { addressOf } from '@/elements/map/places'
import { hidesPlaces } from '@/elements/map/restricted'
import type { VenueRecord } from '@/shared/directory/venueRecord'
import { exchanged } from '@/shared/forms/aside'
import { ownVenues, venueService, venuesToReportAt } from '@/shared/directory/venues'
import { filterPreselection } from '@/shared/device/lists/lists'
import type { VenueArea } from '@/shared/device/lists/venueAreas'
import { fields } from '@/shared/questions/formFields'
import { degrees } from '@/shared/registers/incidents/told/place'
import type { Organisation } from '@/shared/search/location/locations'
import type { ChosenVenue, LocationVenueData, NewLocation } from '../../model/parts/place'
import type { Report } from '../../model/report'
import { areasOf, partsOf } from '../../rules/areas'
import { categoryOf } from '../../rules/classification'
import { hasPlace } from '../../rules/counts'
import { defineStep, ReportStep, type Arrival, type Missing } from '../contract'
import { venuesNear } from './near'
import { needsVenues, says, sortOf, waysOf, type Way } from './ways'

/** Up to so many venues of one's own stand there to be tapped; among more, people search. */
const FEW = 6

const unsaid: Partial<Record<Way, string>> = {
  '3': 'Please mark the place on the map.',
  '4': 'Please choose at least one venue.',
  '5': 'Please describe where it happened.',
}

/** A place without what depends on its venue. */
type Said = Pick<Report, 'locationType' | 'venue' | 'location' | 'newLocation' | 'currentLatLong'>

interface NewPlace extends LocationVenueData {
  venue?: ChosenVenue
  newLocation?: NewLocation
  /** Where the device was when it helped to find the place. */
  here?: Place
}

/**
 * Where it happened. The report holds the place and its kind; the step adds only the way in which somebody is about to
 * say it, which changes nothing until they do.
 */
export class LocationStep extends ReportStep {
  readonly title = this.label('Where did it happen?')
  /** For somebody who may report at certain venues only. */
  readonly conditions = venuesToReportAt()
  readonly ownCount = venueService.getAssignedVenueIds().length
  /** The venues that the person works at, if these are few; nothing until they are known. */
  own?: VenueRecord[]
  readonly near = new Loaded(() => venuesNear(this.radius, this.conditions))
  /** Those that the report can be filed under, once a venue has several. */
  organisations: Organisation[] = []
  locating = false
  /** What to look for near a postcode, until it was looked for. */
  readonly typed = this.keep<Pick<LocationVenueData, 'postcode' | 'radius' | 'distanceType'>>({})
  /** There are none only where the service says so. */
  private hasVenues = true
  /** That of the marked place, where the map knows one; nothing without a network. */
  address?: string
  private readonly addresses = new Latest()
  private chosenWay?: Way
  /** A report from a call for help says where that was by itself, once. */
  private passed = false
  private filing?: Promise<void>

  get report() {
    return this.form.report
  }

  private get category() {
    return categoryOf(this.report, this.form.configuration.classification)
  }

  /** In miles. */
  get radius(): number {
    return Number(this.form.configuration.incident.venue_radius) || 5
  }

  private get kind(): Id {
    return this.report.locationType ?? '0'
  }

  get hasFewOwn(): boolean {
    return this.ownCount > 0 && this.ownCount <= FEW && this.own?.length !== 0
  }

  /** What the category offers to this person. */
  get ways(): Way[] {
    const allowed = waysOf(this.category).filter((way) => this.hasVenues || !needsVenues(way))
    // One's own venues stand above the list of all if they are few, and are that list for those who may choose no others.
    const ownApart = !allowed.includes('0') || (this.ownCount > FEW && !this.conditions)
    const offered = allowed.filter((way) => way !== '2' || ownApart)
    // What a submitted incident or a call for help says stays, whatever its category offers now; and so does any venue
    // for somebody who has none any more.
    const stays = (this.report.wasSubmitted || this.form.isPreset || !this.hasVenues) && hasPlace(this.report)
    if (stays && !offered.some((way) => says(way, this.kind))) offered.push(String(this.kind) as Way)
    return offered.length ? offered : ['0']
  }

  get way(): Way {
    const first: Way[] = this.ownCount ? ['0', '2'] : ['0', '3', '2']
    const chosen = this.ways.includes(this.chosenWay!) ? this.chosenWay : this.wayOfReport
    return chosen ?? [...first, '5' as const].find((way) => this.ways.includes(way)) ?? this.ways[0]
  }

  /** The way that shows what the report says. A venue is seen without being near it any more. */
  private get wayOfReport(): Way | undefined {
    if (!hasPlace(this.report)) return undefined
    const exact = this.ways.find((way) => way !== '1' && same(way, this.kind))
    return exact ?? this.ways.find((way) => says(way, this.kind))
  }

  take(way: Way): void {
    this.chosenWay = way
    const said = this.exchanged(way)
    if (said) {
      this.report.chooseVenue(said.venue, said.locationType)
      Object.assign(this.report, { currentLatLong: undefined }, said)
      void this.findOrganisations()
      void this.findAddress()
    }
    this.form.banner = []
    if (way === '1') void this.near.refresh()
  }

  override enter(arrival: Arrival) {
    this.chosenWay = undefined
    void this.lookForVenues()
    void this.findOrganisations()
    void this.findAddress()
    const isCall = this.form.isPreset && !this.report.editing
    if (isCall && !this.passed && arrival !== 'back' && !hasPlace(this.report)) void this.passByPosition()
  }

  private async lookForVenues(): Promise<void> {
    if (this.hasFewOwn) {
      this.own = assigned(await ownVenues.stored()) ?? this.own
      this.own = assigned(await ownVenues.refresh().catch(() => undefined)) ?? this.own ?? []
    }
    if (!this.own?.length && this.ownCount <= FEW) {
      const request = { limit: 1, conditions: this.conditions }
      const found = await venueService.search('', request).catch(() => undefined)
      this.hasVenues = found?.rows.length !== 0
    }
  }

  private async passByPosition(): Promise<void> {
    this.passed = this.locating = true
    const here = await locateWithin(10_000)
    this.locating = false
    if (!here || hasPlace(this.report) || this.chosenWay || !this.isShown) return
    this.pin({ lat: here.latitude, lng: here.longitude }, here)
    await this.goOn()
  }

  /** The one venue that the report names, or the only one that its writer works at. */
  get venue(): ChosenVenue | undefined {
    const { venue } = this.report
    return says('0', this.kind) && Number(venue.id) > 0 ? venue : this.preset
  }

  /**
   * The venue that the report names, or named until its writer touched another, where they are offered only those at which
   * they work by now.
   */
  get earlier(): ChosenVenue | undefined {
    if (!this.conditions && this.way !== '2') return undefined
    const { venue, aside } = this.report
    const own = venueService.getAssignedVenueIds()
    return [venue, aside['earlier venue']?.is as ChosenVenue | undefined].find(
      (one) => Number(one?.id) > 0 && !own.some((id) => same(id, one!.id)),
    )
  }

  /** Whether there are venues to choose besides the few of one's own. */
  get offersOthers(): boolean {
    return !this.hasFewOwn || (this.way === '0' && !this.conditions)
  }

  /** It goes into the report with Next. */
  private get preset(): VenueRecord | undefined {
    const isOpen = this.isShown && !this.report.wasSubmitted && !hasPlace(this.report)
    return isOpen && this.ownCount === 1 && says('0', this.way) ? this.own?.[0] : undefined
  }

  choose(venue: ChosenVenue | undefined): void {
    const { earlier } = this
    if (earlier) this.report.aside['earlier venue'] = { is: earlier }
    const isOwn = this.own?.some(({ id }) => same(id, venue?.id)) && isOn(this.category?.my_store)
    const here = this.way === '1' ? this.near.value?.here : undefined
    this.put(this.way === '0' && isOwn ? '2' : this.way, { venue, venueData: venue?.id, here })
    const [only, ...others] = this.areas
    if (only && !others.length) this.chooseArea(only.id_vna)
    this.filing = this.file()
  }

  /** What was last said in such a way. What the report says in another is there again when somebody returns to that. */
  private exchanged(way: Way): Said | undefined {
    const { report, kind } = this
    const { locationType, venue, location, newLocation, currentLatLong } = report
    const place = { locationType, venue, location, newLocation, currentLatLong }
    const said = hasPlace(report) ? place : undefined
    return exchanged(report.aside, 'way', [sortOf(kind), sortOf(way)], said)
  }

  /** A report names one place: whatever it said before goes. */
  put(kind: Way, { venue, newLocation = {}, here, ...location }: NewPlace): void {
    const { report } = this
    this.exchanged(kind)
    // What it asks next nobody has left out yet.
    this.mark(undefined)
    report.chooseVenue(venue && { ...venue }, kind)
    report.location = { ...location, locationType: kind }
    report.newLocation = newLocation
    report.currentLatLong = here && { store_latitude: here.latitude, store_longitude: here.longitude }
    this.organisations = []
    this.form.banner = []
  }

  /** Files the report under an organisation that the venue and the person share; of several they can choose. */
  private async file(): Promise<void> {
    const { report } = this
    const { venue } = report
    const [only, ...others] = organisationsOf(venue)
    if (!others.length) return void (report.userSelectedOrg = only)
    await this.findOrganisations()
    if (same(report.venue.id, venue.id)) report.userSelectedOrg ??= this.organisations.at(-1)?.id
  }

  private async findOrganisations(): Promise<void> {
    const { venue } = this.report
    const ids = organisationsOf(venue)
    // The person's own stand in the long list of all places, which takes its time.
    if (ids.length < 2) return
    const { organisations = [] } = await filterPreselection.get().catch(() => ({ organisations: [] }))
    if (!same(this.report.venue.id, venue.id)) return
    this.organisations = organisations.filter(({ id }) => ids.includes(String(id)))
  }

  /** The areas that the venue has, and one that the report names although it has gone since. */
  get areas(): VenueArea[] {
    const { venue, form, report } = this
    if (!venue) return []
    const own = areasOf(venue, form.configuration.areas)
    const isGone = !own.some(({ id_vna }) => same(id_vna, report.swasAreaID))
    const named = form.configuration.areas.filter(({ id_vna }) => isGone && same(id_vna, report.swasAreaID))
    return [...own, ...named]
  }

  /** The chosen area. A venue that enters with Next brings its own, if it has only one. */
  get area(): Id {
    const [only, ...others] = this.preset ? this.areas : []
    return only && !others.length ? only.id_vna : this.report.swasAreaID
  }

  /** What the chosen area consists of. */
  get parts(): VenueArea[] {
    return this.venue ? partsOf(this.area, this.form.configuration.areas) : []
  }

  get wantsArea(): boolean {
    return isOn(this.category?.swas_area) && this.areas.length > 0
  }

  chooseArea(id: Id): void {
    // Whoever says in which part it was means the venue that is shown.
    this.save()
    this.mark(undefined)
    Object.assign(this.report, { swasAreaID: id, swasSubAreaId: 0 })
    this.form.banner = []
  }

  choosePart(id: Id): void {
    this.save()
    this.report.swasSubAreaId = id
  }

  /** The marked place that is none of the organisation's venues. */
  get point(): Point | undefined {
    const { lat, lng } = this.report.newLocation
    return same(this.kind, 3) ? pointOf(lat, lng) : undefined
  }

  pin({ lat, lng }: Point, here?: Place): void {
    const { location_name: name, ...before } = this.report.newLocation
    // A call for help is called by its coordinates, which don't hold elsewhere.
    const location_name = name === coordinates(before) ? '' : name
    this.put('3', { here, newLocation: { newVenue: 0, newPoint: 1, lat, lng, venueId: 0, location_name } })
    void this.findAddress()
  }

  private async findAddress(): Promise<void> {
    const { point } = this
    const { newLocation } = this.report
    this.address = newLocation.address_1
    if (!point || this.address) return
    this.address = await this.addresses.run((signal) => addressOf(point, signal)).catch(() => undefined)
    // A pin that came with the report stays as it is.
    const isOwn = pinText(newLocation) !== pinText(this.form.original.newLocation)
    // Where incidents are shown only roughly, it would tell the exact place.
    if (this.address && isOwn && !hidesPlaces()) newLocation.address_1 = this.address
  }

  /** What people call the marked place. */
  name(location_name: string): void {
    this.report.newLocation.location_name = location_name
  }

  describe(notes: string): void {
    this.put('5', { notes })
  }

  override missing(): Missing {
    if (!this.isSaid) {
      const none = 'There is no venue you can report at. Please ask whoever manages your account.'
      return { place: unsaid[this.way] ?? (this.hasVenues ? 'Please choose a venue.' : none) }
    }
    if (!this.venue || !this.wantsArea) return {}
    const { swasSubAreaId: part } = this.report
    return {
      area: !(Number(this.area) > 0) && 'Please choose a part of the venue.',
      part: this.parts.length > 0 && !(Number(part) > 0) && 'Please say where exactly.',
    }
  }

  /** Somebody who is about to say it in another way hasn't said it yet. */
  private get isSaid(): boolean {
    const way = this.isShown ? this.way : this.wayOfReport
    return !!this.preset || (hasPlace(this.report) && !!way && says(way, this.kind))
  }

  override async next() {
    await this.filing
  }

  override save() {
    if (this.preset) this.choose(this.preset)
  }
}

const coordinates = ({ lat, lng }: NewLocation) => [lat, lng].map(degrees).join(', ')
const pinText = ({ lat, lng, address_1 }: NewLocation) => [lat, lng, address_1].join()

const organisationsOf = ({ organisation_id: ids }: ChosenVenue) =>
  String(ids ?? '')
    .split(',')
    .filter(Boolean)

/** Of a stored list what still holds: somebody may work elsewhere now. */
function assigned(venues?: VenueRecord[]): VenueRecord[] | undefined {
  const ids = venueService.getAssignedVenueIds()
  return venues?.filter(({ id }) => ids.some((own) => same(own, id)))
}

export default defineStep({
  field: fields.location,
  step: LocationStep,
  view: () => import('./LocationStep.vue'),
})
