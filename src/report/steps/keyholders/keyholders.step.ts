import dayjs from 'dayjs'
import { address, constanObject } from '@/core/addresses'
import { listOf, same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { serverTime } from '@/core/dates'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { label } from '@/core/labels'
import { Loaded } from '@/core/loaded'
import { webRequestObject } from '@/core/requests'
import { employmentWebRequestType } from '@/core/requestTypes'
import { fields } from '@/shared/questions/formFields'
import { hvlParameter } from '@/shared/search/conditions/conditions'
import {
  noCall,
  noCalls,
  phoneNumbers,
  type Keyholder,
  type KeyholderCall,
  type KeyholderCalls,
  type Phone,
} from '../../model/parts/keyholders'
import { defineStep, ReportStep } from '../contract'

/** How a call's time is written, by the server's clock: without leading zeros. */
const CALL_TIME = 'D/M/YYYY H:m'

interface PhoneNumber {
  phone: Phone
  label: string
  number: string
  /** What came of the last call. */
  call?: KeyholderCall
}

/** A call that somebody makes or writes down. */
interface OpenCall {
  /** The keyholder's place in the list. */
  place: number
  phone: Phone
  outcome: string
  note: string
  /** The list may not be in the report yet. */
  people: Keyholder[]
}

/** Those who have the venue's keys, and the calls to them. */
export class KeyholdersStep extends ReportStep {
  readonly title = this.label('Keyholders')
  private readonly user = configuration.get('userInfo')
  private readonly shown = listOf(this.user?.display_phone_numbers_staff).map(String)
  private readonly phones = [
    { code: '1', phone: 'work_mobile', label: label('staff', 16, 'Work mobile') },
    { code: '2', phone: 'personal_mobile', label: label('staff', 2251, 'Personal mobile') },
    { code: '3', phone: 'home_phone', label: label('staff', 15, 'Telephone') },
    { code: '4', phone: 'work_extension', label: label('staff', 2303, 'Work extension') },
  ] as const

  /** The venue whose keyholders were asked for. */
  private venue?: Id
  readonly found = new Loaded((signal) => this.fetch(signal))
  /** Kept on the device: a phone may close the page while somebody talks. */
  private readonly kept = this.keep<{ call?: OpenCall }>({ call: undefined })
  /** Somebody wanted to save a call without saying what came of it. */
  incomplete = false

  override enter() {
    const { id } = this.form.report.venue
    if (this.held.length || !(Number(id) > 0)) return
    if (!same(id, this.venue)) this.found.value = undefined
    this.venue = id
    if (!this.found.value) void this.found.refresh()
  }

  private async fetch(signal: AbortSignal): Promise<Keyholder[]> {
    const hvl = hvlParameter([
      { key: 'keyholder', op: '=', value: '1', join: 'and' },
      { key: 'linked_venues', op: '=', value: Number(this.venue) },
    ])
    const { data } = await webRequestObject.postRequest<{ data: Keyholder[] }>(
      'GET',
      address(constanObject.GET_VENUE_STAFF_DETAIL, { hvl }),
      null,
      employmentWebRequestType.KEYHOLDERS,
      { signal },
    )
    return listOf(data)
  }

  private get held(): Keyholder[] {
    return listOf(this.form.report.KeyholderData)
  }

  /** A call stays with whoever was called, also when the list arrives anew meanwhile. */
  get people(): Keyholder[] {
    return this.held.length ? this.held : (this.kept.call?.people ?? this.found.value ?? [])
  }

  /** Whom the writer may call, or somebody has called, with their places in the list: nobody calls themselves. */
  get others(): { person: Keyholder; place: number }[] {
    return this.people
      .map((person, place) => ({ person, place }))
      .filter(
        ({ person, place }) =>
          !same(person.staff_id, keys.get('userId')) || this.numbersOf(place).some(({ call }) => call),
      )
  }

  private get log(): KeyholderCalls[] {
    const log = listOf(this.form.report.keyholder)
    return this.people.map((keyholder, place) => log[place] ?? noCalls(keyholder))
  }

  /** The numbers that the organisation lets people see. */
  numbersOf(place: number): PhoneNumber[] {
    const keyholder = this.people[place]
    return this.phones.flatMap(({ code, phone, label }) => {
      const number = keyholder[phoneNumbers[phone]]
      const call = this.log[place][phone]
      if (!number || !this.shown.includes(code)) return []
      return {
        phone,
        label,
        number,
        call: call.call_log_outcome || call.call_log_datetime ? call : undefined,
      }
    })
  }

  get call(): (OpenCall & PhoneNumber & { name: string }) | undefined {
    const { call } = this.kept
    const number =
      call && this.people[call.place] && this.numbersOf(call.place).find(({ phone }) => phone === call.phone)
    return number && { ...call, ...number, name: this.people[call.place].staff_name }
  }

  /** What may have come of a call, also what it was said to have before the organisation changed the choices. */
  get outcomes(): string[] {
    const offered = Object.values(this.user?.key_holders_phone_call_outcomes ?? {})
    return [...new Set([...offered, this.kept.call?.outcome ?? ''])].filter(Boolean)
  }

  openPopup(place: number, { phone, call }: PhoneNumber): void {
    const { call_log_outcome, call_log_note } = call ?? noCall()
    this.kept.call = {
      ...{ place, phone, people: this.people },
      ...{ outcome: call_log_outcome ?? '', note: call_log_note ?? '' },
    }
    this.incomplete = false
  }

  write(change: Partial<OpenCall>): void {
    Object.assign(this.kept.call!, change)
  }

  get changed(): boolean {
    const { outcome, note, call } = this.call!
    return outcome !== (call?.call_log_outcome ?? '') || note !== (call?.call_log_note ?? '')
  }

  saveKeyholderPopup(): void {
    const { outcome, note } = this.kept.call!
    this.incomplete = !outcome && this.outcomes.length > 0
    if (this.incomplete) return
    this.put({
      call_log_outcome: outcome,
      call_log_note: note,
      call_log_datetime: dayjs.utc(serverTime()).format(CALL_TIME),
    })
  }

  remove(): void {
    this.put(noCall())
  }

  cancelPopup(): void {
    this.kept.call = undefined
  }

  private put(call: KeyholderCall): void {
    const { place, phone } = this.kept.call!
    this.store(this.log.map((calls, at) => (at === place ? { ...calls, [phone]: call } : calls)))
    this.cancelPopup()
  }

  private store(log: KeyholderCalls[]): void {
    Object.assign(this.form.report, { KeyholderData: this.people, keyholder: log })
  }

  /** Who could have been called belongs to a new report, whether somebody was or not. */
  override save() {
    if (!this.form.report.editing && this.people.length && !this.held.length) this.store(this.log)
  }
}

export default defineStep({
  field: fields.keyholders,
  step: KeyholdersStep,
  view: () => import('./KeyholdersStep.vue'),
})
