import { metresBetween, type Point } from '../../../src/core/geometry'
import { modules } from '../../../src/core/modules'
import { incidentStatus, priorities } from '../../data/fixed/choices'
import { settings } from '../../data/fixed/settings'
import { saveIncident, type IncidentRow } from '../../data/incidents/save'
import { findable, isCall, sendMessage } from '../../data/messages/send'
import { Refusal } from '../../refusal'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { sentTime } from '../../times'
import { withoutPlace } from '../reports/receive'
import type { SentReport } from '../reports/record'

/** In metres. Beyond that a venue only helps to see at a glance where the place is. */
const NEAR = 2000
const HIGHEST = Math.max(...Object.keys(priorities).map(Number))

/**
 * Files an incident for somebody in need, whatever else they may do, and tells everybody on duty. Whoever calls again
 * because no answer came may have moved: the alarm that is `known` then says where they are now.
 */
export function raiseAlarm(store: Store, user: SignedIn, input: Record<string, unknown>, known?: number) {
  const { slider_sos_incident: definitions } = settings[user.organisation].sos
  const sos = definitions.find(({ sos_inc_id }) => sos_inc_id === Number(input.sos_inc_id))
  if (!sos) throw new Refusal(422, 'Your organisation has no such SOS.')
  const [latitude, longitude] = [input.latitude, input.logitude].map((value) => Number(value) || null)
  const here = latitude && longitude ? { lat: latitude, lng: longitude } : undefined
  const title = `${sos.name}: ${user.name}`
  const date = sentTime(new Date())
  const nearest = here && nearestVenue(store, user, here)
  const metres = nearest ? metresBetween(here, nearest) : Infinity
  // One that is far away would send people to the wrong place.
  const venue = metres < NEAR ? nearest : undefined
  const bold = (text: string) => `<b>${text.replace(/[<>&]/g, '')}</b>`
  const way =
    nearest && ` ${Math.round(metres / 1000)} km ${directionFrom(nearest, here)} of ${bold(nearest.name)},`
  const position = here && `${here.lat.toFixed(5)}, ${here.lng.toFixed(5)}`
  const where = venue ? ` near ${bold(venue.name)}` : position ? `${way ?? ''} at ${position}` : ''
  const content = `${bold(user.name)} needs help${where}.`
  const place = here && {
    ...(venue
      ? { venue_id: venue.id, place: null, sent: { locationType: '0', venueID: venue.id } }
      : {
          venue_id: null,
          place: position,
          sent: { locationType: '3', addLocationFields: { newPoint: 1, ...here, location_name: position } },
        }),
    latitude,
    longitude,
  }
  if (known) {
    if (place) moveAlarm(store, known, place, content, date)
    return { inc_id: known, inci_title: title }
  }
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
      details: { type: 'error', icon: 'health_and_safety', color: '#b20000' },
    },
    colleagues.map(({ id }) => id),
  )
  return { inc_id: incident, inci_title: title }
}

/** Whoever has read where somebody was hears where they are now. */
function moveAlarm(
  store: Store,
  id: number,
  {
    sent: where,
    ...place
  }: Pick<IncidentRow, 'venue_id' | 'place' | 'latitude' | 'longitude'> & { sent: SentReport },
  content: string,
  date: string,
): void {
  const { sent } = store.one<{ sent: string | null }>('SELECT sent FROM incidents WHERE id = ?', [id])!
  // Somebody may have added to the report in the meantime.
  const report = withoutPlace(JSON.parse(sent ?? '{}') as SentReport, where)
  store.update('incidents', id, {
    ...{ venue_ids: null, area_id: null, updated: date },
    ...place,
    // What was said of a part of the venue held where they were.
    sent: { ...report, ...where, swasAreaID: 0, swasSubAreaId: 0 },
  })
  const moved = store.all<{ id: number }>(
    `SELECT id FROM messages WHERE type IN ('alert', 'notification') AND ${isCall} AND record_id = ? AND module = ?
       AND content <> ?`,
    [id, modules.incidentReport, content],
  )
  for (const alert of moved) {
    store.update('messages', alert.id, { ...findable(content), date })
    store.run("UPDATE message_copies SET read = 0, deleted = 0 WHERE message_id = ? AND role <> 'from'", [
      alert.id,
    ])
  }
}

interface Venue extends Point {
  id: number
  name: string
}

function nearestVenue(store: Store, user: SignedIn, { lat, lng }: Point): Venue | undefined {
  // Towards the poles a degree of longitude is shorter.
  const width = Math.cos((lat * Math.PI) / 180) ** 2
  return store.one<Venue>(
    `SELECT id, name, latitude AS lat, longitude AS lng FROM venues
     WHERE org_id = ? AND active = 1 AND latitude IS NOT NULL AND longitude IS NOT NULL
     ORDER BY (latitude - ?) * (latitude - ?) + (longitude - ?) * (longitude - ?) * ?, id LIMIT 1`,
    [user.organisation, lat, lat, lng, lng, width],
  )
}

const directions = ['north', 'north-east', 'east', 'south-east', 'south', 'south-west', 'west', 'north-west']

function directionFrom(from: Point, to: Point): string {
  const east = (to.lng - from.lng) * Math.cos((from.lat * Math.PI) / 180)
  const turns = Math.atan2(east, to.lat - from.lat) / (2 * Math.PI)
  return directions[Math.round(turns * 8 + 8) % 8]
}
