/*
 * Fetches who changed a record and which notifications went out about it, and opens one of those
 * notifications. The two lists sit in separate Loaded fields whose loaders run when `open`
 * refreshes them. `look` fetches a single notification through `looks` and leaves it in `read`.
 * Requests all go through `get`, which passes the abort signal on and hands back the `data` of the
 * answer.
 */
import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { Latest } from '@/core/latest'
import { Loaded } from '@/core/loaded'
import { webRequestObject } from '@/core/requests'
import { CommsAndTaskWebRequestType as types } from '@/core/requestTypes'
import { tellFailure } from '@/ui/notices'
import { modules } from '@/core/modules'
import { Screen } from '@/core/screen'
import type { NoteSubject } from '../notes/note'

export interface Change {
  status: string
  colour: string
  user: string
  time: string
  date_changed: string
}

/** Somebody who changed what another person had signed, and when last. */
export interface ChangeSince {
  name: string
  time: string
}

/** What was sent to the person about the record. */
export interface RecordNotification {
  id: Id
  title?: string
  date?: string
}

export interface NotificationDetail extends RecordNotification {
  sender?: string
  message?: string
}

/** Who changed what about a record, and what it had people told of. */
export class Trail extends Screen {
  readonly changes = new Loaded((signal) => this.load(signal))
  /**
   * An answer without a list counts as no notifications.
   */
  readonly notifications = new Loaded(async (signal) => {
    const url = address(constanObject.INCIDENT_LINKED_NOTIFICATION, this.subject.record, this.ofModule)
    const told = await get<{ notifications?: RecordNotification[] }>(url, types.NotificationDetails, signal)
    return told.notifications ?? []
  })
  /** The notification that somebody read last. */
  read?: NotificationDetail
  private readonly looks = new Latest()

  constructor(private readonly subject: NoteSubject) {
    super()
    this.until(() => this.looks.stop())
  }

  /** Servers know incidents without it. */
  private get ofModule() {
    const { module } = this.subject
    return module === modules.incidentReport ? {} : { module }
  }

  /**
   * The two addresses differ in their arguments and in the shape of the answer. For task
   * checklists `data` is the list itself; for other modules it is an object with the list under
   * `trail`, so only that member may be missing.
   */
  private async load(signal: AbortSignal): Promise<Change[]> {
    const { module, record } = this.subject
    if (module === modules.taskCheckLists) {
      const url = address(constanObject.GetAuditListDetails, module, record)
      return (await get<Change[]>(url, types.AuditDetails, signal)) ?? []
    }
    const url = address(constanObject.GetAuditDetails, record, this.ofModule)
    return (await get<{ trail?: Change[] }>(url, types.AuditDetails, signal)).trail ?? []
  }

  async open(): Promise<void> {
    await Promise.all([this.changes.refresh(), this.notifications.refresh()])
  }

  /** Resolves with whether the notification is there to be read. */
  async look({ id }: RecordNotification): Promise<boolean> {
    try {
      const url = address(constanObject.INCIDENT_LINKED_NOTIFICATION_DETAIL, id)
      // Assigned only once the answer is there, so after a failure `read` still holds the
      // notification from before. Callers must go by the returned boolean, not by whether `read`
      // is filled.
      this.read = await this.looks.run((signal) =>
        get<NotificationDetail>(url, types.NotificationLinkedDetails, signal),
      )
      return true
    } catch (failure) {
      tellFailure(failure)
      return false
    }
  }
}

/**
 * Failures are not caught here; they reach the caller, as `look` needs for its notice.
 */
async function get<Answer>(url: string, requestType: number, signal: AbortSignal): Promise<Answer> {
  return (await webRequestObject.postRequest<{ data: Answer }>('GET', url, null, requestType, { signal }))
    .data
}
