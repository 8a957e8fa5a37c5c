import { same } from '@/core/compare'
import { locateIfAllowed, type Place } from '@/core/device/location'
import { MILE, pointOf, type Point } from '@/core/geometry'
import type { Id } from '@/core/ids'
import { laidOver } from '@/core/laidOver'
import { Latest } from '@/core/latest'
import { Loaded } from '@/core/loaded'
import { network } from '@/core/network'
import { Screen } from '@/core/screen'
import type { MapMarker } from '@/elements/map/content'
import { searchPlaces } from '@/elements/map/places'
import { mergeHvl, type HVLConditionList } from '@/shared/search/conditions/conditions'
import type { VenueRecord } from '@/shared/directory/venueRecord'
import { venueService } from '@/shared/directory/venues'
import { filterPreselection } from '@/shared/device/lists/lists'
import type { Region } from '@/shared/search/location/locations'
import { KnownRecords } from '@/shared/directory/pickers/records'
import { tell, tellFailure } from '@/ui/notices'
import type { LocationVenueData } from '../../model/parts/place'
import type { LocationStep } from './location.step'
import { everyVenue, venuesOf } from './manyVenues'

const unsearched = { postcode: '', radius: '5', distanceType: 'Miles' } as const
const nothing = { venueData: [], regionData: [], polygon_points: [], all_locations: false, ...unsearched }

/** Venues that were chosen one by one, drawn around, found near a postcode, or all of them. */
export class SeveralVenues extends Screen {
  finding = false
  /** Where the device is, if somebody allowed it to say so. */
  here?: Place
  /** What is wrong with the postcode. */
  problem = ''
  private readonly finds = new Latest()
  private readonly known = new KnownRecords<VenueRecord>(venuesOf, ({ id }) => id)
  readonly records = new Loaded(() => this.known.learn(this.ids))
  readonly regions = new Loaded<Region[]>(async () => (await filterPreselection.get()).regions ?? [])

  constructor(private readonly step: LocationStep) {
    super()
    void this.regions.refresh()
    void locateIfAllowed().then((here) => (this.here = here))
    void this.records.refresh()
  }

  get place(): LocationVenueData {
    const { location, locationType } = this.step.report
    return same(locationType, 4) ? location : nothing
  }

  get ids(): Id[] {
    return [this.place.venueData ?? []].flat()
  }

  get venues(): VenueRecord[] {
    // One whose record isn't there yet counts already, but not one that is gone.
    const isComplete = this.records.state === 'there'
    const unnamed = (id: Id) => (isComplete ? [] : [{ id } as VenueRecord])
    return this.ids.flatMap((id) => this.known.get(id) ?? unnamed(id))
  }

  /** How many are named of which this person isn't told. They stay until somebody clears the list or takes all. */
  get untold(): number {
    return this.ids.length - this.venues.length
  }

  get markers(): MapMarker<VenueRecord>[] {
    return this.venues.flatMap((venue) => {
      const place = pointOf(venue.gLat, venue.gLng)
      return place ? [{ ...place, title: venue.venue_name, item: venue }] : []
    })
  }

  get chosenRegions(): Region[] {
    const { regionData = [] } = this.place
    return (this.regions.value ?? []).filter(({ id_rgs }) =>
      regionData.some((one) => same(one.id_rgs, id_rgs)),
    )
  }

  /** What venues must be to be offered: those of the chosen regions, if any are. */
  get conditions(): HVLConditionList | undefined {
    const ids = this.chosenRegions.map(({ id_rgs }) => id_rgs)
    const inRegions: HVLConditionList = ids.length ? [{ key: 'region_id', op: 'IN', value: ids }] : []
    return mergeHvl(this.step.conditions, inRegions).hvl
  }

  choose(venues: VenueRecord[]): void {
    this.known.add(venues.filter(({ venue_name }) => venue_name))
    this.change({ venueData: this.besidesUntold(venues), all_locations: false })
  }

  /** What somebody can see is replaced; the others stay where they stand in the list. */
  private besidesUntold(venues: VenueRecord[]): Id[] {
    const [chosen, shown] = [venues, this.venues].map((list) => list.map(({ id }) => id))
    return [...laidOver(this.ids, chosen, shown, (id) => [id])]
  }

  remove(venue: VenueRecord): void {
    this.choose(this.venues.filter(({ id }) => !same(id, venue.id)))
  }

