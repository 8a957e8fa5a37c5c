import { isOn } from '../../../src/core/compare'
import { escaped } from '../../../src/core/escaped'
import { metresBetween, pointOf, wayFrom, type Point } from '../../../src/core/geometry'
import { modules } from '../../../src/core/modules'
import { incidentStatus, priorities } from '../../data/fixed/choices'
import { settings } from '../../data/fixed/settings'
import { saveIncident, type IncidentRow } from '../../data/incidents/save'
import { callOf, findable, sendMessage } from '../../data/messages/send'
import { Refusal } from '../../refusal'
import type { StoredIncident } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { sentTime } from '../../times'
import { withoutPlace } from '../reports/place'
import type { SentReport } from '../reports/record'

/** In metres. Beyond that a venue only helps to see at a glance where the place is. */
const NEAR = 2000
/** In metres. Whoever has read where somebody was finds them within that. */
const FOUND = 100
const HIGHEST = Math.max(...Object.keys(priorities).map(Number))

/**
 * Files an incident for somebody in need, whatever else they may do, and tells everybody on duty. Whoever calls again
 * because no answer came may have moved: the alarm that is `known` then says where they are now. What their device finds
 * out late holds only while nobody has named a place.
 */
export function raiseAlarm(store: Store, user: SignedIn, input: Record<string, unknown>, known?: number) {
  const { slider_sos_incident: definitions } = settings[user.organisation].sos
  const sos = definitions.find(({ sos_inc_id }) => sos_inc_id === Number(input.sos_inc_id))
  if (!sos) throw new Refusal(422, 'Your organisation has no such SOS.')
  const isLate = isOn(input.late)
  if (isLate && !known) throw new Refusal(404, 'This call for help is not known.')
  const here = pointOf(input.latitude, input.logitude)
  const title = `${sos.name}: ${user.name}`
  const { place, where } = here ? placeOf(store, user, here) : { where: '' }
  const content = `${bold(user.name)} needs help${where}.`
  if (known) {
    const isTaken = !(isLate && isPlaced(store, known))
    if (here && place && isTaken) moveAlarm(store, known, here, place, content)
    const located = Number(isPlaced(store, known))
    return { inc_id: known, inci_title: title, located, ...(isLate && { taken: Number(isTaken) }) }
  }
  const date = sentTime(new Date())
  const incident = saveIncident(store, {
    org_id: user.organisation,
    title,
    date,
    category_id: sos.catid,
    outcome_id: sos.outcomeId,
    type_id: sos.id_it,
    status: incidentStatus.open,
    priority: HIGHEST,
    reporter_id: user.id,
    ...place,
  })
  const colleagues = store.all<{ id: number }>(
    'SELECT id FROM users WHERE org_id = ? AND active = 1 AND id <> ?',
    [user.organisation, user.id],
  )
  sendMessage(
    store,
    {
      org_id: user.organisation,
      type: 'alert',
      sender_id: user.id,
      date,
      subject: title,
      content,
      module: modules.incidentReport,
      record_id: incident,
      details: { type: 'error', icon: 'health_and_safety', color: '#b20000', unread_at: here ?? null },
    },
    colleagues.map(({ id }) => id),
  )
  return { inc_id: incident, inci_title: title, located: Number(!!here) }
}

const bold = (text: string) => `<b>${escaped(text)}</b>`

type CallPlace = Pick<IncidentRow, 'venue_id' | 'place' | 'latitude' | 'longitude'> & { sent: SentReport }

/** Where somebody calls from, as their incident keeps it and as their colleagues read it. */
function placeOf(store: Store, user: SignedIn, here: Point): { place: CallPlace; where: string } {
  const position = `${here.lat.toFixed(5)}, ${here.lng.toFixed(5)}`
  const point = { latitude: here.lat, longitude: here.lng }
  const nearest = nearestVenue(store, user, here)
  const way = nearest && wayFrom(nearest, here)
  const name = nearest && [bold(nearest.name), escaped(nearest.city)].filter(Boolean).join(', ')
  const where = way ? ` ${way} of ${name}, at ${position}` : name ? ` near ${name}` : ` at ${position}`
  // One that is far away would send people to the wrong place.
  if (nearest && metresBetween(here, nearest) < NEAR) {
    const sent = { locationType: '0', venueID: nearest.id }
    return { place: { ...point, venue_id: nearest.id, place: null, sent }, where }
  }
  const addLocationFields = { newPoint: 1, ...here, location_name: position }
  const sent = { locationType: '3', addLocationFields }
  return { place: { ...point, venue_id: null, place: position, sent }, where }
}

/** Whether anybody has said where an incident was. */
const isPlaced = (store: Store, id: number) =>
  store.count(
    "incidents WHERE id = ? AND (venue_id IS NOT NULL OR latitude IS NOT NULL OR ifnull(place, '') <> '')",
    [id],
  ) > 0

/** Whoever has read where somebody was hears where they are now, if that is elsewhere. */
function moveAlarm(
  store: Store,
  id: number,
  here: Point,
  { sent: where, ...place }: CallPlace,
  content: string,
): void {
  const date = sentTime(new Date())
  const { sent, latitude, longitude } = store.one<Pick<StoredIncident, 'sent' | 'latitude' | 'longitude'>>(
    'SELECT sent, latitude, longitude FROM incidents WHERE id = ?',
    [id],
  )!
  // Somebody may have added to the report in the meantime.
  const report = withoutPlace(JSON.parse(sent ?? '{}') as SentReport, where)
  store.update('incidents', id, {
    ...{ venue_ids: null, area_id: null, updated: date },
    ...place,
    // What was said of a part of the venue held where they were.
    sent: { ...report, ...where, swasAreaID: 0, swasSubAreaId: 0 },
  })
  const alert = callOf(store, id)
  if (!alert) return
  const details = JSON.parse(alert.details) as { unread_at?: Point | null }
  // Until 2.0 the place was kept with the incident alone.
  const { unread_at = pointOf(latitude, longitude) } = details
  const isElsewhere = !unread_at || metresBetween(unread_at, here) >= FOUND
  store.update('messages', alert.id, {
    ...findable(content),
    ...(isElsewhere && { date, details: { ...details, unread_at: here } }),
  })
  if (isElsewhere) {
    store.run("UPDATE message_copies SET read = 0, deleted = 0 WHERE message_id = ? AND role <> 'from'", [
      alert.id,
    ])
  }
}

interface Venue extends Point {
  id: number
  name: string
  city: string
}

function nearestVenue(store: Store, user: SignedIn, { lat, lng }: Point): Venue | undefined {
  // Towards the poles a degree of longitude is shorter.
  const width = Math.cos((lat * Math.PI) / 180) ** 2
  return store.one<Venue>(
    `SELECT id, name, city, latitude AS lat, longitude AS lng FROM venues
     WHERE org_id = ? AND active = 1 AND latitude IS NOT NULL AND longitude IS NOT NULL
     ORDER BY (latitude - ?) * (latitude - ?) + (longitude - ?) * (longitude - ?) * ?, id LIMIT 1`,
    [user.organisation, lat, lat, lng, lng, width],
  )
}
