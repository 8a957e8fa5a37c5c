import { constanObject } from '@/core/addresses'
import { introduceUser } from '@/core/device/userServices'
import { keys } from '@/core/keys'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { Screen } from '@/core/screen'
import { openRecord } from '@/shared/navigation/openRecord'
import { logOnToStorage } from '@/shared/session/storageLogon'

/** What the home page's address asks for. */
export interface HomeQuery {
  /** The section whose home is meant. */
  section?: string
  /** A record to go on to, as links from outside name it. */
  record?: { modid: string; id: string }
}

export class Home extends Screen {
  readonly greeting = greetingAt(new Date().getHours())
  readonly name = keys.get('loginUsername')

  async open({ record }: HomeQuery): Promise<void> {
    void introduceUser()
    void logOnToStorage()
    if (record) await this.follow(record.modid, record.id)
  }

  /** A link from outside is followed once the server has confirmed the session. A refused one comes back to it. */
  private async follow(modid: string, id: string): Promise<void> {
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

function greetingAt(hour: number): string {
  if (hour < 4 || hour >= 18) return 'Good evening'
  return hour < 12 ? 'Good morning' : 'Good afternoon'
}
