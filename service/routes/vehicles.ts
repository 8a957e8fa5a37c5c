/*
 * Serves the vehicle register: a count, paged lists split by plate type, and the details of one
 * record. Every list address ends in the inner list function, which joins the conditions for
 * organisation, kind, search and owner into one clause and uses it for both the counts and the
 * page. Lists check rights by the kinds that are asked for, while details must read the record
 * first to learn its kind.
 */
import { modules } from '../../src/core/modules'
import { plates, withWords, type Clause, type Column } from '../clauses'
import { linkedImages, pictureCount } from '../data/recordPictures'
import { vehicleKinds } from '../data/vehicles'
import { Refusal } from '../refusal'
import {
  all,
  among,
  idsOf,
  neighbours,
  ownedBy,
  registerPage,
  searched,
  type OwnedList,
  type Search,
} from '../registers'
import { originOf, type Asked, type Service, type With } from '../server'
import type { SignedIn } from '../sessions'
import { linkedIncidents, linkedPeople, placesOf } from './records/links'

/** The parts of the register, by the end of its address. */
const parts = [
  { path: '', type: 0, title: 'All' },
  { path: '/fullplate', type: 1, title: 'Full Plate' },
  { path: '/partialplate', type: 2, title: 'Partial Plate' },
]

/**
 * Lists and details both select these columns, so a vehicle has the same field names in either.
 * The category id goes out as title_vtk and the title as type_vtk. The picture count refers to
 * vehicles.id, so a query that uses this must not give the table an alias.
 */
const row = `id AS id_vtk, plate AS licence_plate_vtk, plate_type AS licence_plate_type, make AS make_vtk,
  model AS model_vtk, colour AS colour_vtk, description AS description_vtk, possible_false_plate, updated AS updated_time,
  asset_number AS asset_no_vtk, category_id AS title_vtk, title AS type_vtk,
  ${pictureCount('Vehicle', 'vehicles.id')} AS images`

/** Where the words of a search are looked for. */
const words: Column[] = [
  plates,
  ...['make', 'model', 'colour', 'asset_number', 'title'],
  ['category_id', 'equipment_categories'],
]

/**
 * Equipment needs a right of its own, and a request that mixes it with other kinds needs both. An
 * empty list would check nothing, which is why list passes the plain kind when none was chosen.
 */
function mustSee(user: SignedIn, kinds: number[]): void {
  for (const kind of kinds) {
    user.must(kind === vehicleKinds.equipment ? modules.Equipment : modules.vehicle, 'view')
  }
}

/**
 * The kinds are written into the SQL itself, [1, 2] becoming "kind IN (1,2)", so they have to be
 * numbers. The default only steps in for undefined; an empty array would match no row.
 */
const ofRegister = (user: SignedIn, kinds = [vehicleKinds.vehicle]): Clause => ({
  sql: `org_id = ? AND kind IN (${kinds.join()})`,
  values: [user.organisation],
})

export default function routes(app: Service): void {
  const { store } = app

  app.get('/api/v1/GetVehicleCount', async ({ user }) => {
    user.must(modules.vehicle, 'view')
    const { sql, values } = ofRegister(user)
    return { count: store.count(`vehicles WHERE ${sql}`, values) }
  })

  // Each part gets two addresses, one for the whole register and one below an owner, and its type
  // is fixed in the handlers when the routes are set up.
  for (const { path, type } of parts) {
    app.route({
      method: ['GET', 'POST'],
      url: `/api/v1/ListVehicles${path}`,
      handler: async (request) => list(request, type),
    })
    app.route<OwnedList>({
      method: ['GET', 'POST'],
      url: `/api/v1/ListVehicles/:owner/:id${path}`,
      handler: async (request) => list(request, type, ownedBy(store, request.user, request.params)),
    })
  }

  function list(request: Asked, type: number, ...others: Clause[]) {
    const { user, input } = request
    const search: Search = input.search ?? {}
    const kinds = idsOf(search.offender_vehicle_type)
    mustSee(user, kinds.length ? kinds : [vehicleKinds.vehicle])
    // The plate type of the address is left out here on purpose: the counts below need the rows of
    // every part, whichever one is being shown.
    const fitting = all(
      ofRegister(user, kinds.length ? kinds : undefined),
      searched(store, user, search, modules.vehicle),
      among('plate_type', search.by_plate_type),
      among('created_by', input.type === 'my_vehicle' ? user.id : 0),
      withWords(search.name, words),
      ...others,
    )
    const counted = store.all<{ plate_type: number; rows: number }>(
      `SELECT plate_type, count(*) AS rows FROM vehicles WHERE ${fitting.sql} GROUP BY plate_type`,
      fitting.values,
    )
    // A wanted type of 0 adds up all groups. With 7 rows of type 1 and 3 of type 2, count(0) is
    // 10, count(1) is 7 and count(2) is 3.
    const count = (wanted: number) =>
      counted.reduce((sum, { plate_type, rows }) => sum + (!wanted || plate_type === wanted ? rows : 0), 0)
    // This looks at all parts together, so a name that is found only among partial plates gives an
    // empty page of full plates with its counts, not a refusal. Without a name, an empty result is
    // a normal answer.
    if (!count(0) && search.name) throw new Refusal(404, 'No vehicle fits this.')
    // The total comes from the grouped counts, so it has to follow the same condition as the page:
    // the shared clause plus the plate type.
    const page = registerPage<object>(store, request, {
      table: 'vehicles',
      select: row,
      where: all(fitting, among('plate_type', type)),
      total: count(type),
    })
    return {
      ...page,
      data: page.data.map((vehicle) => ({ ...vehicle, add_comm: Number(user.may(modules.comms, 'add')) })),
      category_count: parts.map(({ type, title }) => ({
        id_uct: type,
        title_uct: title,
        count: count(type),
      })),
    }
  }

  app.get<With<'id'>>('/api/v1/GetVehicleDetails/:id', async (request) => {
    const { user, params } = request
    // The kind isn't known yet, so all kinds are let through and only the organisation limits the
    // search. The right for the kind is checked once the row is there.
    const own = ofRegister(user, Object.values(vehicleKinds))
    const vehicle = store.one<{
      id: number
      kind: number
      updated: string
      venue_id: number
      record: string
    }>(`SELECT * FROM vehicles WHERE id = ? AND ${own.sql}`, [Number(params.id) || 0, ...own.values])
    if (!vehicle) throw new Refusal(404, 'This vehicle no longer exists.')
    mustSee(user, [vehicle.kind])
    const { id, kind, venue_id, record } = vehicle
    const shown = store.one<object>(`SELECT ${row} FROM vehicles WHERE id = ?`, [id])!
    // The columns are spread after the stored record and win where both have a field of the same
    // name. The neighbours are looked for among the same kind only, so stepping on from equipment
    // stays within equipment.
    return {
      data: {
        vehicle_detail: [
          { ...JSON.parse(record), ...shown, add_comm: Number(user.may(modules.comms, 'open')) },
        ],
        linked_offender: linkedPeople(store, user, [modules.vehicle, id]),
        incident: linkedIncidents(store, user, [modules.vehicle, id]),
        linked_locations: placesOf(store, user, [modules.vehicle, id]),
        linked_venus: venue_id ? [{ id_vns: venue_id }] : [],
        linked_images: linkedImages(store, 'Vehicle', id, originOf(request)),
        link: neighbours(store, 'vehicles', ofRegister(user, [kind]), vehicle),
      },
    }
  })
}
