/*
 * Asks for the venue of a report and keeps the answer in the report itself, not in the step.
 * `choose` writes the venue, and `missing` reads the report back when the form wants to know
 * whether it may go on. A press that leaves the venue missing starts a search for a single venue,
 * whose result decides between two messages.
 */
import type { VenueRecord } from '@/shared/directory/venueRecord'
import { venueService, venuesToReportAt } from '@/shared/directory/venues'
import { hasPlace } from '../rules/counts'
import { fields } from '../rules/fields'
import { defineStep, ReportStep, type Missing, type Press } from './contract'

/** Where it happened: one of the organisation's venues. */
export class LocationStep extends ReportStep {
  readonly title = this.label('Where did it happen?')
  readonly conditions = venuesToReportAt()
  /** Known once somebody wanted to go on without a venue. */
  private nothingToChoose = false

  get venue(): VenueRecord | undefined {
    const { venue } = this.form.report
    // An id that is absent or not a number becomes NaN, which fails the comparison just as '-1'
    // does.
    return Number(venue.id) > 0 ? (venue as VenueRecord) : undefined
  }

  choose(venue: VenueRecord | null | undefined): void {
    const { report } = this.form
    report.locationType = '0'
    report.chooseVenue(venue ? { ...venue } : undefined)
    report.location = { locationType: '0', venueData: venue?.id, swasArea: '' }
    this.form.banner = []
  }

  override missing(): Missing {
    if (hasPlace(this.form.report)) return {}
    return {
      venue: this.nothingToChoose
        ? 'There is no venue you can report at. Please ask whoever manages your account.'
        : 'Please choose a venue.',
    }
  }

  override mark(press: Press | undefined) {
    super.mark(press)
    if (press && this.errors.venue) void this.lookForVenues()
  }

  private async lookForVenues(): Promise<void> {
    const request = { limit: 1, conditions: this.conditions }
    const found = await venueService.search('', request).catch(() => undefined)
    // A failed search leaves `found` undefined, and undefined is not 0, so being offline never
    // reads as having no venues.
    this.nothingToChoose = found?.rows.length === 0
  }
}

export default defineStep({
  field: fields.location,
  step: LocationStep,
  view: () => import('./LocationStep.vue'),
})
