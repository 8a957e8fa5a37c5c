/*
 * Tells the shared record screen how to load and show one vehicle. `load` fetches the details and
 * has the venue added by its id, and `view` turns the result into a title, states, facts, pictures
 * and linked sections. Equipment comes in the same shape, so `elsewhere` looks at the loaded
 * details and gives the address of its own page. Reports take the vehicle from these details too,
 * through `reportedVehicle`.
 */
import { symRoundedDirectionsCar } from '@quasar/extras/material-symbols-rounded'
import { isOn, listOf } from '@/core/compare'
import { friendlyTime } from '@/core/dates'
import type { Id } from '@/core/ids'
import { modules } from '@/core/modules'
import { recordAddress } from '@/shared/application/navigation/modules'
import { withVenue } from '@/shared/directory/venues'
import { filledWith } from '@/shared/forms/recordForm/fields'
import { editedText } from '@/shared/forms/recordForm/texts'
import type { LinkedImage } from '@/shared/media/recordPictures/recordPictures'
import { incidentLink, offenderLink, type LinkedIncident, type LinkedPerson } from '@/shared/records/links'
import { entered, filled, type Fact, type Place, type RecordScreen } from '@/shared/records/record'
import { vehicleDetails, type LinkedVenue } from './requests'

/** A vehicle with all that the service knows of it. */
type Vehicle = Record<string, string | number | null | undefined>

/**
 * The vehicle itself comes as a list, of which only the first entry is read. The other lists may
 * be missing, so they go through `listOf` before anything is read from them.
 */
export interface VehicleDetail {
  vehicle_detail: Vehicle[]
  linked_offender?: LinkedPerson[]
  incident?: LinkedIncident[]
  linked_locations?: Place[]
  linked_images?: LinkedImage[]
  linked_venus?: LinkedVenue[]
  /** The name of the venue that it belongs to. */
  venue?: string
  link?: { previous?: Id; next?: Id }
}

/** Some servers write "&" as "&amp;" in these. */
const texts = ['make_vtk', 'model_vtk', 'colour_vtk', 'description_vtk'] as const

/** What a report takes of a vehicle. */
export const reportedVehicle = ({ vehicle_detail: [vehicle] }: VehicleDetail) => ({
  ...vehicle,
  ...filledWith(texts, (name) => editedText(vehicle[name])),
})

/** What is known of some vehicles, mostly from registration offices. */
const registered: [label: string, field: string][] = [
  ['Year of manufacture', 'year_of_manufacture_vtk'],
  ['MOT', 'mot_vtk'],
  ['Tax status', 'tax_status_vtk'],
  ['First registered', 'date_of_first_registration_vtk'],
  ['Fuel', 'fuel_type_vtk'],
  ['Cylinder capacity', 'cylinder_capacity_vtk'],
  ['CO₂ emissions', 'co2_emissions_vtk'],
  ['Type approval', 'type_approval_vtk'],
  ['Wheel plan', 'wheel_plan_vtk'],
  ['Revenue weight', 'revenue_weight_vtk'],
  ['Tax for six months', 'six_month_rate_vtk'],
  ['Tax for twelve months', 'twelve_month_rate_vtk'],
]

/** 0 stands for tax details that nobody entered. */
const tax = (value: unknown) => (String(value) === '0' ? undefined : entered(value))

/**
 * Make, model, colour and the other fixed facts are in the list even without a value. Those from
 * `registered` and the venue are there only if they have one, as few vehicles would fill so many
 * rows.
 */
function factsOf(vehicle: Vehicle, venue?: string): Fact[] {
  const more = registered.map(([label, field]) => ({ label, value: entered(vehicle[field]) }))
  return [
    { label: 'Make', value: entered(vehicle.make_vtk) },
    { label: 'Model', value: entered(vehicle.model_vtk) },
    { label: 'Colour', value: entered(vehicle.colour_vtk) },
    { label: 'Taxed', value: tax(vehicle.taxed_vtk) },
    { label: 'Tax details', value: tax(vehicle.tax_details_vtk) },
    { label: 'MOT details', value: entered(vehicle.mot_details_vtk) },
    ...more.filter(({ value }) => value),
    ...(venue ? [{ label: 'Venue', value: venue, full: true }] : []),
    { label: 'Description', value: entered(vehicle.description_vtk), full: true },
    { label: 'Last changed', value: friendlyTime(entered(vehicle.updated_time)), full: true },
  ]
}

const record: RecordScreen<VehicleDetail> = {
  role: 'vehicle',

  // Notes name equipment by the number of vehicles. It has a category and no plate.
  elsewhere({ vehicle_detail: [{ id_vtk, licence_plate_vtk, title_vtk } = {}] }) {
    // A category that is missing, empty or 0 becomes NaN or 0, so the record stays a vehicle.
    // Category "3" without a plate is equipment, with a plate it is a vehicle. An empty
    // `vehicle_detail` counts as a vehicle as well, through the default in the parameters.
    const isEquipment = Number(title_vtk) && !entered(licence_plate_vtk)
    return isEquipment ? recordAddress(modules.Equipment, id_vtk!) : undefined
  },

  async load(id, signal) {
    const detail = await vehicleDetails<VehicleDetail>(id, signal)
    // Only the first linked venue counts. Without one, `withVenue` gets undefined for the id.
    return withVenue(detail, listOf(detail.linked_venus)[0]?.id_vns)
  },

  view({ vehicle_detail, venue, linked_offender, incident, linked_locations, linked_images, link }) {
    // With an empty list the fields are read from an empty object, so that `view` doesn't throw.
    const [vehicle = {}] = vehicle_detail
    const incidents = listOf(incident).map(incidentLink)
    const offenders = listOf(linked_offender).map(offenderLink)
    const places = listOf(linked_locations)
    // The plate type may come as a number or as text, so it is compared as text: 2 and "2" both
    // mark a partial plate. Both states can show at once.
    return {
      title: entered(vehicle.licence_plate_vtk) ?? 'Unknown',
      states: [
        ...(String(vehicle.licence_plate_type) === '2'
          ? [{ label: 'Partial plate', tone: 'neutral' as const }]
          : []),
        ...(isOn(vehicle.possible_false_plate)
          ? [{ label: 'Possibly a false plate', tone: 'warning' as const }]
          : []),
      ],
      facts: factsOf(vehicle, venue),
      pictures: listOf(linked_images),
      icon: symRoundedDirectionsCar,
      link,
      hasNotes: isOn(vehicle.add_comm),
      showsNotes: true,
      sections: filled(
        { name: 'incidents', label: 'Incidents', count: incidents.length, links: incidents },
        { name: 'offenders', label: 'Offenders', count: offenders.length, links: offenders },
        { name: 'places', label: 'Locations', places, zoom: 5 },
      ),
    }
  },
}
export default record
