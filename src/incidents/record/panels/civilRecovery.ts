import { address, constanObject } from '@/core/addresses'
import { isOn, listOf, same } from '@/core/compare'
import { configuration } from '@/core/configuration'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { webRequestObject } from '@/core/requests'
import type { CivilRecovery } from '@/shared/registers/incidents/details'
import { claimsOf, isWorthNothing, totalOf } from '@/shared/registers/incidents/told/claims'
import { isConnected } from '@/shared/registers/incidents/rating'
import { civilRecoveryRules } from '@/shared/device/lists/lists'
import { tell } from '@/ui/notices'
import { Panel } from './panel'

interface Status {
  id_it: Id
  name_it: string
}

/** Nobody has said anything of a claim. */
export const NOTHING = ''

/** What the organisation claims from the offenders of an incident. */
export class CivilRecoveryClaims extends Panel {
  /** Organisations with the long form change the status of a claim on this page. */
  readonly rules = new Loaded<{ advancedCivilRecoveryForm?: unknown }>(() => civilRecoveryRules.get())

  get isAdvanced(): boolean {
    return isOn(this.rules.value?.advancedCivilRecoveryForm)
  }

  /** Whoever edits the report meanwhile would overwrite what changed. */
  get mayChange(): boolean {
    const { is_editable, edit_mode } = this.incident().record.incident_details
    return this.isAdvanced && isOn(is_editable) && !isOn(edit_mode)
  }

  get claims(): CivilRecovery[] {
    return claimsOf(this.incident().record)
  }

  get isWorthNothing(): boolean {
    return isWorthNothing(this.claims)
  }

  get total(): number {
    return totalOf(this.claims)
  }

  get statuses(): Status[] {
    const form = configuration.get<{ CivilRecoveryStatus?: Status[] }>('incidentConfig')
    return [...listOf(form?.CivilRecoveryStatus), { id_it: NOTHING, name_it: 'Nothing Selected' }]
  }

  statusOf({ civil_recovery_status_id: id }: CivilRecovery): Id {
    return this.statuses.find(({ id_it }) => same(id_it, id))?.id_it ?? NOTHING
  }

  /** Resolves once the server has the status; the page then shows it with today's date. */
  async choose({ ofndr_id }: CivilRecovery, status: Id): Promise<void> {
    if (!ofndr_id || !isConnected()) return
    const { id } = this.incident()
    const name = this.statuses.find(({ id_it }) => id_it === status)?.name_it
    await this.change(ofndr_id, async () => {
      const url = address(constanObject.CIVIL_RECOVERY_STATUS, id, {
        offenderId: ofndr_id,
        CRStatusId: status === NOTHING ? 'null' : status,
      })
      await webRequestObject.postRequest('PATCH', url, null, 'CIVIL_RECOVERY_STATUS_UPDATE')
      tell(`Civil recovery: ${name}`, 'success')
    })
  }
}
