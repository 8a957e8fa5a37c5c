import { same } from '@/core/compare'
import { modules } from '@/core/modules'
import { takeAttached } from '@/shared/records/attached'
import { tell } from '@/ui/notices'
import { withoutFillers } from './model/parts/people'
import type { Vehicle } from './model/parts/vehicles'
import type { Report } from './model/report'

/** Puts the vehicles that somebody chose in their register into a report, each once. Whether there were any. */
export function bringAttached(report: Report): boolean {
  const chosen = takeAttached(modules.vehicle).map(({ record }) => withoutFillers(record as Vehicle))
  const added = chosen.filter(
    ({ id_vtk }) => !report.vehicles.some((vehicle) => same(vehicle.id_vtk, id_vtk)),
  )
  if (!added.length) return false
  report.vehicles = [...report.vehicles, ...added]
  report.involvedVehicles = { areVehicleInvolved: 'yes', vehicleList: report.vehicles }
  const plates = added.map(({ licence_plate_vtk }) => licence_plate_vtk || 'A vehicle without a plate')
  tell(`${plates.join(', ')} ${added.length === 1 ? 'is' : 'are'} part of this report.`)
  return true
}
