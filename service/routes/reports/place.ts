import { same } from '../../../src/core/compare'
import { readMoment } from '../../../src/core/dates'
import { pointOf } from '../../../src/core/geometry'
import { callOf } from '../../data/messages/send'
import { Refusal } from '../../refusal'
import { assignedVenues, seesOnlyAssigned, venuesOf, type StoredIncident } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { chosenId, type SentReport } from './record'

/** What an incident said of a place of another kind goes with it. */
export function withoutPlace(before: SentReport, { locationType }: SentReport): SentReport {
  if (locationType === undefined || same(locationType, before.locationType)) return before
  const { venueID, swasAreaID, venues, notes, addLocationFields, regions, polygon_points, ...others } = before
  const { all_locations, distanceType, postcode, radius, ...report } = others
  return report
}

type Place = Pick<StoredIncident, 'latitude' | 'longitude'>

/** Where it happened, for each kind of location; nothing for a report that doesn't say. */
export function placeOf(store: Store, user: SignedIn, report: SentReport, incident?: StoredIncident) {
  const { locationType, venues, addLocationFields: added, currentLatLong: here } = report
  if (locationType === undefined && !chosenId(report.venueID)) return {}
  const nowhere = {
    ...{ venue_id: null, venue_ids: null, place: null, area_id: null },
    ...{ latitude: null, longitude: null },
  }
  // Whoever works elsewhere by now may still change what they reported.
  const named = incident ? venuesOf(incident) : []
  const begun = incident?.reporter_id === user.id ? incident.temporary_id : undefined
  const isEarlier = precedesMove(store, user, begun ?? report.incidentTempId, report)
  const placed = (id: number) => {
    const venue = venueOf(store, user, id, isEarlier || named.includes(id))
    // Whoever called for help may have been some way off.
    return id === incident?.venue_id && callOf(store, incident.id) ? incident : venue
  }
  switch (Number(locationType)) {
    case 3:
      return {
        ...nowhere,
        place: added?.location_name || added?.address_1 || '',
        ...position({ latitude: added?.lat, longitude: added?.lng }),
      }
    case 4: {
      const ids = (venues ?? []).map(Number)
      const found = ids.map(placed)
      return { ...nowhere, venue_id: ids.at(-1) ?? null, venue_ids: ids, ...position(found.at(-1)) }
    }
    case 5:
      return { ...nowhere, place: report.notes ?? '' }
    default: {
      const id = chosenId(report.venueID)
      const point = id
        ? position(placed(id))
        : position({ latitude: here?.store_latitude, longitude: here?.store_longitude })
      return { ...nowhere, venue_id: id ?? null, area_id: chosenId(report.swasAreaID) ?? null, ...point }
    }
  }
}

/**
 * Whether somebody began this before their venues changed, or had written it by then: their device offered others. A report
 * is called by when it was begun.
 */
function precedesMove(
  store: Store,
  user: SignedIn,
  begun: unknown,
  { timeOfIncidentCreatae: writtenAt }: SentReport,
): boolean {
  const { own_changed } = store.one<{ own_changed: number }>('SELECT own_changed FROM users WHERE id = ?', [
    user.id,
  ])!
  return Math.min(chosenId(begun) ?? Infinity, readMoment(writtenAt)?.valueOf() ?? Infinity) < own_changed
}

function venueOf(store: Store, user: SignedIn, id: number, isKnown: boolean): Place {
  const venue = store.one<Place>('SELECT latitude, longitude FROM venues WHERE id = ? AND org_id = ?', [
    id,
    user.organisation,
  ])
  if (!venue) throw new Refusal(422, 'This venue no longer exists.')
  if (!isKnown && seesOnlyAssigned(store, user) && !assignedVenues(store, user).includes(id)) {
    throw new Refusal(403, 'You are not assigned to this venue.')
  }
  return venue
}

function position({ latitude, longitude }: Partial<Record<keyof Place, unknown>> = {}) {
  const point = pointOf(latitude, longitude)
  return point && { latitude: point.lat, longitude: point.lng }
}
