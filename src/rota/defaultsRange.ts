import { nameOf } from '@/shared/directory/pickers/staffByLevel'
import type { RotaStaff } from '@/shared/time/rota/records'
import { Form } from '@/shared/forms/form'
import { rotaService } from './requests'

/** Asks for which days somebody gets their default shifts. */
export class DefaultsRange extends Form {
  /** YYYY-MM-DD */
  first = ''
  last = ''
  /** What speaks against the shifts that were planned. */
  warning?: string

  constructor(readonly staff: RotaStaff) {
    super()
  }

  get unsaved(): string {
    return `The default shifts of ${nameOf(this.staff)} were not put into the rota.`
  }

  /** Whether the shifts are there; if not, the form says why. */
  async getDefaultEvent(): Promise<boolean> {
    const isReversed = this.last < this.first && 'The last day is before the first.'
    this.forgive()
    this.wrong = {
      first: this.first ? undefined : 'Choose the first day.',
      last: this.last ? isReversed || undefined : 'Choose the last day.',
    }
    if (this.wrong.first || this.wrong.last) return false
    const insert = async () => {
      this.warning = await rotaService.insertDefaults([this.staff.id_usr], this.first, this.last)
    }
    return !this.busy && !(await this.send(insert))
  }
}
