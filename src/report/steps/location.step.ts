import { isOn } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { label } from '@/core/labels'
import type { VenueRecord } from '@/shared/directory/venueRecord'
import { myVenues } from '@/shared/directory/venues'
import { defineStep, ReportStep } from './contract'

/** Where it happened: one of the organisation's venues. */
export class LocationStep extends ReportStep {
  readonly title = label('incident', 48, 'Where did it happen?')
  checked = false

  get venue(): VenueRecord | undefined {
    const { venue } = this.form.report
    return Number(venue.id) > 0 ? (venue as VenueRecord) : undefined
  }

  /** Some people may report for their own venues only. */
  get conditions() {
    const restricted = isOn(configuration.get('userInfo')?.user_config.restrict_accessto_venues)
    return restricted ? myVenues() : undefined
  }

  choose(venue: VenueRecord | null | undefined): void {
    const { report } = this.form
    report.locationType = '0'
    report.venue = venue ? { ...venue } : { id: '-1' }
    report.location = { locationType: '0', venueData: venue?.id, swasArea: '' }
    report.policeForceId = venue?.police_force ?? 0
    report.sectorId = venue?.sector_id ?? -1
    this.form.banner = []
  }

  get error(): string | undefined {
    return this.checked && !this.venue ? 'Please choose a venue.' : undefined
  }

  override next() {
    this.checked = true
    return !this.error || this.form.lenient || this.refuse()
  }
}

export default defineStep({
  field: 48,
  step: LocationStep,
  view: () => import('./LocationStep.vue'),
})
