import { reactive } from 'vue'
import { constanObject } from '@/core/addresses'
import { configuration } from '@/core/configuration'
import { locate } from '@/core/device/location'
import { failureText } from '@/core/failure'
import type { Id } from '@/core/ids'
import { modules } from '@/core/modules'
import { position } from '@/core/position'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { can } from '@/core/rights'
import { globalNavigations } from '@/shared/navigation/openers'
import { openRecord } from '@/shared/navigation/openRecord'
import { tell } from '@/ui/notices'

/** What can be reported in a hurry: a category, maybe with an outcome and a type. */
interface QuickType {
  catid: Id
  name: string
  outcomeId?: Id
  id_it?: Id
}

export interface SosSettings {
  /** What to do, in the organisation's words. */
  sos_details?: string
  sos_details_cot?: (QuickType & { options?: QuickType[] })[]
  /** Only the first counts. */
  slider_sos_incident?: { sos_inc_id: Id }[]
}

/** Help for somebody who needs it now. */
class Sos {
  open = false
  sending = false
  /** Why the last call did not get through. */
  failure = ''
  /** The choices of the type that was tapped last. */
  octTypes: QuickType[] = []

  constructor() {
    return reactive(this)
  }

  get settings(): SosSettings | undefined {
    return can('incidentReport', 'add') ? configuration.get<SosSettings>('sosSettings') : undefined
  }

  sosSidePannel(): void {
    this.open = true
    this.failure = ''
    this.octTypes = []
    // Whoever calls then says where they are now, not where they signed in.
    void locate()
  }

  /** Calls for help from where the device is. */
  async send(): Promise<void> {
    const sos = this.settings?.slider_sos_incident?.[0]
    if (!sos || this.sending) return
    this.sending = true
    this.failure = ''
    let incident: { inci_title: string; inc_id: Id }
    try {
      const answer = await webRequestObject.postRequest<{ data: typeof incident }>(
        'POST',
        constanObject.sosIncidentSubmit,
        { sos_inc_id: sos.sos_inc_id, latitude: position.latitude, logitude: position.longitude },
        WebRequestType.SOS_INCIDENT_SUBMIT,
        { timeOut: 30_000 },
      )
      incident = answer.data
    } catch (failure) {
      this.failure = `Your call was not sent. ${failureText(failure)}`
      return
    } finally {
      this.sending = false
    }
    this.open = false
    tell(`${incident.inci_title}. Your call has been sent.`, 'success')
    await openRecord(modules.incidentReport, incident.inc_id)
  }

  /** A type with choices shows them; any other starts its report. */
  async openIncType({ options, catid }: NonNullable<SosSettings['sos_details_cot']>[number]): Promise<void> {
    if (options?.length) this.octTypes = options
    else await this.openOctType({ catid })
  }

  async openOctType({ catid, outcomeId, id_it }: Omit<QuickType, 'name'>): Promise<void> {
    this.open = false
    const preset = Number(outcomeId) > 0 ? [outcomeId, id_it] : []
    await globalNavigations.addIncidentMainCtrl(catid, undefined, ...preset)
  }
}

export const sos = new Sos()
