import { address, constanObject } from '@/core/addresses'
import { listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import type { Answer } from '@/shared/application/messages/customNotification'
import type { LinkedIncident, LinkedPerson, LinkedVehicle } from '@/shared/records/links'

/** Alerts are shown as flashes, notifications as threat alerts; reports tell of new incidents. */
export type MessageType = 'inmail' | 'alert' | 'notification' | 'comms' | 'report'

/** A list that has nothing comes as the empty text. */
type Listed<Row> = Row[] | ''

/** A file that somebody sent along. */
export interface Attachment {
  id?: Id
  attachment_name: string
  /** Such as "application/pdf". */
  fileType: string
  attachment_url: string
}

/** A file of the organisation. */
export interface MessageDocument {
  file_dwn: string
  url: string
}

/** One message, as its page and whoever answers it read it. Lists of ids are texts such as "4,17". */
export interface MessageDetail {
  message_id: Id
  message_type: MessageType
  message_subject: string
  message_date: string
  /** Formatted text. */
  message_content: string
  message_from: string
  message_from_id: Id
  /** Names. */
  message_to: string
  message_to_id: string
  message_cc?: string
  message_cc_id: string
  message_bcc?: string
  message_bcc_id: string
  message_starred: Id
  is_draft?: Id
  /** What a draft says, for whoever goes on with it. */
  seen?: string
  /** 1 until the reader has confirmed it with one of its buttons. */
  is_confirm_mandatory?: Id
  custom_data?: { options: Answer[] } | null
  /** The title of the button that the reader answered with. */
  custom_answer?: string | null
  /** What its notes are filed under. */
  id_nwsltr: Id
  attachments?: Listed<Attachment>
  documents?: Listed<MessageDocument>

  linked_incident?: Listed<LinkedIncident>
  linked_offender?: Listed<LinkedPerson>
  linked_staff?: Listed<LinkedPerson>
  linked_tasks?: Listed<{ id: Id; title: string }>
  linked_conference?: Listed<{ task_id: Id; title: string }>
  linked_victim_witness?: Listed<LinkedPerson & { kind?: string }>
  linked_vehicle?: Listed<LinkedVehicle>
  linked_inmail?: Listed<{ message_id: Id; message_subject: string }>

  /** Where an alert counts. */
  assigned_venues?: Listed<AssignedVenue>
  map?: { polygon_value?: AlertShape[][] } | '' | null
}

export interface AssignedVenue {
  latitude: Id
  longitude: Id
  name: string
  postcode?: string | null
  venue_code?: string | null
  site_number?: string | null
}

interface ShapePoint {
  lat?: Id
  lng?: Id
}
export interface AlertShape {
  objectType: 'rectangle' | 'polygon' | 'circle'
  data: (ShapePoint & {
    lat1?: Id
    lng1?: Id
    lat2?: Id
    lng2?: Id
    center?: ShapePoint
    /** In metres. */
    radius?: Id
  })[]
}

/** Where a message is read: in-mail by the folder it lies in, others by their kind. */
const places = {
  inbox: constanObject.INMAIL_VIEW,
  sent: constanObject.SENT_VIEW,
  drafts: constanObject.DRAFTS_VIEW,
  trash: constanObject.TRASH_VIEW,
  alert: constanObject.ALERT_VIEW,
  notification: constanObject.NOTIFICATION_VIEW,
  comms: constanObject.COMMS_VIEW,
  report: constanObject.REPORT_VIEW,
}
export type MessagePlace = keyof typeof places
export const isMessagePlace = (name: unknown): name is MessagePlace => Object.hasOwn(places, String(name))

/** Fetches a message, which counts as read from then on. */
export async function readMessage(
  place: MessagePlace,
  id: Id,
  signal?: AbortSignal,
): Promise<MessageDetail | undefined> {
  const url = address(places[place], id)
  const { data } = await webRequestObject.postRequest<{ data: MessageDetail[] | null }>(
    'GET',
    url,
    null,
    WebRequestType.VIEW_MESSAGE,
    { signal },
  )
  return listOf(data)[0]
}
