import type { VenueRecord } from '@/shared/directory/venueRecord'
import { venuesToReportAt } from '@/shared/directory/venues'
import { hasPlace } from '../rules/counts'
import { fields } from '../rules/fields'
import { defineStep, ReportStep } from './contract'

/** Where it happened: one of the organisation's venues. */
export class LocationStep extends ReportStep {
  readonly title = this.label('Where did it happen?')
  readonly conditions = venuesToReportAt()

  get venue(): VenueRecord | undefined {
    const { venue } = this.form.report
    return Number(venue.id) > 0 ? (venue as VenueRecord) : undefined
  }

  choose(venue: VenueRecord | null | undefined): void {
    const { report } = this.form
    report.locationType = '0'
    report.chooseVenue(venue ? { ...venue } : undefined)
    report.location = { locationType: '0', venueData: venue?.id, swasArea: '' }
    this.form.banner = []
  }

  get error(): string | undefined {
    return this.checked && !hasPlace(this.form.report) ? 'Please choose a venue.' : undefined
  }

  override next() {
    this.checked = true
    return !this.error || this.form.lenient || this.refuse()
  }
}

export default defineStep({
  field: fields.location,
  step: LocationStep,
  view: () => import('./LocationStep.vue'),
})
