/*
 * Shapes the detail of an incident into a title, a status, facts and sections of linked records.
 * The people come ready from peopleOf, while vehicles, other incidents and places are mapped here
 * from the lists in the detail. The record pairs the request for a detail with the view that is
 * made of it, and is the file's only export.
 */
import { symRoundedFlag } from '@quasar/extras/material-symbols-rounded'
import { listOf } from '@/core/compare'
import { label } from '@/core/labels'
import { hidesPlaces } from '@/elements/map/restricted'
import type { IncidentDetailRecord } from '@/shared/registers/incidents/details'
import { IncidentReport } from '@/shared/registers/incidents/incidentReport'
import { incidentLink, statusTones, vehicleLink } from '@/shared/records/links'
import {
  entered,
  filled,
  joined,
  type Place,
  type RecordScreen,
  type RecordSection,
} from '@/shared/records/record'
import { peopleOf } from './people'
import { addressOf, placeText } from '@/shared/registers/incidents/told/place'
import { periodOf } from './texts'

/**
 * The count is that of the links given, so three offenders give 3. A missing list counts as empty
 * and gives 0.
 */
const links = (name: string, title: string, links: RecordSection['links'] = []): RecordSection => ({
  name,
  label: title,
  count: links.length,
  links,
})

/** An incident in short, for where nobody may be taken away to its page. */
const record: RecordScreen<IncidentDetailRecord> = {
  role: 'incidentReport',
  load: IncidentReport.getIncidentReportDetail,

  view(detail) {
    const { incident_details: details, linked_vehicles, linked_incident, linked_locations } = detail
    const { offenders, victims, witnesses } = peopleOf(detail)
    const vehicles = listOf(linked_vehicles).map((one) =>
      vehicleLink({
        id_vtk: one.id_vtk,
        licence_plate_vtk: joined('', one.licence_plate_vtk),
        colour: joined('', one.colour_vtk),
        make_vtk: joined('', one.make_vtk),
        model_vtk: joined('', one.model_vtk),
      }),
    )
    // The spread comes first so that the names set after it win over any of the same name in the
    // linked incident. An outcome of null becomes undefined.
    const incidents = listOf(linked_incident).map((one) =>
      incidentLink({
        ...one,
        id: one.inc_id,
        reference: one.reference_no,
        outcome: one.outcome ?? undefined,
      }),
    )
    // Where places are to be hidden the section gets an empty list, whatever the detail holds. A
    // place with a missing or empty name takes the text of the incident's own place.
    const places = listOf(hidesPlaces() ? [] : (linked_locations as Place[])).map((place) => ({
      ...place,
      name: place.name || placeText(detail),
    }))
    // Without a status name there is no state at all; a name that statusTones doesn't know is
    // still shown, in the neutral tone.
    return {
      title: joined(': ', details.incident_category, details.reference_no),
      icon: symRoundedFlag,
      states: details.statusName
        ? [{ label: details.statusName, tone: statusTones[details.statusName] ?? 'neutral' }]
        : [],
      facts: [
        {
          label: label('incident', 1008, 'Report title'),
          value: entered(details.incident_title),
          full: true,
        },
        { label: label('incident', 2672, 'Reference'), value: details.reference_no },
        { label: label('incident', 10, 'Category'), value: entered(details.incident_category) },
        { label: label('incident', 12, 'Type'), value: entered(details.Type) },
        { label: label('incident', 11, 'Outcome'), value: entered(details.Outcome) },
        { label: label('incident', 2776, 'Start'), value: periodOf(details), full: true },
        { label: 'Place', value: joined('\n', placeText(detail), ...addressOf(details)), full: true },
        { label: 'Reported by', value: entered(details.reported_by), full: true },
      ],
      sections: filled(
        links('offenders', 'Offenders', offenders),
        links('victims', label('incident', 2615, 'Victims'), victims),
        links('witnesses', label('incident', 2675, 'Witnesses'), witnesses),
        links('vehicles', label('incident', 2769, 'Vehicles'), vehicles),
        links('incidents', 'Incidents', incidents),
        { name: 'places', label: label('app_common', 3172, 'Places'), places, zoom: 5 },
      ),
    }
  },
}
export default record
