/*
 * Checks the record from a report's state to the JSON that waits in the queue. Each case puts a
 * few members over a new report, builds the record from all parts and passes it through
 * submissionRecord, so what is compared has already lost its undefined members. The cases cover
 * starting values, times and places, repeated or circular objects, and the answers about vehicles.
 */
import { describe, expect, it } from 'vitest'
import { readQuestions } from '@/shared/questions/question'
import { incidentReportRecord, submissionRecord } from './record'
import { Report } from './report'

describe('the record that is sent', () => {
  const form = { dynamicQues: [], allDynamicQuesCount: 0, displayedDynamicQuesCount: 0 }
  // Members that a case doesn't name keep their starting values. The form has no questions, so
  // nothing depends on answers.
  const record = (parts: Partial<Report> = {}): object => {
    const report = Object.assign(new Report(readQuestions([])), parts)
    return submissionRecord(incidentReportRecord(report, form), report, 'submit')
  }

  it('starts with what the server expects of an empty report', () => {
    const sent = record() as { date: string }
    expect(sent).toMatchObject({
      ...{ categoryID: -1, outcomeID: -1, typeId: -1, venueID: '-1', swasAreaID: 0, swasSubAreaId: 0 },
      ...{ userID: 0, linked_incident_id: -1, product: { allProduct: [], totalProductValue: [] } },
      ...{ civilRecovery: {}, securityIncident: null, comment: null, dynamicQues: [] },
      ...{ fileid: [], delete_images: [] },
      ...{ addLocationFields: {}, KeyholderData: {}, keyholder: {}, incidentId: -1, insertType: 'submit' },
    })
    // A time given to the minute can lie almost 60 seconds back; one more second is left for the
    // run.
    expect(Math.abs(Date.parse(sent.date) - Date.now())).toBeLessThan(61_000)
  })

  it('sends times in UTC, and a place by its kind', () => {
    // The text is day first, so this is 4 May. 13:45 becomes 12:45 because local time is then an
    // hour ahead of UTC, which the test needs from its time zone.
    expect(record({ date: '04-05-2023 13 45' })).toMatchObject({ date: '2023-05-04T12:45:00.000Z' })
    const several = record({ locationType: 4, location: { venueData: [3, 8] } })
    expect(several).toMatchObject({ venues: [3, 8], regions: [] })
    expect(several).not.toHaveProperty('venueID')
    expect(record({ locationType: '5', location: { notes: 'Car park' } })).toMatchObject({
      notes: 'Car park',
    })
    expect(record({ newLocation: { lat: 1 } })).toMatchObject({ addLocationFields: {} })
  })

  it('writes one thing in two places twice, nothing inside itself, and no text that only screens show', () => {
    const vehicle: Record<string, unknown> = { id_vtk: 3, make_vtk: '<b>Not Entered</b>' }
    // JSON.stringify would throw on this circle if the replacer didn't leave the inner object out.
    vehicle.itself = vehicle
    const sent = record({ vehicles: [vehicle], linked_vehicle_incident: [vehicle] })
    expect(sent).toMatchObject({
      vehicle: [{ id_vtk: 3, make_vtk: '' }],
      linked_vehicle_incident: [{ id_vtk: 3 }],
    })
    expect(sent).not.toHaveProperty('vehicle[0].itself')
  })
  it('says that there was no vehicle only for somebody who said so', () => {
    const answered = (answer: 'yes' | 'no') =>
      record({ involvedVehicles: { areVehicleInvolved: answer }, vehicleIncident: answer })
    const none = { vehicle: [], linked_vehicle_incident: [] }
    expect(answered('no')).toMatchObject({ ...none, areVehicleInvolved: 'no', vehicleIncident: 'no' })
    // Parsing gives a value of type any, so that the members can be read; the content stays the
    // same.
    const undecided = JSON.parse(JSON.stringify(answered('yes')))
    expect([undecided.vehicle, undecided.linked_vehicle_incident]).toEqual([undefined, undefined])
    // The last one was taken out.
    const involvedVehicles = { areVehicleInvolved: 'yes' as const, vehicleList: [] }
    // Unlike the undecided report above, this one sends empty lists, and its two answers become
    // empty texts.
    const emptied = record({ involvedVehicles, vehicleIncident: 'yes', wereDescribed: true })
    expect(emptied).toMatchObject({ ...none, areVehicleInvolved: '', vehicleIncident: '' })
  })
})
