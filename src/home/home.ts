import { constanObject } from '@/core/addresses'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { Screen } from '@/core/screen'
import { openRecord } from '@/shared/application/navigation/openRecord'
import { beginBehindHome } from '@/shared/application/session/behindHome'

/** A record as links from outside name it. */
export interface LinkedRecord {
  modid: string
  id: string
}

/** The home page, which also follows links from outside. */
export class Home extends Screen {
  async open(record?: LinkedRecord): Promise<void> {
    beginBehindHome()
    if (record) await this.follow(record)
  }

  /** A link from outside is followed once the server has confirmed the session. A refused one comes back to it. */
  private async follow({ modid, id }: LinkedRecord): Promise<void> {
    const [valid] = await webRequestObject.postRequest<unknown[]>(
      'GET',
      constanObject.validateToken,
      null,
      WebRequestType.VALIDTOKEN,
      { signal: this.signal },
    )
    if (valid) await openRecord(modid, id, { replace: true })
  }
}
