import { sentTime } from '../../../src/core/dates'
import { squareAround } from '../../../src/core/geometry'
import { modules } from '../../../src/core/modules'
import { incidentStatus, priorities } from '../../data/fixed/choices'
import { settings } from '../../data/fixed/settings'
import { saveIncident } from '../../data/incidents/save'
import { sendMessage } from '../../data/messages/send'
import { Refusal } from '../../refusal'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'

/** In metres. */
const NEAR = 2000
const HIGHEST = Math.max(...Object.keys(priorities).map(Number))

/** Files an incident for somebody in need, whatever else they may do, and tells everybody on duty. */
export function raiseAlarm(store: Store, user: SignedIn, input: Record<string, unknown>) {
  const { slider_sos_incident: definitions } = settings[user.organisation].sos
  const sos = definitions.find(({ sos_inc_id }) => sos_inc_id === Number(input.sos_inc_id))
  if (!sos) throw new Refusal(422, 'Your organisation has no such SOS.')
  const [latitude, longitude] = [input.latitude, input.logitude].map((value) => Number(value) || null)
  const title = `${sos.name}: ${user.name}`
  const date = sentTime(new Date())
  const venue = nearestVenue(store, user, latitude, longitude)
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
    venue_id: venue?.id,
    latitude,
    longitude,
  })
  const bold = (text: string) => `<b>${text.replace(/[<>&]/g, '')}</b>`
  const place = latitude && longitude ? ` at ${latitude.toFixed(5)}, ${longitude.toFixed(5)}` : ''
  const where = venue ? ` near ${bold(venue.name)}` : place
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
      content: `${bold(user.name)} needs help${where}.`,
      module: modules.incidentReport,
      record_id: incident,
      details: { type: 'error', icon: 'health_and_safety', color: '#b20000' },
    },
    colleagues.map(({ id }) => id),
  )
  return { inc_id: incident, inci_title: title }
}

/** One that is far away, or only guessed, would send people to the wrong place. */
function nearestVenue(store: Store, user: SignedIn, latitude: number | null, longitude: number | null) {
  if (!latitude || !longitude) return undefined
  const [low, high] = squareAround({ lat: latitude, lng: longitude }, NEAR)
  return store.one<{ id: number; name: string }>(
    `SELECT id, name FROM venues WHERE org_id = ? AND active = 1
     AND latitude BETWEEN ? AND ? AND longitude BETWEEN ? AND ?
     ORDER BY abs(latitude - ?) + abs(longitude - ?), id LIMIT 1`,
    [user.organisation, low.lat, high.lat, low.lng, high.lng, latitude, longitude],
  )
}
