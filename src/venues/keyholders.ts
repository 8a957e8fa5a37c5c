import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { can } from '@/core/rights'
import { Screen } from '@/core/screen'
import { changeVenueLinks } from '@/shared/directory/staffDetail'
import { carryOut } from '@/ui/carryOut'
import { keyholdersOfVenue } from './requests'

/** Who is to be called when somebody must get into a venue, the first to be called first. */
export class Keyholders extends Screen {
  readonly list = new Loaded((signal) => keyholdersOfVenue(this.venue, signal))
  /** Their order is on its way to the server. */
  moving = false

  constructor(private readonly venue: Id) {
    super()
  }

  get mayMove(): boolean {
    return can('venuesManager', 'edit') && (this.list.value ?? []).length > 1
  }

  /** Lets the one at this place, counted from 0, be called before the one above. */
  async moveUp(place: number): Promise<void> {
    const before = this.list.value ?? []
    if (this.moving || place < 1 || place >= before.length) return
    this.moving = true
    const [above, moved] = before.slice(place - 1, place + 1)
    this.list.value = [...before.slice(0, place - 1), moved, above, ...before.slice(place + 1)]
    const isMoved = await carryOut(async () => {
      await this.place(moved.staff_id, place)
      await this.place(above.staff_id, place + 1)
    })
    if (!isMoved) {
      this.list.value = before
      // Somebody else may have changed it, or the answer is all that got lost.
      await this.list.renew()
    }
    this.moving = false
  }

  private place(staff: Id, keyholder_priority: number) {
    return changeVenueLinks(staff, { venue_id: this.venue, keyholder_priority })
  }
}
