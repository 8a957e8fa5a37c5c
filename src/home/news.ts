import { watch } from 'vue'
import { constanObject } from '@/core/addresses'
import { Loaded } from '@/core/loaded'
import { network } from '@/core/network'
import { webRequestObject } from '@/core/requests'
import { CommsAndTaskWebRequestType, type RequestType } from '@/core/requestTypes'
import { Screen } from '@/core/screen'
import type { FeedMessage } from '@/elements/header/message'
import { inComimgMsg } from '@/shared/counts/counts'

const { ListNotificationAlerts, ListNotificationTask } = CommsAndTaskWebRequestType

/** More than these are looked at in their own list. */
const FEW = 4

const latest = (url: string, requestType: RequestType) =>
  new Loaded(async (signal) => {
    const rows = webRequestObject.postRequest<{ data: FeedMessage[] }>('GET', url, null, requestType, {
      signal,
    })
    return (await rows).data.slice(0, FEW)
  })

/** What happened lately, and what is to be done, for somebody who has just come in. */
export class News extends Screen {
  readonly alerts = latest(constanObject.getListNotificationAlerts, ListNotificationAlerts)
  readonly tasks = latest(constanObject.getListNotificationTask, ListNotificationTask)

  constructor() {
    super()
    this.follow(this.alerts, () => inComimgMsg.value.unread_alert_count)
    this.follow(this.tasks, () => inComimgMsg.value.task_count)
  }

  /** Keeps a list that is shown up to date. */
  private follow(list: Loaded<FeedMessage[]>, count: () => number | undefined): void {
    const changed = watch(count, (_now, before) => {
      if (before !== undefined && list.state !== 'idle') void list.refresh()
    })
    const reconnected = watch(
      () => network.online,
      (online) => {
        if (online && list.state === 'failed') void list.refresh()
      },
    )
    this.until(changed)
    this.until(reconnected)
  }
}
