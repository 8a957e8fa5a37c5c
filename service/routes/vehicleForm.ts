/*
 * Takes in vehicles from their form, changes them and finds them by part of a plate. columnsOf is
 * the shared step between the form's names and the table: known fields become columns, and
 * whatever else it accepts goes into the JSON record. Adding goes through making.put, whereas
 * changing first reads the stored vehicle, because its record has to be merged and not replaced.
 * addVehicle, storedVehicle and changeVehicle are exported, so a change to them also reaches their
 * other callers.
 */
import { changedFields } from '../changes'
import { modules } from '../../src/core/modules'
import { typedText } from '../../src/core/plainText'
import { registered, texts } from '../../src/shared/registers/vehicles/fields'
import { plates, withWords } from '../clauses'
import { vehicleKinds } from '../data/vehicles'
import { receiveForm, type Making } from '../receivedForms'
import { Refusal } from '../refusal'
import { chosenVenue, venueOfNew } from '../registers'
import type { Service, With } from '../server'
import type { SignedIn } from '../sessions'
import type { Store } from '../store'
import { enteredTexts } from '../texts'
import { sentTime } from '../times'
import { linkOffender } from './records/links'

type Sent = Record<string, unknown>

/**
 * Limits the rows of a plate search but not its count: with 14 matches, 10 are returned and the
 * count says 14.
 */
const MOST = 10

/** Makes a record of a vehicle, from a form or a report. */
export const addVehicle = (making: Making, store: Store, user: SignedIn, sent: Sent): number =>
  making.put(
    { ...columnsOf(store, user, sent), venue_id: venueOfNew(store, user, sent.venues_usr2) },
    { org_id: user.organisation, created_by: user.id },
  )

/** The columns that a request fills; what it doesn't name stays as it is. */
function columnsOf(store: Store, user: SignedIn, sent: Sent) {
  // These two are numbers and are converted below, so they are kept away from the handling of
  // texts.
  const { licence_plate_type: type, possible_false_plate: falsePlate, ...others } = sent
  // Fields with a column of their own are picked out by name; all that remains lands in record. A
  // new column has to be added here, or its value would go on ending up in the JSON.
  const {
    licence_plate_vtk: plate,
    make_vtk: make,
    model_vtk: model,
    colour_vtk: colour,
    description_vtk: description,
    ...record
  } = enteredTexts(others, [...texts, ...registered])
  // Undefined marks a field that was not sent. A plate type that was sent is 1 for 1 and otherwise
  // 2, so "1" gives 1 and "0" gives 2. A false plate is 1 for any number but 0, and text that is
  // no number gives 0.
  return {
    ...{ plate, make, model, colour, description, record },
    plate_type: type === undefined ? undefined : Number(type) === 1 ? 1 : 2,
    possible_false_plate: falsePlate === undefined ? undefined : Number(!!Number(falsePlate)),
    venue_id: chosenVenue(store, user, sent.venues_usr2),
  }
}

interface StoredVehicle {
  id: number
  record: string
}

export function storedVehicle(store: Store, user: SignedIn, id: unknown): StoredVehicle {
  // The table also holds other kinds; their ids, like those of other organisations, end in the 404
  // below.
  const vehicle = store.one<StoredVehicle>(
    `SELECT id, record FROM vehicles WHERE id = ? AND org_id = ? AND kind = ${vehicleKinds.vehicle}`,
    [Number(id) || 0, user.organisation],
  )
  if (!vehicle) throw new Refusal(404, 'This vehicle no longer exists.')
  return vehicle
}

export function changeVehicle(store: Store, user: SignedIn, known: StoredVehicle, sent: Sent): void {
  // The record is taken out because it can't simply be written over: a form that sends one of its
  // fields would wipe the rest. Sent fields win and the others stay, so { a: 1, b: 2 } with { b: 3
  // } becomes { a: 1, b: 3 }.
  const { record, ...columns } = columnsOf(store, user, sent)
  store.update('vehicles', known.id, {
    ...columns,
    record: { ...JSON.parse(known.record), ...record },
    updated: sentTime(new Date()),
  })
}

/** Adding vehicles and changing them. */
export default function routes(app: Service): void {
  const { store } = app

  app.post('/api/v1/insertvehicle', async (request) => {
    const { user, input } = request
    return receiveForm(store, request, 'vehicles', (making) => {
      user.must(modules.vehicle, 'add')
      // venue_id stands after the spread so that the venue for a new record replaces the one from
      // columnsOf. In the other order the rule for new records would be lost.
      const data = making.put(
        {
          ...columnsOf(store, user, input),
          venue_id: venueOfNew(store, user, input.venues_usr2),
          updated: sentTime(new Date()),
        },
        { org_id: user.organisation, created_by: user.id },
      )
      // Comes after put, since the link needs the id of the new vehicle.
      linkOffender(store, user, [modules.vehicle, data], input.linkedOffenderId)
      return { data }
    })
  })

  app.post<With<'id'>>('/api/v1/updatevehicle/:id', async (request) =>
    receiveForm(store, request, 'vehicles', (making) => {
      const { user, params, input } = request
      // Looked up first, so that a vehicle of another organisation ends in a 404 before the right
      // to change it is asked.
      const known = storedVehicle(store, user, params.id)
      making.mustChange(user, modules.vehicle, known.id)
      making.record = known.id
      // Takes the changed fields alone, while the offender's id below is read from the whole
      // input.
      changeVehicle(store, user, known, changedFields(input))
      linkOffender(store, user, [modules.vehicle, known.id], input.linkedOffenderId)
      return { data: known.id }
    }),
  )

  // Both paths give the same answer, rows and count, so clients of either can be served by one
  // handler.
  for (const path of ['getVehicleByPartialPlate', 'getVehicleByPartialPlateWithCount']) {
    app.get(`/api/v1/${path}`, async ({ user, input }) => {
      user.must(modules.vehicle, 'view')
      // Spaces are dropped from what was typed, so "AB12 CDE" searches for "AB12CDE".
      const plate = typedText(input.licence_number).replaceAll(' ', '')
      // Without this, an empty search would have no text to narrow it down; it finds nothing
      // instead.
      if (!plate) return { data: [], count: 0 }
      const { sql, values } = withWords(plate, [plates])
      // Shared by the rows and the count, so that both speak of the same vehicles. The
      // organisation comes first among the values because its placeholder does.
      const found = `vehicles WHERE org_id = ? AND kind = ${vehicleKinds.vehicle} AND plate <> '' AND ${sql}`
      return {
        data: store.all(
          `SELECT id AS id_vtk, plate AS licence_plate_vtk, make AS make_vtk, model AS model_vtk,
             colour AS colour_vtk, description AS description_vtk, updated AS updated_time
           FROM ${found} ORDER BY plate LIMIT ${MOST}`,
          [user.organisation, ...values],
        ),
        count: store.count(found, [user.organisation, ...values]),
      }
    })
  }
}
