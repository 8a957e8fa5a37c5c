/*
 * Takes a first and a last day and has the service put one member's default shifts into the rota
 * for them. The entered days are checked first, then sent through the submission of the base
 * class, and renewing reloads the weeks of the rota.
 */
import { nameOf } from '@/shared/directory/pickers/staffByLevel'
import type { RotaStaff } from '@/shared/time/rota/records'
import { Entry } from '@/shared/forms/entries/entry'
import { rotaService } from './requests'
import type { RotaWeeks } from './weeks'

interface Written {
  /** YYYY-MM-DD */
  first: string
  last: string
}

/** Asks for which days somebody gets their default shifts. */
export class DefaultsRange extends Entry<Written> implements Written {
  first = ''
  last = ''
  /** What speaks against the shifts that were planned. */
  warning?: string
  readonly about: string
  protected override readonly actsAnew = true

  constructor(
    readonly staff: RotaStaff,
    private readonly weeks: RotaWeeks,
  ) {
    super()
    this.about = `default shifts of ${staff.id_usr}`
  }

  get written(): Written {
    return { first: this.first, last: this.last }
  }
  set written(written: Written) {
    Object.assign(this, written)
  }

  protected override renew(): void {
    this.weeks.renew()
  }

  get unsaved(): string {
    return `The default shifts of ${nameOf(this.staff)} were not put into the rota.`
  }

  protected override get problems() {
    // Days written as YYYY-MM-DD sort as text, so '2026-03-09' comes before '2026-03-10'. The same
    // day twice is accepted as a range of one day.
    const isReversed = this.last < this.first && 'The last day is before the first.'
    return {
      first: this.first ? undefined : 'Choose the first day.',
      last: this.last ? isReversed || undefined : 'Choose the last day.',
    }
  }

  /** Whether the shifts are there; if not, the form says why. */
  async getDefaultEvent(): Promise<boolean> {
    if (!this.check() || this.busy) return false
    await this.submit(async (sent) => {
      this.warning = await rotaService.insertDefaults([this.staff.id_usr], this.first, this.last, sent)
    })
    // Only a refusal makes this false; a warning can be set although the shifts were put in.
    return !this.refusal
  }
}
