import { reactive, watch } from 'vue'
import { isOn, same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import { isLocated, locate, locateWithin, type Place } from '@/core/device/location'
import { failureText } from '@/core/failure'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { modules } from '@/core/modules'
import { position } from '@/core/position'
import { mayBeDone } from '@/core/requests'
import { isWriting } from '@/core/writing'
import { Sent } from '@/shared/forms/entries/entry'
import { announce } from '@/ui/notices'
import { atReport } from '@/shared/application/navigation/home'
import { globalNavigations } from '@/shared/application/navigation/openers'
import { canOpenRecord, openRecord } from '@/shared/application/navigation/openRecord'
import { canOpen, staying } from '@/shared/application/navigation/router'
import { callForHelp, followWithPlace, seekPlaces, UNPLACED, type HelpReport } from './helpCall'

/** What can be reported in a hurry: a category, maybe with an outcome and a type. */
interface QuickType {
  catid: Id
  name: string
  outcomeId?: Id
  id_it?: Id
}

/** One that may have choices below it. */
interface IncidentType extends QuickType {
  options?: QuickType[]
}

export interface SosSettings {
  /** What to do, in the organisation's words. */
  sos_details?: string
  sos_details_cot?: IncidentType[]
  /** Only the first counts. */
  slider_sos_incident?: { sos_inc_id: Id }[]
}

/** Whoever slides again within so long, because no answer came, still means the same call. */
const SAME_CALL = 2 * 60_000
/** For so long nobody waits for the answer. */
const LATE = 6000
const UNHEARD = 'Your call may not have been sent. Please slide again.'

/** Help for somebody who needs it now, whatever else they may do. */
class Sos {
  open = false
  sending = false
  /** Why the last call did not get through. */
  failure = ''
  /** The choices of the type that was tapped last. */
  octTypes: QuickType[] = []
  /** The call that nobody has confirmed yet. */
  private call?: Sent
  private slides = 0

  constructor() {
    return reactive(this) as this
  }

  get settings(): SosSettings | undefined {
    return configuration.get<SosSettings>('sosSettings')
  }

  /** Some organisations have none of it. */
  get isOffered(): boolean {
    const { sos_details, slider_sos_incident } = this.settings ?? {}
    return !!sos_details || !!slider_sos_incident?.length || this.incidentTypes.length > 0
  }

  /** What can be reported in a hurry, as far as the person may write such reports. */
  get incidentTypes(): IncidentType[] {
    const types = this.settings?.sos_details_cot ?? []
    return types.filter(({ catid }) => canOpen(`/createIncident/${encodeURIComponent(catid)}`))
  }

  /** Whoever had to sign in again in the middle of a call hears that it may not have got through. */
  start(): () => void {
    const name = `call for help of ${keys.get('userId')}`
    const call = keys.read<Sent>(name)
    if (call) {
      this.sosSidePannel()
      this.call = call
      this.failure = UNHEARD
    }
    seekPlaces()
    return watch(
      () => this.sending || (this.open && !!this.failure),
      (isUnheard) => (isUnheard ? keys.write(name, this.call) : keys.remove(name)),
      { flush: 'sync' },
    )
  }

  sosSidePannel(): void {
    this.open = true
    this.failure = ''
    this.octTypes = []
    // The device may need a while.
    void locate()
  }

  /** Calls for help from where the device is. Whoever hears nothing for some seconds can slide again meanwhile. */
  async send(): Promise<void> {
    const kind = this.settings?.slider_sos_incident?.[0]
    if (!kind || this.sending) return
    if (!this.call || Date.now() - this.call.form_sent > SAME_CALL) this.call = Sent.once()
    const { call } = this
    const slide = ++this.slides
    this.sending = true
    this.failure = ''
    const fail = (text: string) => {
      if (this.call !== call || this.slides !== slide) return
      // Also for somebody who closed the panel, sure that help would come.
      Object.assign(this, { failure: text, sending: false, open: true })
    }
    const late = setTimeout(fail, LATE, UNHEARD)
    const isHere = staying()
    try {
      // Help must not go to where somebody was an hour ago, but it must go.
      await locateWithin(3000)
      const place = isLocated() ? (position as Place) : undefined
      const report = await callForHelp(call, kind.sos_inc_id, place)
      // An earlier slide may have brought the answer.
      if (this.call !== call) return
      Object.assign(this, { call: undefined, failure: '', sending: false, open: false })
      if (same(report.located, 0)) followWithPlace(call, kind.sos_inc_id)
      await tellSent(report, isOn(report.located ?? !!place), isHere())
    } catch (failure) {
      fail(mayBeDone(failure) ? UNHEARD : `Your call was not sent. ${failureText(failure)}`)
    } finally {
      clearTimeout(late)
    }
  }

  /** A type with choices shows them; any other starts its report. */
  async openIncType({ options, catid }: IncidentType): Promise<void> {
    if (options?.length) this.octTypes = options
    else await this.openOctType({ catid })
  }

  async openOctType({ catid, outcomeId, id_it }: Omit<QuickType, 'name'>): Promise<void> {
    this.open = false
    const preset = Number(outcomeId) > 0 ? [outcomeId, id_it] : []
    await globalNavigations.addIncidentMainCtrl(catid, undefined, ...preset)
  }
}

/** Whoever is writing something or went on stays there; the message leads to the report that the call made. */
async function tellSent(
  { inci_title: title, inc_id }: HelpReport,
  isLocated: boolean,
  isHere: boolean,
): Promise<void> {
  const text = isLocated ? 'Your call has been sent.' : UNPLACED
  const show = () => openRecord(modules.incidentReport, inc_id)
  const open = canOpenRecord(modules.incidentReport, inc_id) ? show : undefined
  announce({ title, text, tone: 'success', open })
  if (isHere && !atReport() && !isWriting()) await open?.()
}

export const sos = new Sos()
