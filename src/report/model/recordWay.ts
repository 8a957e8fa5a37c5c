import { locationTrack, startLocationTracking, stopLocationTracking } from '@/core/device/location'
import { recordsWay } from '../rules/classification'
import type { CategoryOutcomeTypeList } from './configuration'
import type { Report } from './report'

/**
 * Records the device's way as long as the report's type wants it, from where it was: also after another type, and when
 * the page was closed. Only whoever writes a report from its beginning goes the way that belongs to it.
 */
export function recordWay(report: Report, list: CategoryOutcomeTypeList): void {
  if (report.editing) return
  if (!recordsWay(report, list)) return stopLocationTracking()
  startLocationTracking(report.location_details)
  report.location_details = locationTrack
}