  chooseRegions(regions: Region[]): void {
    this.change({ regionData: regions.map(({ id_rgs }) => ({ id_rgs })) })
  }

  clear(): void {
    this.finds.stop()
    this.finding = false
    this.change(nothing)
  }

  chooseAll(on: boolean): Promise<void> | void {
    return on ? this.find(() => this.all(), { all_locations: true }) : this.clear()
  }

  /** Every venue that the person may report at. */
  private async all(): Promise<VenueRecord[]> {
    const mine = this.step.conditions && venueService.getAssignedVenueIds().map(String)
    const venues = await everyVenue()
    return mine ? venues.filter(({ id }) => mine.includes(String(id))) : venues
  }

  drawAround(paths: Point[]): Promise<void> {
    const { conditions } = this.step
    const find = (signal: AbortSignal) => venueService.getVenuesByLocation({ paths }, { conditions, signal })
    return this.find(find, { polygon_points: paths })
  }

  /** What to look for near a postcode: as it was typed, or else as it was looked for last. */
  get search() {
    const { postcode, radius, distanceType } = { ...unsearched, ...this.place, ...this.step.typed }
    return { postcode, radius, distanceType }
  }

  type(part: Partial<LocationStep['typed']>): void {
    Object.assign(this.step.typed, part)
    this.problem = ''
  }

  async searchNear(): Promise<void> {
    const { search } = this
    const miles = (Number(search.radius) * (search.distanceType === 'Km' ? 1000 : MILE)) / MILE
    this.problem = !search.postcode?.trim()
      ? 'Please enter valid postcode.'
      : !(miles > 0)
        ? 'Please enter how far around it.'
        : ''
    if (this.problem) return
    await this.find(async (signal) => {
      const centre = await this.placeOf(search.postcode, signal)
      if (!centre) return undefined
      const area = { location: { lat: centre.lat, long: centre.lng }, radius: miles }
      return venueService.getVenuesByLocation(area, { conditions: this.step.conditions, signal })
    }, search)
  }

  private async placeOf(postcode: string, signal: AbortSignal): Promise<Point | undefined> {
    try {
      const [place] = await searchPlaces(postcode.trim(), undefined, signal)
      if (!place) this.problem = 'Please enter valid postcode.'
      return place
    } catch {
      signal.throwIfAborted()
      this.problem = network.online ? 'Request failed.' : 'Looking for a postcode needs a network.'
      return undefined
    }
  }

  /** What is found takes the place of what was chosen; a search that fails changes nothing. */
  private async find(
    search: (signal: AbortSignal) => Promise<VenueRecord[] | undefined>,
    how: LocationVenueData,
  ): Promise<void> {
    this.finding = true
    try {
      const venues = await this.finds.run(search)
      if (!venues) return
      // Until then nobody knows which ones stay.
      const isComplete = how.all_locations || this.records.state === 'there'
      if (!isComplete && !(await this.records.refreshed())) return tell(this.records.failure, 'failure')
      if (!venues.length) tell('No venue was found there.')
      this.known.add(venues)
      if (!this.regions.value) await this.regions.refresh()
      const regionData = [...new Set(venues.map(({ region_vns }) => region_vns))].flatMap((id) =>
        (this.regions.value ?? []).filter(({ id_rgs }) => same(id_rgs, id)).map(({ id_rgs }) => ({ id_rgs })),
      )
      const venueData = how.all_locations ? venues.map(({ id }) => id) : this.besidesUntold(venues)
      this.change({ ...nothing, ...how, venueData, regionData })
      for (const name of Object.keys(unsearched)) delete this.step.typed[name as keyof typeof unsearched]
    } catch (failure) {
      tellFailure(failure)
    } finally {
      this.finding = false
    }
  }

  /** The police and the keyholders are those of the venue that was chosen last. */
  private change(part: LocationVenueData): void {
    const place = { ...nothing, ...this.place, ...part }
    const last = [place.venueData ?? []].flat().at(-1)
    const { venue } = this.step.report
    const named = this.known.get(last!) ?? (same(venue.id, last) ? venue : { id: last! })
    this.step.put('4', { ...place, here: this.here, venue: last === undefined ? undefined : named })
  }

  override leave(): void {
    this.finds.stop()
    super.leave()
  }
}
