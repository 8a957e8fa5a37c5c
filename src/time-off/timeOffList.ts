import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { Loaded } from '@/core/loaded'
import { can } from '@/core/rights'
import { Screen } from '@/core/screen'
import { staffUtilService } from '@/shared/directory/staff'
import { ownPerson, StaffByLevel, type Person } from '@/shared/directory/pickers/staffByLevel'
import { mayGiveWay } from '@/shared/forms/form'
import { timeOffService, type ListedTimeOff } from '@/shared/time/timeOff/requests'
import { hasFullAccess, isOwn, mayOpen } from '@/shared/time/timeOff/rights'
import type { Kind } from '@/shared/time/timeOff/statuses'
import { TimeOffForm } from '@/shared/time/timeOff/timeOffForm'
import { tellFailure } from '@/ui/notices'

const ALL = 'All'

/** The requests of one member of staff, of one kind and by what became of them. */
export class TimeOffList extends Screen {
  status = ALL
  /** How many there are by the name of their status, in the order of the tabs. */
  counts: Record<string, number> = {}
  person: Person = ownPerson()
  /** Whom the filter names: nobody after it got others to choose from. */
  picked?: Person = this.person
  readonly staff = new StaffByLevel()
  readonly list: Loaded<ListedTimeOff[]>
  /** The request that is made or changed. */
  form?: TimeOffForm

  constructor(readonly kind: Kind) {
    super()
    this.list = new Loaded((signal) => this.load(signal))
  }

  /** Begins with the user's own requests, or with what an address says. */
  async open({ status = ALL, staff }: { status?: string; staff?: Id } = {}): Promise<void> {
    this.status = status
    const opening = this.staff.open()
    if (staff && this.staysWithOthers) await this.findPerson(staff)
    this.keepPerson()
    await Promise.all([opening, this.refresh()])
  }

  /** What the address says of the list, so that a reload and a link find it as it is. */
  get address(): { status?: string; staff?: Id } {
    const { id_usr } = this.person
    return {
      status: this.status === ALL ? undefined : this.status,
      staff: this.staysWithOthers && !isOwn(id_usr) ? id_usr : undefined,
    }
  }

  get mayAdd(): boolean {
    return can(this.kind, 'edit')
  }

  get mayOpen(): boolean {
    return mayOpen(this.kind, this.person.id_usr)
  }

  /** Only those who act for others stay with somebody else. */
  private get staysWithOthers(): boolean {
    return hasFullAccess(this.kind)
  }

  async chooseStatus(status: string): Promise<void> {
    this.status = status
    await this.renew()
  }

  async choosePerson(person: Person): Promise<void> {
    this.person = this.picked = person
    if (this.staysWithOthers) this.keepPerson()
    await this.refresh()
  }

  /** The filter offers others now; for an absence somebody must then be named anew. */
  narrowStaff(): void {
    if (this.kind === 'absence') this.picked = undefined
  }

  add(): void {
    this.write(new TimeOffForm(this.kind, { staff: this.picked?.id_usr, renew: () => this.list.renew() }))
  }

  change(request: ListedTimeOff): void {
    if (this.mayOpen) this.write(new TimeOffForm(this.kind, { request, renew: () => this.list.renew() }))
  }

  private write(form: TimeOffForm): void {
    if (mayGiveWay(this.form)) this.form = form
  }

  /** Shows what became of the request that was in the form, and whoever it was for. */
  async finish(): Promise<void> {
    const owner = this.form?.owner
    if (owner && !same(owner, this.person.id_usr)) await this.findPerson(owner)
    await this.renew()
  }

  /** Asks anew; whoever only looked at a colleague's requests is back at their own. */
  private async renew(): Promise<void> {
    if (!this.staysWithOthers) this.person = ownPerson()
    this.picked = this.person
    this.keepPerson()
    await this.refresh()
  }

  private async findPerson(id: Id): Promise<void> {
    const found = await staffUtilService.getStaffsById([id]).catch(tellFailure)
    this.person = this.picked = found?.[0] ?? this.person
  }

  async refresh(): Promise<void> {
    const isOfOthers = ({ uid }: ListedTimeOff) => !same(uid, this.person.id_usr)
    if (this.list.value?.some(isOfOthers)) this.list.value = undefined
    await this.list.refresh()
    if (this.list.state !== 'failed') return
    this.list.value = undefined
    this.counts = {}
  }

  private async load(signal: AbortSignal): Promise<ListedTimeOff[]> {
    const { data, sta } = await timeOffService.list(this.kind, this.status, this.person.id_usr, signal)
    this.counts = sta
    return data
  }

  private keepPerson(): void {
    keys.set(`selected_staff_${this.kind}`, this.person.id_usr)
  }
}
