import { reactive } from 'vue'
import { constanObject } from '@/core/addresses'
import { isOn } from '@/core/compare'
import { openOutside } from '@/core/device/files'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { modules } from '@/core/modules'
import { webRequestObject, type FailedRequest } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { toggleBookmark } from '@/shared/records/bookmarks/bookmarks'
import { endAlertsOf } from '@/shared/application/feeds/alertsOverlay'
import { getNotificationCount } from '@/shared/application/feeds/counts'
import type { Answer } from '@/shared/application/messages/customNotification'
import { tell, tellFailure } from '@/ui/notices'
import { readMessage, type MessageDetail, type MessagePlace } from './message'
import type { MessageRow } from './messageList'

/** The message that somebody reads. */
export class OpenMessage {
  readonly record: Loaded<MessageDetail | undefined>
  /** Which of its linked records are shown. */
  section = ''
  /** The button that was pressed, while its answer is on the way. */
  answering?: string
  private quietly = false

  /** `changed` hears what its row in the list must show from now on. */
  constructor(
    readonly place: MessagePlace,
    readonly id: Id,
    private readonly changed: (changes: Partial<MessageRow>) => void,
  ) {
    this.record = new Loaded((signal) =>
      readMessage(place, id, signal).then(
        (message) => this.note(message),
        (failure) => this.keep(failure),
      ),
    )
    return reactive(this) as this
  }

  /** Fetches it anew, quietly when nobody asked for that. */
  async load(quietly = false): Promise<void> {
    this.quietly = quietly
    await this.record.refresh()
  }

  /** It counts as read now, also when it came only at a second attempt. */
  private note(message?: MessageDetail): MessageDetail | undefined {
    if (!message) return undefined
    const { message_starred, is_confirm_mandatory } = message
    this.changed({ message_read: 1, message_starred, is_confirm_mandatory })
    endAlertsOf(modules.inMail, this.id)
    void getNotificationCount()
    return message
  }

  /** What is there can still be read when it can't be renewed, unless the message is gone. */
  private keep(failure: unknown): MessageDetail {
    const { value } = this.record
    if (!value || (failure as Partial<FailedRequest>).isFinal) throw failure
    if (!this.quietly) tellFailure(failure)
    return value
  }

  /** Shows its linked records of another kind. */
  turnTo(section: string): void {
    this.section = section
  }

  async star(): Promise<void> {
    const message = this.record.value!
    await toggleBookmark('inmail', message.message_id, isOn(message.message_starred), (starred) => {
      message.message_starred = Number(starred)
      this.changed({ message_starred: Number(starred) })
    })
  }

  /** Answers with one of the message's buttons, which also confirms it. */
  async answer({ button_title, url }: Answer): Promise<void> {
    if (this.answering) return
    this.answering = button_title
    if (url && /^https?:/i.test(url)) openOutside(url)
    const message = this.record.value!
    try {
      const answer = { row_id: message.message_id, id: button_title, type: 'inMail' }
      const { data } = await webRequestObject.postRequest<{ data: string }>(
        'POST',
        constanObject.updateCutomNotification,
        answer,
        WebRequestType.CUSTOM_NOTI,
      )
      tell(data, 'success')
      // So it stands there, however long the message takes to come anew.
      const given = { is_confirm_mandatory: 0 }
      Object.assign(message, given, { custom_answer: button_title })
      this.changed(given)
    } catch (failure) {
      tellFailure(failure)
    }
    this.answering = undefined
    // The answer may be there also where nobody heard of it.
    void this.load(true)
  }
}
