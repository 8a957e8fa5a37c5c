/*
 * Gathers what belongs or may belong to an incident: other incidents near it in place and time,
 * vehicles, and events. The database narrows the incidents to a square and a span of days, then
 * their distance is measured one by one. Vehicles of the register and those of the report are
 * merged into one list. Without the right to see them, vehicles give an empty list, while near
 * incidents leave their member out.
 */
import { listOf, same } from '../../../../src/core/compare'
import { metresBetween, squareAround, type Point } from '../../../../src/core/geometry'
import { readMoment } from '../../../../src/core/dates'
import { modules } from '../../../../src/core/modules'
import { columns } from '../../../conditions'
import { linkedIds } from '../../../data/links'
import { vehicleKinds } from '../../../data/vehicles'
import { seesIncidents, visibleIncidents } from '../../../rights'
import { sentTime } from '../../../times'
import type { DetailPart, OpenedIncident } from '../details'
import { incidentFields } from '../list'

const METRES = 1000
/**
 * Counted both ways, so the whole span is fourteen days.
 */
const DAYS = 7
/**
 * Applies to earlier and later incidents separately, so up to twenty can be shown.
 */
const MOST = 10

/**
 * Values for the placeholders of linkedIds, in their order.
 */
const own = ({ incident }: OpenedIncident, module: number) => [modules.incidentReport, incident.id, module]

const near = {
  inc_id: 'id',
  ref: 'reference',
  title: 'title',
  incident_category: incidentFields.category,
  Type: incidentFields.type,
  Outcome: incidentFields.outcome,
  statusName: incidentFields.status,
  created_time: 'created',
  latitude: 'latitude',
  longitude: 'longitude',
}

/** Incidents that may belong to this one: near in place and time, the nearest in time first. */
function nearIncidents(opened: OpenedIncident) {
  const { store, user, incident } = opened
  const { latitude: lat, longitude: lng } = incident
  const moment = readMoment(incident.date)
  // Compared with null, so that a coordinate of 0 still counts as a place.
  if (lat == null || lng == null || !moment || !seesIncidents(store, user)) return undefined
  const here: Point = { lat, lng }
  const [south, north] = squareAround(here, METRES)
  const { sql, values } = visibleIncidents(store, user)
  const linked = new Set(
    store
      .all<{ other_id: number }>(linkedIds, own(opened, modules.incidentReport))
      .map(({ other_id }) => other_id),
  )
  // `test` must hold exactly one placeholder, since incident.date is bound between the span and
  // the square. The square is a coarse sieve for the database; the measured distance decides. 4
  // metres read 'Same place', 347 read '350 m'.
  const around = (test: string, order: string, from: string, to: string) =>
    store
      .all<{ inc_id: number; latitude: number; longitude: number }>(
        `SELECT ${columns(near)} FROM incidents WHERE ${sql} AND id <> ? AND date BETWEEN ? AND ? AND ${test}
           AND latitude BETWEEN ? AND ? AND longitude BETWEEN ? AND ? ORDER BY date ${order}, id LIMIT 50`,
        [...values, incident.id, from, to, incident.date, south.lat, north.lat, south.lng, north.lng],
      )
      .map(({ latitude, longitude, ...one }) => ({
        ...one,
        metres: metresBetween(here, { lat: latitude, lng: longitude }),
      }))
      .filter(({ metres }) => metres <= METRES)
      .slice(0, MOST)
      .map(({ metres, ...one }) => ({
        ...one,
        distance: metres < 10 ? 'Same place' : `${Math.round(metres / 10) * 10} m`,
        linked: Number(linked.has(one.inc_id)),
      }))
  const [first, last] = [-DAYS, DAYS].map((days) => sentTime(moment.add(days, 'day')))
  // An incident of the very same moment falls under `after` alone, as `before` tests with <.
  // Descending order there puts the nearest in time first.
  return {
    after: around('date >= ?', 'ASC', incident.date, last),
    before: around('date < ?', 'DESC', first, incident.date),
  }
}

const PARTIAL = 2
const plateType = (type: unknown) => (same(type, PARTIAL) ? 'Partial plate' : '')

/** Vehicles of the register, and those that are written down in the report alone. */
function vehiclesOf(opened: OpenedIncident) {
  const { store, user, report } = opened
  if (!user.may(modules.vehicle, 'view')) return []
  // The subquery counts, for the vehicle of the outer row, how many records of one module are
  // linked to it.
  const count = (module: number) =>
    `(SELECT count(*) FROM record_links WHERE module = ${modules.vehicle} AND record_id = vehicles.id AND other_module = ${module})`
  const known = store.all<{ plate_type: unknown }>(
    `SELECT id AS id_vtk, plate AS licence_plate_vtk, plate_type,
       colour AS colour_vtk, make AS make_vtk, model AS model_vtk, ${count(modules.incidentReport)} AS incident_linked,
       ${count(modules.offender)} AS offender_linked
     FROM vehicles WHERE org_id = ? AND kind = ${vehicleKinds.vehicle} AND id IN (${linkedIds}) ORDER BY id`,
    [user.organisation, ...own(opened, modules.vehicle)],
  )
  // A missing id becomes NaN, for which `> 0` is false, so negating that test keeps vehicles
  // without an id. They get -1, -2 and so on, which cannot meet a positive id of the register.
  const written = listOf(report.vehicle)
    .filter(({ id_vtk }) => !(Number(id_vtk) > 0))
    .map(({ licence_plate_vtk, licence_plate_type: plate_type, colour_vtk, make_vtk, model_vtk }, index) => ({
      ...{ id_vtk: -1 - index, licence_plate_vtk, plate_type, colour_vtk, make_vtk, model_vtk },
    }))
  return [...known, ...written].map((one) => ({ ...one, plate_type: plateType(one.plate_type) }))
}

/** Other records that belong to it. */
const links: DetailPart = (opened) => {
  const possible = nearIncidents(opened)
  return {
    ...(possible && { possible_linked_incidents: possible }),
    linked_vehicles: vehiclesOf(opened),
    linked_events: opened.store.all(
      'SELECT title AS title_cal FROM incident_events JOIN events ON events.id = event_id WHERE incident_id = ? ORDER BY start',
      [opened.incident.id],
    ),
  }
}
export default links
