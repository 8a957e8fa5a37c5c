import { address, constanObject } from '@/core/addresses'
import { listOf } from '@/core/compare'
import { Latest } from '@/core/latest'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { can } from '@/core/rights'
import { Screen } from '@/core/screen'
import type { VehicleRow } from './vehicle'

const PAUSE = 300
const LEAST = 3

/** Vehicles that are in the register already, looked for while somebody types a plate, so that nobody enters one twice. */
export class KnownPlates extends Screen {
  /** To go on with in place of a new one. */
  suggestions: VehicleRow[] = []
  /** Those that a part of a plate may belong to. */
  candidates: VehicleRow[] = []
  private readonly searches = new Latest()

  /** Whoever goes on with a vehicle in place of a new one needs this right. */
  constructor(private readonly right: 'view' | 'edit' = 'edit') {
    super()
    this.until(() => this.searches.stop())
  }

  async search(plate: string, isPartial: boolean): Promise<void> {
    const text = plate.trim()
    if (!text || !can('vehicle', 'view')) return this.forget()
    const [suggestions, candidates] = await this.searches.run(async (signal) => {
      await new Promise((done) => setTimeout(done, PAUSE))
      signal.throwIfAborted()
      return Promise.all([
        can('vehicle', this.right) ? find(address(constanObject.getVehicleByPartialPlate, text), signal) : [],
        isPartial && text.length >= LEAST
          ? find(address(constanObject.GetVehicleByPartialPlate, { licence_number: text }), signal)
          : [],
      ])
    })
    Object.assign(this, { suggestions, candidates })
  }

  forget(): void {
    this.searches.stop()
    Object.assign(this, { suggestions: [], candidates: [] })
  }
}

/** Who types a plate is not to be held up by a search that fails. */
async function find(url: string, signal: AbortSignal): Promise<VehicleRow[]> {
  const answer = await webRequestObject
    .postRequest<{ data?: VehicleRow[] }>('GET', url, null, WebRequestType.VechilePartialPlate, { signal })
    .catch(() => undefined)
  return listOf(answer?.data)
}
