/*
 * Checks how records attached in a register get into a report. They go in through `attach`, the
 * wizard takes them over while it opens, and the outcome is read from the report, from
 * `isAttached` and from the service's own link table. `beforeEach` sets `outbox.layOver` and signs
 * in before a wizard is made.
 */
import { beforeEach, expect, test } from 'vitest'
import { modules } from '@/core/modules'
import { outbox } from '@/shared/device/outbox/outbox'
import { fields } from '@/shared/questions/formFields'
import { attach, detach, isAttached } from '@/shared/records/attached'
import { service, signIn } from '../../tests/support/service'
import { layOver } from './layOver'
import { ReportWizard } from './wizard'

const attachVehicle = (id: number) =>
  attach({ module: modules.vehicle, id, record: { id_vtk: id, make_vtk: '<b>Not Entered</b>' } })

/**
 * Reads the service's table directly, so it shows what a save wrote and not what the form still
 * holds.
 */
const linked = (incident: unknown) =>
  service.store
    .all<{ id: number }>(
      'SELECT other_id AS id FROM record_links WHERE module = 213 AND record_id = ? AND other_module = 265',
      [incident],
    )
    .map(({ id }) => id)

beforeEach(() => {
  outbox.layOver = layOver
  return signIn()
})

test('vehicles chosen in their register are part of the next report, each once, and can be taken out', async () => {
  for (const id of [3, 4, 4, 5]) attachVehicle(id)
  detach(modules.vehicle, 5)
  const wizard = new ReportWizard({ category: '1' })
  await wizard.opening.refresh()
  const { report } = wizard.form!
  // 4 was attached twice and 5 detached again, which leaves 3 and 4. The marked-up make arrives as
  // an empty text.
  expect(report.vehicles).toEqual([
    { id_vtk: 3, make_vtk: '' },
    { id_vtk: 4, make_vtk: '' },
  ])
  // Taking a record into a report uses the attachment up, so the next report doesn't get it again.
  expect(isAttached(modules.vehicle, 3)).toBe(false)
  // Reports of a fire alarm don't ask for vehicles.
  Object.assign(report, { outcomeID: 10, typeId: 203 })
  const shown = () => wizard.form!.onTheWay.flatMap((page) => page.fields)
  expect(shown()).toContain(fields.selectedVehicles)

  Object.assign(report, { outcomeID: 14, typeId: 104 })
  await wizard.form!.save()
  expect(linked(report.incidentId)).toEqual([3, 4])
  report.vehicles = report.vehicles.slice(1)
  await wizard.form!.save()
  expect(linked(report.incidentId)).toEqual([4])
  wizard.leave()
})

test('somebody chosen in the register of offenders goes into a draft, but into no incident that is only corrected', async () => {
  const named = async (incident: number) => {
    const wizard = new ReportWizard({ incident })
    await wizard.opening.refresh()
    const { report } = wizard.form!
    wizard.leave()
    return report.offenders
  }
  const incident = (status: string) =>
    service.store.one<{ id: number }>(`SELECT id FROM incidents WHERE reporter_id = 1 AND status ${status}`)!
      .id
  const record = { id_usr: 7, firstname_usr: 'Unknown', lastname_usr: 'Crake' }
  attach({ module: modules.offender, id: 7, record })
  // The incident that is no draft has to come first: it must leave the record attached, or the
  // draft after it would find nothing to take.
  expect(await named(incident('<> 4'))).toEqual([])
  expect(await named(incident('= 4'))).toEqual([record])
  expect(isAttached(modules.offender, 7)).toBe(false)
})
