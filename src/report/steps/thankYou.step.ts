import { same } from '@/core/compare'
import { pointOf } from '@/core/geometry'
import { Loaded } from '@/core/loaded'
import { modules } from '@/core/modules'
import { can } from '@/core/rights'
import { bringUpToDate } from '@/core/upToDate'
import type { MapMarker } from '@/elements/map/content'
import { IncidentReport } from '@/shared/registers/incidents/incidentReport'
import { ratingsOf, type Rating } from '@/shared/registers/incidents/rating'
import { RecordNotes } from '@/shared/records/notes/recordNotes'
import { fields } from '@/shared/questions/formFields'
import { defineStep, ReportStep } from './contract'
import { venuesOf } from './location/manyVenues'

/** The end of a report: its number, and what is left to do with it. */
export class ThankYouStep extends ReportStep {
  /** What the report is known by from now on. */
  number = ''
  ratings: Rating[] = []
  /** Somebody changed them, and the report's receipt says no longer how they are. */
  private isRated = false
  markers: MapMarker[] = []
  readonly notes = new RecordNotes({
    module: modules.incidentReport,
    record: this.form.receipt!.inc_id,
  })
  readonly details = new Loaded((signal) => this.load(signal))

  override enter() {
    void this.details.refresh()
    void this.findPlaces()
  }

  private async load(signal: AbortSignal): Promise<void> {
    const { inc_id, reference_no, priority_id, severity_id } = this.form.receipt!
    this.number = reference_no ?? String(inc_id)
    // Some people may write reports and see none.
    if (!can('incidentReport', 'view')) return
    const details = await IncidentReport.getIncidentReportDetail(inc_id, signal)
    this.number = details.incident_details.reference_no ?? this.number
    this.ratings = ratingsOf(details, this.isRated ? {} : { priority: priority_id, severity: severity_id })
  }

  /** After a change, of which the answer may have got lost. */
  async renewRatings(): Promise<void> {
    this.isRated = true
    await bringUpToDate(() => this.details.renew())
  }

  /** Several venues each have their place; a report without a venue has none. */
  private async findPlaces(): Promise<void> {
    const { locationType, location } = this.form.report
    const { lat, long } = this.form.receipt!
    if (same(locationType, 4)) {
      const venues = await venuesOf([location.venueData ?? []].flat()).catch(() => [])
      this.markers = venues.flatMap(({ gLat, gLng, venue_name }) => markerAt(gLat, gLng, venue_name))
    } else if (!same(locationType, 5)) {
      this.markers = markerAt(lat, long, 'Set lat/lon values for this property')
    }
  }
}

function markerAt(latitude: unknown, longitude: unknown, title: string): MapMarker[] {
  const place = pointOf(latitude, longitude)
  return place ? [{ ...place, title }] : []
}

export default defineStep({
  field: fields.thankYou,
  step: ThankYouStep,
  view: () => import('./ThankYouStep.vue'),
})
