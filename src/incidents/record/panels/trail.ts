/*
 * Reads the history of an incident and the notifications that went out about it. Opening loads
 * both lists side by side, and looking at one notification fetches its full text into a field.
 * Everything passes through one helper that unwraps the answer, and nothing here changes the
 * incident, so it is not loaded anew.
 */
import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { webRequestObject } from '@/core/requests'
import { CommsAndTaskWebRequestType as types } from '@/core/requestTypes'
import { Panel } from './panel'

export interface Change {
  status: string
  colour: string
  user: string
  time: string
  date_changed: string
}

/** What was sent to the person about this incident. */
export interface IncidentNotice {
  id: Id
  title?: string
  date?: string
}

export interface NoticeDetail extends IncidentNotice {
  sender?: string
  message?: string
}

/** Who changed what about the incident, and what it had people told of. */
export class Trail extends Panel {
  /**
   * An answer without a trail counts as an empty one, so the list is shown as empty and not as
   * failed.
   */
  readonly changes = new Loaded(async (signal) => {
    const url = address(constanObject.GetAuditDetails, this.incident().id)
    return (await get<{ trail?: Change[] }>(url, types.AuditDetails, signal)).trail ?? []
  })
  readonly notices = new Loaded(async (signal) => {
    const url = address(constanObject.INCIDENT_LINKED_NOTIFICATION, this.incident().id)
    return (
      (await get<{ notifications?: IncidentNotice[] }>(url, types.NotificationDetails, signal))
        .notifications ?? []
    )
  })
  /** The notification that somebody read last. */
  read?: NoticeDetail

  /**
   * Neither list waits for the other, and the promise settles when both refreshes have.
   */
  async open(): Promise<void> {
    await Promise.all([this.changes.refresh(), this.notices.refresh()])
  }

  /**
   * The notification's id is the busy name, so a second press on the same one does nothing while
   * another can be opened meanwhile. If the request fails, the one read before stays.
   */
  look({ id }: IncidentNotice): Promise<boolean> {
    return this.act(id, async () => {
      const url = address(constanObject.INCIDENT_LINKED_NOTIFICATION_DETAIL, id)
      this.read = await get<NoticeDetail>(url, types.NotificationLinkedDetails, this.signal)
    })
  }
}

/**
 * The service wraps these answers in a data field. The type given by the caller describes what is
 * inside it and is not checked when the program runs.
 */
async function get<Answer>(url: string, requestType: number, signal: AbortSignal): Promise<Answer> {
  return (await webRequestObject.postRequest<{ data: Answer }>('GET', url, null, requestType, { signal }))
    .data
}
