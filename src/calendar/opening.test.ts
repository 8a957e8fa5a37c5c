/*
 * Opens the calendar twice against a server that fails once, with the incident form gone from the
 * device.
 */
import { expect, test } from 'vitest'
import { dataBaseObj } from '@/core/tables'
import { service, signIn } from '../../tests/support/service'
import { StaffCalendar } from './staffCalendar'

test('the calendar brings the form for incidents onto the device, and opens without it', async () => {
  await signIn()
  const form = await dataBaseObj.firstRow('incidentConfig')
  await dataBaseObj.replaceTables({ incidentConfig: [] })
  service.refuseNext('GenerateIncidentReport', 500)
  const calendar = new StaffCalendar()
  await calendar.open()
  expect(calendar.feed.state).toBe('there')
  await new StaffCalendar().open()
  // `open` doesn't wait for the form, so the row is polled until it is back.
  await expect.poll(() => dataBaseObj.firstRow('incidentConfig')).toEqual(form)
})
