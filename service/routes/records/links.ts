import { shownDate } from '../../../src/core/dates'
import { modules } from '../../../src/core/modules'
import { visibleIncidents } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { productKinds } from '../../data/fixed/choices'
import { linkedIds, linkRecords } from '../../data/links'
import { vehicleKinds } from '../../data/vehicles'
import { incidentFields, venueNames } from '../incidents/list'

/** A record by its module's number and its own. */
type Named = readonly [module: number, id: number]

/** The ids of another module's records that one is linked with. */
const linked = `id IN (${linkedIds})`

/** Links a record with the offender from whose page somebody came to add it. */
export function linkOffender(store: Store, user: SignedIn, record: Named, offender: unknown): void {
  if (!offender || !user.may(modules.offender, 'view')) return
  const own = 'SELECT id FROM offenders WHERE id = ? AND org_id = ?'
  const known = store.one<{ id: number }>(own, [Number(offender) || 0, user.organisation])
  const isItself = record[0] === modules.offender && record[1] === known?.id
  if (known && !isItself) linkRecords(store, record, [modules.offender, known.id])
}

/** The offenders that a record is linked with, as far as somebody may look at offenders. */
export function linkedPeople(store: Store, user: SignedIn, record: Named) {
  if (!user.may(modules.offender, 'view')) return []
  return store.all(
    `SELECT id, first_name AS firstname_usr, middle_name AS middlename_usr, last_name AS lastname_usr,
       record ->> 'clothing_usr' AS clothing_usr
     FROM offenders WHERE org_id = ? AND ${linked} ORDER BY updated DESC, id DESC`,
    [user.organisation, ...record, modules.offender],
  )
}

/** The vehicles that a record is linked with, as far as somebody may look at vehicles. */
export function linkedVehicles(store: Store, user: SignedIn, record: Named) {
  if (!user.may(modules.vehicle, 'view')) return []
  return store.all(
    `SELECT id AS id_vtk, plate AS licence_plate_vtk, colour, make AS make_vtk, model AS model_vtk
     FROM vehicles WHERE org_id = ? AND kind = ${vehicleKinds.vehicle} AND ${linked} ORDER BY updated DESC, id DESC`,
    [user.organisation, ...record, modules.vehicle],
  )
}

const incidents = (store: Store, user: SignedIn, record: Named, select: string) => {
  if (!user.may(modules.incidentReport, 'view')) return []
  const { sql, values } = visibleIncidents(store, user)
  const isItself = record[0] === modules.incidentReport
  return store.all<Record<string, string>>(
    `SELECT ${select} FROM incidents WHERE ${sql} AND incidents.${isItself ? 'id = ?' : linked} ORDER BY date DESC`,
    isItself ? [...values, record[1]] : [...values, ...record, modules.incidentReport],
  )
}

/** The incidents that a record took part in, the newest first; for an incident only itself. */
export const linkedIncidents = (store: Store, user: SignedIn, record: Named) =>
  incidents(
    store,
    user,
    record,
    `id, id AS linked_inc, reference, title, date, ${incidentFields.type.column} AS type, ${incidentFields.outcome.column} AS outcome,
     ${venueNames} AS venue, ${incidentFields.status} AS status`,
  )

/** Where a record was seen: the places of its incidents. */
export const placesOf = (store: Store, user: SignedIn, record: Named) =>
  incidents(store, user, record, `latitude, longitude, ${incidentFields.venues.column} AS venue, date`).map(
    ({ venue, date, ...place }) => ({ ...place, name: [venue, shownDate(date)].filter(Boolean).join(', ') }),
  )

/** The goods of incidents, with their value in pounds. */
export const linkedProducts = (store: Store, ids: unknown[]) =>
  store
    .all<{ kind_id: number }>(
      `SELECT kind_id, name AS product_name, brand AS product_brand, code AS product_code, size AS product_size,
         value / 100.0 AS unit_value, quantity, recovered AS recovered_qty, damaged AS damaged_qty
       FROM incident_products WHERE incident_id IN (SELECT value FROM json_each(?)) ORDER BY incident_id DESC, id`,
      [JSON.stringify(ids)],
    )
    .map(({ kind_id, ...product }) => ({
      product_type: (productKinds as Record<number, string>)[kind_id],
      ...product,
    }))
