import { isOn, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { Loaded } from '@/core/loaded'
import { Screen } from '@/core/screen'
import { unlinkFromVenue } from '@/shared/directory/staffDetail'
import { renewOwnVenues } from '@/shared/directory/venues'
import { carryOut } from '@/ui/carryOut'
import { confirm } from '@/ui/dialogs'
import { tell } from '@/ui/notices'
import { keyholdersOfVenue, linkToVenue, loadVenue } from './requests'

/** The card of a venue, on which people make it one of their own. */
export class VenueCard extends Screen {
  readonly detail = new Loaded((signal) => loadVenue(this.id, signal))

  constructor(readonly id: Id) {
    super()
  }

  /** What can be changed; nothing for those whom somebody else assigns. */
  get offer(): 'assign' | 'unlink' | undefined {
    const { venue } = this.detail.value ?? {}
    return isOn(venue?.unassign_venue) ? 'unlink' : isOn(venue?.assign_venue) ? 'assign' : undefined
  }

  /** Whoever holds the keys would no longer be called for them, and stands last if they come back. */
  private async mayUnlink(): Promise<boolean> {
    const holders = await keyholdersOfVenue(this.id)
    if (!holders.some(({ staff_id }) => same(staff_id, keys.get('userId')))) return true
    return confirm({
      text: 'You hold the keys of this venue. Nobody will call you for them any more.',
      yes: 'Unlink me',
      no: 'Cancel',
      danger: true,
    })
  }

  async change(): Promise<void> {
    const { offer, id } = this
    const isDone = await carryOut(
      async () => {
        if (offer === 'unlink' && !(await this.mayUnlink())) return
        const { success } = await (offer === 'assign'
          ? linkToVenue(id)
          : unlinkFromVenue(keys.get('userId'), id))
        if (success) tell(success, 'success')
      },
      () => this.detail.renew(),
    )
    // This device reports from these; it learns of them at the next sign-in otherwise.
    if (isDone) await renewOwnVenues().catch(() => {})
  }
}
