import { Screen } from '@/core/screen'
import { addDays, mondayOf, periodText } from '@/shared/time/calendar/days'
import { nearestMonday } from '@/shared/time/rota/weeks'
import { confirm } from '@/ui/dialogs'
import { Sent } from '@/shared/forms/entries/entry'
import { carryOut } from '@/ui/carryOut'
import { tell } from '@/ui/notices'
import { rotaService, type Copied } from './requests'
import type { RotaWeeks } from './weeks'

/** "1 person", "28 people" */
export const people = (count: number) => (count === 1 ? '1 person' : `${count} people`)

export const weekTitle = (day: string) => periodText(mondayOf(day), addDays(mondayOf(day), 6))

/** What is done with a whole week of everybody whose row is shown. */
export class WeekTools extends Screen {
  /** The week that was copied last, with the staff who were shown then. */
  copied?: Copied & { title: string }

  constructor(private readonly weeks: RotaWeeks) {
    super()
  }

  private get about(): string {
    return people(this.weeks.selectedStaff.length)
  }

  /** Nobody chosen means nobody; without a week there is nothing to work on. */
  get isIdle(): boolean {
    return !this.weeks.shown || this.weeks.isTurning || !this.weeks.selectedStaff.length
  }

  /** Publishing names no year, so of all weeks of a number only the one nearest to today can be meant. */
  get mayPublish(): boolean {
    const { shown } = this.weeks
    return !this.isIdle && mondayOf(shown!.day) === nearestMonday(shown!.week)
  }

  async publishSelected(publish_id: '0' | '1'): Promise<void> {
    const { shown, staffIds } = this.weeks
    const done = publish_id === '1' ? 'published' : 'no longer published'
    await this.carryOut(`The week is ${done} for ${this.about}.`, async () => {
      const published = await rotaService.publish(shown!, staffIds, publish_id)
      if (this.weeks.shown?.day === shown!.day) this.weeks.publishSuccess = published
    })
  }

  copyWeek(): void {
    const { shown, staffIds } = this.weeks
    const { week, year, day } = shown!
    this.copied = { week, year, staff: staffIds, title: weekTitle(day) }
    tell(`The week is copied for ${this.about}. Go to another week and import it there.`, 'success')
  }

  async pasteCopiedWeek(): Promise<boolean> {
    const { copied, weeks } = this
    return this.carryOut(`The shifts of ${copied!.title} are in this week.`, () =>
      rotaService.paste(copied!, weeks.shown!, Sent.once()),
    )
  }

  async insertDefaultShiftsToCurrenWeek(): Promise<boolean> {
    const monday = mondayOf(this.weeks.shown!.day)
    return this.carryOut(`The default shifts of ${this.about} are in this week.`, () =>
      rotaService.insertDefaults(this.weeks.staffIds, monday, addDays(monday, 6), Sent.once()),
    )
  }

  async yesClearShifts(): Promise<void> {
    const { shown, staffIds, shiftIds } = this.weeks
    const agreed = await confirm({
      title: 'Clear Shifts',
      text: `Are you sure you want to clear shifts from current week?\n${weekTitle(shown!.day)}, ${this.about}`,
      yes: 'Yes',
      no: 'Cancel',
      danger: true,
    })
    if (agreed)
      await this.carryOut(`The week is cleared for ${this.about}.`, () =>
        rotaService.clear(shown!, staffIds, shiftIds),
      )
  }

  /** Changes whole weeks and shows what came of it, also what speaks against that; whether it went well. */
  private carryOut(success: string, work: () => Promise<string | void>): Promise<boolean> {
    const tellOf = async () => {
      const warning = await work()
      tell(success, 'success')
      if (warning) this.weeks.warn(warning)
    }
    return carryOut(tellOf, () => this.weeks.renew())
  }
}
