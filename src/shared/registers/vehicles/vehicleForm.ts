/*
 * Tells the shared record form how a vehicle is shown, fetched and saved. `load` lays the edited
 * fields over the whole stored record, and `sentVehicle` turns that state into what the server
 * takes, so fields without an input travel along from the one to the other. Both ways of saving go
 * through `sentVehicle`; an update also puts the earlier state through it, so that the two can be
 * compared in the same shape.
 */
import { address, constanObject } from '@/core/addresses'
import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import type { VenueRecord } from '@/shared/directory/venueRecord'
import { withUnchanged } from '@/shared/forms/entries/difference'
import { filledWith, type Choice, type Section } from '@/shared/forms/recordForm/fields'
import type { RecordKind, Stored } from '@/shared/forms/recordForm/recordForm'
import { editedText } from '@/shared/forms/recordForm/texts'
import { pictureKinds } from '@/shared/media/recordPictures/kinds'
import type { LinkedImage } from '@/shared/media/recordPictures/recordPictures'
import { texts } from './fields'
import { vehicleDetails, venueOf, type LinkedVenue } from './requests'

/**
 * Follows the list in `fields`: a name added there becomes a required string in `VehicleFields`
 * and may be used in the sections.
 */
type Text = (typeof texts)[number]

/** What the form holds of a vehicle. Everything else goes back to the server as it came. */
export interface VehicleFields extends Record<Text, string> {
  id_vtk: Id
  venue_vtk?: VenueRecord | null
  /** To which it belongs where nobody chooses another. */
  venues_usr2?: Id[]
}

/**
 * Strings, since the form holds texts. `load` turns the stored type into one of these two, so the
 * ids of `plateTypes` have to stay the same as what it gives.
 */
export const FULL = '1'
export const PARTIAL = '2'
export const plateTypes: Choice[] = [
  { id: FULL, label: 'Full plate' },
  { id: PARTIAL, label: 'Partial plate' },
]
const falsePlate: Choice[] = [
  { id: '0', label: 'No' },
  { id: '1', label: 'Yes' },
]

const look: Section<Text> = {
  title: 'What it looks like',
  fields: [
    { name: 'make_vtk', label: 'Make' },
    { name: 'model_vtk', label: 'Model' },
    { name: 'colour_vtk', label: 'Colour' },
    { name: 'year_of_manufacture_vtk', label: 'Year of manufacture' },
    { name: 'description_vtk', label: 'Description', as: 'lines' },
  ],
}

export const vehicleSections = {
  plate: {
    fields: [
      { name: 'licence_plate_vtk', label: 'Plate', wide: true },
      {
        name: 'licence_plate_type',
        label: 'How much of the plate is known?',
        as: 'buttons',
        options: plateTypes,
      },
      {
        name: 'possible_false_plate',
        label: 'Could the plate be false?',
        as: 'buttons',
        options: falsePlate,
      },
    ],
  },
  look,
  tax: {
    title: 'Tax and MOT',
    fields: [
      { name: 'taxed_vtk', label: 'Taxed' },
      { name: 'tax_details_vtk', label: 'Tax details' },
      { name: 'mot_vtk', label: 'MOT' },
      { name: 'mot_details_vtk', label: 'MOT details' },
    ],
  },
} satisfies Record<string, Section<Text>>

/**
 * The tuple promises one vehicle, which lets `load` take the first entry without asking whether it
 * is there.
 */
interface VehicleDetails {
  vehicle_detail: [Record<string, unknown>]
  linked_images?: LinkedImage[]
  linked_venus?: LinkedVenue[]
}

export const vehicleForm: RecordKind<VehicleFields> = {
  role: 'vehicle',
  name: 'vehicle',
  titles: { add: 'Add New Vehicle', edit: 'Edit Vehicle' },
  saved: { added: 'Vehicle added successfully.', changed: 'Vehicle details updated successfully.' },
  pictures: pictureKinds.vehicle,
  // The venue goes into a copy of `look`, so `vehicleSections.look` stays without it. It couldn't
  // stand there anyway: `venue_vtk` holds a record and is no `Text`.
  sections: () => [
    vehicleSections.plate,
    { ...look, fields: [...look.fields, { name: 'venue_vtk', label: 'Venue', wide: true }] },
    'pictures',
    vehicleSections.tax,
  ],
  // The empty texts come first, so that the lines after them can replace two: a new vehicle starts
  // with a full plate that isn't thought false.
  blank: () => ({
    ...filledWith(texts, () => ''),
    id_vtk: 0,
    licence_plate_type: FULL,
    possible_false_plate: '0',
  }),
  load,
  async insert(entered, sent) {
    const url = constanObject.AddNewVechile
    const fields = { ...sentVehicle(entered), ...sent }
    return (await send<{ data: Id }>(url, fields, WebRequestType.AddNewVechile)).data
  },
  // Both states pass through `sentChange` first, so a venue that was taken away shows up as a
  // difference: `venues_usr2` was `[5]` and is now `['']`. `sent` comes last and wins over a field
  // of the same name.
  update: (id, entered, sent, before) =>
    send(
      address(constanObject.UpdateVechile, id),
      { ...withUnchanged(sentChange(entered), sentChange(before), together), ...sent },
      WebRequestType.UpdateVechile,
    ),
}

async function load(id: Id, signal: AbortSignal): Promise<Stored<VehicleFields>> {
  const { vehicle_detail, linked_images, linked_venus } = await vehicleDetails<VehicleDetails>(id, signal)
  const [vehicle] = vehicle_detail
  const venue_vtk = await venueOf(linked_venus)
  // Later entries win: the raw record, then its texts made ready for editing, then the fields with
  // a rule of their own. A plate stored as "Unknown" opens empty, and a type that isn't the same
  // as 1 opens as partial.
  return {
    fields: {
      ...vehicle,
      ...filledWith(texts, (name) => editedText(vehicle[name])),
      id_vtk: id,
      licence_plate_vtk: vehicle.licence_plate_vtk === 'Unknown' ? '' : editedText(vehicle.licence_plate_vtk),
      licence_plate_type: same(vehicle.licence_plate_type, 1) ? FULL : PARTIAL,
      possible_false_plate: same(vehicle.possible_false_plate, 1) ? '1' : '0',
      venue_vtk,
    },
    images: linked_images,
  }
}

/**
 * Takes the venue out and puts it back only if there is one, now with its id: venue 5 gives
 * `venues_usr2: [5]` in place of the vehicle's own. Without a venue the last spread adds nothing,
 * and a `venues_usr2` among the fields stays as it is.
 */
function sentVehicle({ venue_vtk, ...vehicle }: VehicleFields): object {
  const venue = venue_vtk && { venue_vtk, venues_usr2: [venue_vtk.id] }
  // Its pictures go by themselves, but servers look for the field.
  return { image_vehicle: '', ...vehicle, ...venue }
}

/** Half a plate isn't a whole one. */
const together = [['licence_plate_vtk', 'licence_plate_type']]

/** An empty entry takes a vehicle away from its venue. */
const sentChange = (vehicle: VehicleFields): Record<string, unknown> => ({
  venues_usr2: [''],
  ...sentVehicle(vehicle),
})

const send = <Answer>(url: string, vehicle: object, requestType: number): Promise<Answer> =>
  webRequestObject.postRequest<Answer>('POST', url, vehicle, requestType)
