import { isOn, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { Loaded } from '@/core/loaded'
import type { FailedRequest } from '@/core/requests'
import { periodText, today } from '@/shared/time/calendar/days'
import { exchanged } from '@/shared/forms/aside'
import { Entry, type Sent } from '@/shared/forms/entries/entry'
import type { SavedForm } from '@/ui/SavingDialog.vue'
import { timeOffService, type TimeOffRecord, type TimeOffType } from './requests'
import { hasFullAccess, isOwn } from './rights'
import { statuses, statusOf, type Kind, type Status } from './statuses'

/** Long enough to be read. */
const REFUSAL = 5000

/** Somebody else's first day with one's own last would be days that nobody asked for. */
const together = [
  ['duration', 'sdate', 'edate', 'halfday', 'endhalfday'],
  ['reason', 'reason_given', 'reason_given_to', 'reason_given_on'],
]

interface TimeOffWishes {
  /** The request that is changed. */
  request?: TimeOffRecord
  /** Whom a new request is for, where the user may choose; the user themself otherwise. */
  staff?: Id
  /** The first day of a new request, "2027-01-31". */
  day?: string
  /** Where a calendar tells in one line what is missing, in place of each field. */
  oneLine?: boolean
  /** Brings up to date what lies behind the form. */
  renew?: () => unknown
}

/** Who decided something about a request, and when. */
interface Decided {
  by?: Id
  on: string
  reason: string
}

/** What stands in the form. Days are texts such as "2027-01-31"; an empty text is none. */
interface Content {
  owner: Id
  type?: Id
  several: boolean
  from: string
  to: string
  /** 1 for half a day. */
  firstHalf: number
  lastHalf: number
  details: string
  status?: number
  /** What somebody says otherwise of the decision that goes with the status. */
  decision: { by?: Id | null; on?: string | null; reason?: string }
  excluded: number
  reason: { given: number; text: string; to?: Id; on: string }
}

/** A request of time off while somebody makes or changes it: in the lists, and in the dialogs of the calendar. */
export class TimeOffForm extends Entry<Content> implements SavedForm {
  readonly farewell = 'The request is deleted.'
  readonly unsaved = 'The request of time off was not saved.'
  content: Content
  /** Somebody touched a field. */
  touched = false
  /** How somebody else changed the request meanwhile: the next press of Save is about that. */
  private changedMeanwhile = ''
  readonly typeList = new Loaded<TimeOffType[]>((signal) => timeOffService.types(this.kind, signal))
  readonly about: string
  protected override readonly incomplete: string
  protected override readonly inseparable: (keyof Content)[][] = [
    ['several', 'from', 'to', 'firstHalf', 'lastHalf'],
  ]
  private stopTelling = () => {}

  constructor(
    readonly kind: Kind,
    private readonly wishes: TimeOffWishes = {},
  ) {
    super()
    this.content = contentOf(kind, wishes)
    this.incomplete = wishes.oneLine ? 'Please answer all fields' : ''
    const { request, staff, day } = wishes
    const isForOther = staff !== undefined && !isOwn(staff)
    const added = ['to be added', isForOther && `for ${staff}`, day && `on ${day}`].filter(Boolean)
    this.about = [kind, request?.id ?? added.join(' ')].join(' ')
  }

  override async show(): Promise<void> {
    if (this.typeList.state === 'idle') void this.typeList.refresh()
    await this.open(this.changes)
  }

  get written(): Content {
    return this.content
  }
  set written(content: Content) {
    this.content = content
  }

  protected override renew(): unknown {
    return this.wishes.renew?.()
  }

  override get refusal(): string {
    return [...new Set([this.changedMeanwhile, super.refusal])].filter(Boolean).join('\n')
  }

  get title(): string {
    const name = this.kind === 'holiday' ? 'Holidays & Leave' : 'Absence/Sickness'
    return `${this.changes ? 'Edit' : 'Add'} ${name}`
  }

  /** Whether this is a change of a request. */
  get changes(): boolean {
    return !!this.wishes.request
  }

  get removed(): string | undefined {
    const { request } = this.wishes
    if (!request) return undefined
    const [from, to = from] = [request.start, request.end].map((day) => day?.slice(0, 10))
    const { name, decision } = statusOf(this.kind, statusIn(request))
    const decided = decision ? `, with the record of who decided about it (${name})` : ''
    return `this ${this.kind}, ${periodText(from!, to!)}${decided}`
  }

  get success(): string {
    return this.changes ? 'The request is changed.' : 'The request is sent.'
  }

  /** Whether the user decides about requests, and makes them for others. */
  get decides(): boolean {
    return hasFullAccess(this.kind)
  }

  /** What is recorded with the chosen status. */
  get decision() {
    const { status } = this.content
    return status === undefined ? undefined : statusOf(this.kind, status).decision
  }

  /** Whether there is something to save: a request that is changed must be touched first. */
  get ready(): boolean {
    return !this.changes || this.touched || this.begun
  }

  /** Whom the request is saved for. */
  get owner(): Id {
    return this.decides ? this.content.owner : keys.get('staffId')
  }

  /** Few people expect that a day off begins as half of one. */
  get length(): string {
    const { several, firstHalf, lastHalf } = this.content
    if (!several) return firstHalf ? 'Half a day' : 'A full day'
    const halves = [firstHalf && 'the first', lastHalf && 'the last'].filter(Boolean)
    return halves.length ? `Half a day on ${halves.join(' and ')} day` : 'Full days'
  }

  chooseDays(several: boolean): void {
    this.content.several = several
  }

  decide(status: number): void {
    const { status: before, decision } = this.content
    const earlier = exchanged(this.aside, 'decision', [before, status], { decision })
    Object.assign(this.content, { status, decision: {}, ...earlier })
  }

  /** The decision that goes with the chosen status. */
  get decided(): Decided {
    return this.decidedIn(this.content)
  }

  /** Whoever decides something now is who is recorded, unless they say otherwise; what was decided before stays. */
  private decidedIn({ status, decision }: Content): Decided {
    const { request } = this.wishes
    const stored = decisionIn(statusOf(this.kind, status), request)
    const { by, on } = status === statusIn(request) ? stored : { by: keys.get('staffId'), on: today() }
    return { by: decision.by || by, on: decision.on || on, reason: decision.reason ?? stored.reason }
  }

  /** What is wrong with a field, by the name under which it is sent. */
  complaint(name: 'absent_typ' | 'sdate' | 'edate'): string | undefined {
    return this.wishes.oneLine ? undefined : this.wrong[name]
  }

  protected override get problems() {
    const { type, several, from, to } = this.content
    const text = 'This field is required'
    return {
      absent_typ: type ? undefined : text,
      sdate: from ? undefined : text,
      edate: to || !several ? undefined : text,
    }
  }

  /** Resolves with whether the service has it now; otherwise the form says why not. */
  async save(): Promise<boolean> {
    if (this.busy || !this.check()) return false
    return this.done((sent) => timeOffService.save(this.kind, this.request, sent))
  }

  /** Deletes the request; resolves with whether it is gone. */
  async remove(): Promise<boolean> {
    const { request } = this.wishes
    if (this.busy || !request) return false
    return this.done(() => timeOffService.remove(request))
  }

  private async done(work: (sent: Sent) => Promise<void>): Promise<boolean> {
    this.stopTelling()
    await this.submit(async (sent) => {
      await work(sent).catch((failure: FailedRequest) => this.see(failure))
      this.changedMeanwhile = ''
    })
    if (!this.refusal) return true
    this.stopTelling = this.after(REFUSAL, () => this.forgive())
    return false
  }

  /** Somebody else may have changed the request meanwhile; then the refusal says how it is now. */
  private see(failure: FailedRequest): never {
    const { wishes, kind } = this
    const now = failure.status === 409 && (failure.responseJSON.data as TimeOffRecord | undefined)
    if (now) {
      wishes.request = { ...wishes.request, ...now }
      this.changedMeanwhile = failure.message
      this.catchUp(contentOf(kind, wishes))
    }
    throw failure
  }

  private get request(): object {
    const { id, seen } = this.wishes.request ?? {}
    const fieldsOf = (content: Content) => this.fieldsOf(content)
    return id === undefined
      ? fieldsOf(this.content)
      : { ...this.asChanged(fieldsOf, together), update_id: id, seen }
  }

  private fieldsOf(content: Content): Record<string, unknown> {
    const { owner, type, several, from, to, firstHalf, lastHalf, details, status, excluded } = content
    return {
      userid: this.decides ? owner : keys.get('staffId'),
      absent_typ: type,
      duration: several ? 2 : 1,
      sdate: from,
      halfday: firstHalf,
      ...(several && { edate: to }),
      endhalfday: several ? lastHalf : 0,
      adtional_details: details,
      status: status ?? statuses[this.kind][0].code,
      ...this.decisionsIn(content),
      ...(this.kind === 'holiday' ? { exclued: excluded } : reasonIn(content)),
    }
  }

  /** All that was ever decided, whatever the status is now. */
  private decisionsIn(content: Content): Record<string, Id> {
    const fields: Record<string, Id> = {}
    for (const status of statuses[this.kind]) {
      const { code, decision } = status
      if (!decision) continue
      const isChosen = code === content.status
      const { by, on, reason } = isChosen ? this.decidedIn(content) : decisionIn(status, this.wishes.request)
      // A changed holiday names only those who decided something.
      if (by || !this.changes || this.kind === 'absence') fields[decision.by.sent] = by ?? ''
      fields[decision.on.sent] = on
      if (decision.reason) fields[decision.reason.sent] = reason
    }
    return fields
  }
}

const reasonIn = ({ reason: { given, text, to, on } }: Content) => ({
  reason: given ? text : '',
  reason_given: given,
  reason_given_to: to ?? '',
  reason_given_on: on,
  document: 0,
})

const statusIn = (request?: TimeOffRecord) => request && Number(request.status_ ?? request.status)

const textIn = (request: TimeOffRecord | undefined, name = '') => String(request?.[name] ?? '')
const dayIn = (request: TimeOffRecord | undefined, name?: string) => textIn(request, name).slice(0, 10)
const personIn = (request: TimeOffRecord | undefined, name = '') =>
  textIn(request, name) ? (request![name] as Id) : undefined

/** What was decided when a request got a status. */
const decisionIn = ({ decision }: Status, request?: TimeOffRecord): Decided => ({
  by: personIn(request, decision?.by.told),
  on: dayIn(request, decision?.on.told),
  reason: textIn(request, decision?.reason?.told),
})

/** What the form begins with: the request that is changed, or a new one. */
function contentOf(kind: Kind, { request, staff, day }: TimeOffWishes): Content {
  const flag = (name: string, usual = 0) => (request ? Number(isOn(request[name])) : usual)
  const several = same(request?.duration, 2)
  // Most holidays are asked for by the half day.
  const usualHalf = kind === 'holiday' ? 1 : 0
  return {
    owner: request?.uid ?? request?.user_id ?? staff ?? keys.get('staffId'),
    type: request?.absence_type,
    several,
    from: request ? dayIn(request, 'start') : (day ?? ''),
    to: several ? dayIn(request, 'end') : '',
    firstHalf: flag('start_halfday', usualHalf),
    lastHalf: flag('end_halfday', usualHalf),
    details: textIn(request, 'addtnl_details'),
    status: statusIn(request),
    decision: {},
    excluded: flag('exclude_hl_alloc'),
    reason: {
      given: flag('reason_given'),
      text: textIn(request, 'reason_details'),
      to: personIn(request, 'reason_given_to'),
      on: dayIn(request, 'reson_given_on'),
    },
  }
}
