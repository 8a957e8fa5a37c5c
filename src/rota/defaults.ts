/*
 * Holds the default shifts of each member by weekday and lays them out as grid rows. Rows combine
 * the server's last answer with local changes that it doesn't show yet.
 */
import { Loaded } from '@/core/loaded'
import { Screen } from '@/core/screen'
import { weekdays } from '@/shared/time/calendar/days'
import type { RotaDefaultShift, RotaStaff } from '@/shared/time/rota/records'
import { carryOut } from '@/ui/carryOut'
import { Changes } from './changes'
import type { GridColumn, GridRow } from './grid'
import { rotaService } from './requests'

/** What everybody usually works, by weekday. */
export class DefaultWeeks extends Screen {
  readonly columns: GridColumn[] = weekdays.map(({ name }) => ({ key: name, title: name }))
  private readonly changes = new Changes<RotaDefaultShift>()
  readonly list = new Loaded(async (signal) => {
    // Noted before the request goes out: a change accepted while it is under way may be missing
    // from this answer, so it has to stay until the next one.
    const applyAnswer = this.changes.expectAnswer()
    const weeks = await rotaService.defaults(signal)
    applyAnswer()
    return weeks
  })

  rows(selected: RotaStaff[]): GridRow[] {
    return selected.map((staff) => ({
      key: String(staff.id_usr),
      staff,
      day: (weekday) => ({
        shift_info: this.changes.applied(staff.id_usr, weekday, this.list.value?.[staff.id_usr]?.[weekday]),
      }),
    }))
  }

  /**
   * The shift disappears from the rows while the request runs, and is back if that fails.
   */
  async delDefaultShift({ id_ssi }: RotaDefaultShift): Promise<void> {
    await carryOut(
      () => this.changes.during({ removed: id_ssi }, () => rotaService.removeDefault(id_ssi)),
      () => this.list.renew(),
    )
  }
}
