/*
 * Lists the bookmarks of one member of staff, opens them and removes them. The staff detail passed
 * in holds the bookmarks themselves; `list` reads them from there, so a change has to be written
 * to the detail first and `list` refreshed after it. `open` goes by the same check that `leads`
 * offers.
 */
import { same } from '@/core/compare'
import { modules } from '@/core/modules'
import { Loaded } from '@/core/loaded'
import { Screen } from '@/core/screen'
import { placeOf, roleOf } from '@/shared/application/navigation/modules'
import { openRecord } from '@/shared/application/navigation/openRecord'
import { canOpen, router } from '@/shared/application/navigation/router'
import type { ProfileBookmark, StaffDetail } from '@/shared/directory/staffDetail'
import { isBookmarkKind, toggleBookmark } from '@/shared/records/bookmarks/bookmarks'

/** Things that open by themselves; of others their list does. */
const records: readonly number[] = [modules.inMail, modules.incidentReport, modules.offender]

/** What somebody wants to find again. */
export class Bookmarks extends Screen {
  readonly list = new Loaded(async () => this.staff.profile_bookmarks ?? [])
  private removing: ProfileBookmark[] = []

  constructor(private readonly staff: StaffDetail) {
    super()
  }

  leads({ module_id }: ProfileBookmark): boolean {
    const role = roleOf(module_id)
    return !!role && canOpen(placeOf(role)!.list)
  }

  async open(bookmark: ProfileBookmark): Promise<void> {
    const { module_id, message_id } = bookmark
    if (!this.leads(bookmark)) return
    // `includes` compares strictly and the table holds numbers, so an id that comes as text must
    // be converted first.
    if (records.includes(Number(module_id))) await openRecord(module_id, message_id)
    else await router.push(placeOf(roleOf(module_id)!)!.list)
  }

  mayRemove = ({ message_type }: ProfileBookmark) => isBookmarkKind(message_type)

  /** The same request would set it again, so that each goes out once. It comes back if the server refuses. */
  async remove(bookmark: ProfileBookmark): Promise<void> {
    const { message_type: kind, message_id: id } = bookmark
    const isIt = (one: ProfileBookmark) => one.message_type === kind && same(one.message_id, id)
    if (!isBookmarkKind(kind) || this.removing.some(isIt)) return
    const before = this.staff.profile_bookmarks ?? []
    this.removing.push(bookmark)
    await toggleBookmark(kind, id, true, (isThere) => {
      const now = this.staff.profile_bookmarks ?? []
      // Filtering the earlier list puts the bookmark back in its old place without reviving others
      // removed meanwhile: with A, B, C before and only C now, a refused removal of B gives B, C.
      this.staff.profile_bookmarks = isThere
        ? before.filter((one) => isIt(one) || now.includes(one))
        : now.filter((one) => !isIt(one))
      void this.list.refresh()
    })
    this.removing = this.removing.filter((one) => !isIt(one))
  }
}
