import { constanObject } from '@/core/addresses'
import { same } from '@/core/compare'
import { locate, locateIfAllowed, type Place } from '@/core/device/location'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { FailedRequest, webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import type { Sent } from '@/shared/forms/entries/entry'
import { recordName, renewKept } from '@/shared/records/kept'
import { closeNotice, notices, tell } from '@/ui/notices'

/** The report that the server made of a call. */
export interface HelpReport {
  inci_title: string
  inc_id: Id
  /** 0 while nobody has said where that is. Other servers don't tell, and may take what follows for another call. */
  located?: Id
  /** 0 where a late place changed nothing, as the report had one. */
  taken?: Id
}

/** For so long somebody is where they called from, or worth finding where they are. */
const SOUGHT = 10 * 60_000
const PAUSE = 5000
/** What its maker hears of a call that went out without a place. */
export const UNPLACED = 'Your call has been sent, but not where you are.'

/** What is `late` only says where a call came from that has arrived. */
export async function callForHelp(call: Sent, sos_inc_id: Id, place?: Place, late?: 1): Promise<HelpReport> {
  const { data } = await webRequestObject.postRequest<{ data: HelpReport }>(
    'POST',
    constanObject.sosIncidentSubmit,
    { sos_inc_id, latitude: place?.latitude, logitude: place?.longitude, ...(late && { late }), ...call },
    WebRequestType.SOS_INCIDENT_SUBMIT,
    { timeOut: 30_000 },
  )
  return data
}

/** A call that went out without a place. */
interface Sought {
  call: Sent
  sos_inc_id: Id
}

/** They outlive the page, which may be left or locked before the device knows. */
const listName = () => `calls without a place of ${keys.get('userId')}`
const soughtPlaces = () => keys.read<Sought[]>(listName()) ?? []
const keep = (calls: Sought[]) => (calls.length ? keys.write(listName(), calls) : keys.remove(listName()))

/** Says where a call came from as soon as the device knows: indoors that takes it a while. */
export function followWithPlace(call: Sent, sos_inc_id: Id): void {
  const sought = { call, sos_inc_id }
  keep([...soughtPlaces(), sought])
  void sendPlace(sought)
}

/** For a page that opens: goes on with what an earlier one began. */
export const seekPlaces = () => soughtPlaces().forEach((sought) => void sendPlace(sought))

async function sendPlace({ call, sos_inc_id }: Sought): Promise<void> {
  const isOver = () => Date.now() - call.form_sent >= SOUGHT
  let place = isOver() ? undefined : await locate({ timeout: 60_000, maximumAge: 30_000 })
  while (!isOver() && !(place && (await tellPlace(call, sos_inc_id, place)))) {
    await new Promise((resolve) => setTimeout(resolve, PAUSE))
    // Whoever keeps their place to themselves isn't asked again and again.
    place = (await locateIfAllowed()) ?? place
  }
  keep(soughtPlaces().filter((one) => one.call.form_key !== call.form_key))
}

/** Whether nothing more is to be sent. */
async function tellPlace(call: Sent, sos_inc_id: Id, place: Place): Promise<boolean> {
  try {
    const { inc_id, taken } = await callForHelp(call, sos_inc_id, place, 1)
    notices.filter(({ text }) => text === UNPLACED).forEach(closeNotice)
    if (same(taken, 0)) tell('Your colleagues have a place already. Please look whether it is right.')
    else tell('Your colleagues now see where you are.', 'success')
    renewKept(recordName('incidentReport', inc_id))
    return true
  } catch (failure) {
    return failure instanceof FailedRequest && failure.isFinal
  }
}
