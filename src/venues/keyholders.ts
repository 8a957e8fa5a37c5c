import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { can } from '@/core/rights'
import { Screen } from '@/core/screen'
import type { StaffRow } from '@/shared/directory/staff'
import { changeVenueLinks } from '@/shared/directory/staffDetail'
import { carryOut } from '@/ui/carryOut'
import { keyholdersOfVenue } from './requests'

/** Who is to be called when somebody must get into a venue, the first to be called first. */
export class Keyholders extends Screen {
  readonly list = new Loaded((signal) => keyholdersOfVenue(this.venue, signal))
  /** The order before the moves that are on their way to the server, one after the other. */
  private before?: StaffRow[]
  private last: Promise<boolean> = Promise.resolve(true)

  constructor(private readonly venue: Id) {
    super()
  }

  get mayMove(): boolean {
    return can('venuesManager', 'edit') && (this.list.value ?? []).length > 1
  }

  /** Lets the one at this place, counted from 0, be called before the one above. */
  async moveUp(place: number): Promise<void> {
    const shown = this.list.value ?? []
    if (place < 1 || place >= shown.length) return
    const [above, moved] = shown.slice(place - 1, place + 1)
    this.before ??= shown
    this.list.value = [...shown.slice(0, place - 1), moved, above, ...shown.slice(place + 1)]
    const move = this.last.then(() => carryOut(() => this.exchange(above, moved)))
    this.last = move
    const isMoved = await move
    const stored = await keyholdersOfVenue(this.venue).catch(() => (isMoved ? undefined : this.before))
    // Whoever moves on sees the order once that is done, too.
    if (this.last !== move) return
    if (stored) this.list.value = stored
    this.before = undefined
  }

  /** Somebody else may have changed the order since: the two change places in the one that there is now. */
  private async exchange(above: StaffRow, moved: StaffRow): Promise<void> {
    const now = await keyholdersOfVenue(this.venue)
    const [first, second] = [above, moved].map(
      ({ staff_id }) => now.findIndex((holder) => same(holder.staff_id, staff_id)) + 1,
    )
    if (!first || second < first) return
    await this.place(moved.staff_id, first)
    await this.place(above.staff_id, second)
  }

  private place(staff: Id, keyholder_priority: number) {
    return changeVenueLinks(staff, { venue_id: this.venue, keyholder_priority })
  }
}
