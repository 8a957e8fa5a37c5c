import { listOf } from '@/core/compare'
import { Loaded } from '@/core/loaded'
import { modules } from '@/core/modules'
import { FailedRequest, webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { Screen } from '@/core/screen'
import { listAddress } from '@/shared/application/navigation/modules'
import { openRecord } from '@/shared/application/navigation/openRecord'
import { router } from '@/shared/application/navigation/router'
import { loadCounts } from './counts'
import type { Register, Found } from './registers'

interface Answer {
  rows: Found[]
  /** What the server says when nothing was found. */
  notFound?: string
}

/** The short ways into the registers of a section: one's own records, a new one, or one whose name is known. */
export class QuickPanel extends Screen {
  /** The register that is open; at most one is. */
  register?: Register
  name = ''
  results?: Loaded<Answer>

  constructor(readonly registers: Register[]) {
    super()
    void loadCounts(registers.flatMap(({ role, own }) => (own[0]?.count ? role : [])))
  }

  /** Opens a register in place of the one that was open, or closes it again. */
  toggle(register: Register): void {
    this.register = this.register?.role === register.role ? undefined : register
    this.name = ''
    this.results = undefined
  }

  /** Looks for a name in the open register. What comes late for another one is seen by nobody. */
  async search(name: string): Promise<void> {
    const { register } = this
    this.name = name
    if (!register || !name.trim()) this.results = undefined
    else {
      this.results ??= new Loaded((signal) => find(register, this.name, signal))
      await this.results.refresh()
    }
  }

  async showList(type: string): Promise<void> {
    await router.push(listAddress(this.register!.role, { type }))
  }

  showDetail({ id }: Found): Promise<void> {
    return openRecord(modules[this.register!.role], id)
  }
}

async function find({ url, found }: Register, name: string, signal: AbortSignal): Promise<Answer> {
  try {
    const answer = await webRequestObject.postRequest<{ data: Record<string, string>[] }>(
      'GET',
      url,
      { search: { name } },
      WebRequestType.SearchList,
      { signal },
    )
    return { rows: listOf(answer.data).map(found) }
  } catch (failure) {
    if (failure instanceof FailedRequest && failure.status === 404) {
      return { rows: [], notFound: failure.message }
    }
    throw failure
  }
}
