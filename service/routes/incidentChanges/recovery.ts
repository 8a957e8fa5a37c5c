import { listOf, same } from '../../../src/core/compare'
import { modules } from '../../../src/core/modules'
import { recoveryStatuses } from '../../data/fixed/choices'
import { Refusal } from '../../refusal'
import type { StoredIncident } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { sentTime } from '../../times'
import type { SentReport } from '../reports/record'

type Id = number | string

/** An offender as a report has them, with what is claimed from them. */
interface Claimed {
  id_usr?: Id
  productStockValue?: Id
  recovery?: Id
  civilRecoveryStatusValue?: { id_it: Id } | { id_it: Id }[] | null
  civilEnforcementList?: { label?: string; value: Id }[]
  sex_usr?: Id
  gender?: { val?: string }
}

interface Claims extends SentReport {
  offender?: { offenderDetails?: Claimed[] | '' }
  civilRecovery?: { hasCivilRec?: string; civilRecOffender?: Id[] | '' }
}

const reportOf = ({ sent }: StoredIncident) => JSON.parse(sent ?? '{}') as Claims

function claimsIn({ offender, civilRecovery }: Claims): Claimed[] {
  if (civilRecovery?.hasCivilRec !== 'yes') return []
  const paying = listOf(civilRecovery.civilRecOffender || [])
  return listOf(offender?.offenderDetails || []).filter(({ id_usr }) => paying.some((id) => same(id, id_usr)))
}

/** What an incident claims from its offenders, as far as somebody may look at offenders. */
export function recoveryOf(store: Store, user: SignedIn, incident: StoredIncident) {
  if (!user.may(modules.offender, 'view')) return []
  return claimsIn(reportOf(incident)).map((claimed) => {
    const chosen = [claimed.civilRecoveryStatusValue].flat()[0]
    const status = recoveryStatuses.find(({ id_it }) => same(id_it, chosen?.id_it))
    const { added } =
      store.one<{ added: string }>(
        `SELECT added FROM incident_trail WHERE incident_id = ? AND kind = 'recovery' AND offender_id = ?
         ORDER BY id DESC LIMIT 1`,
        [incident.id, Number(claimed.id_usr)],
      ) ?? {}
    return {
      ofndr_id: claimed.id_usr,
      gender: claimed.gender?.val,
      civil_recovery_product_stock_value: claimed.productStockValue ?? '',
      civil_recovery_value: claimed.recovery ?? '',
      civil_recovery_status: status?.name_it ?? '',
      civil_recovery_status_id: status?.id_it ?? null,
      civil_recovery_status_updated: added ?? incident.created,
      civil_recovery_enforcement: listOf(claimed.civilEnforcementList).map(({ label, value }) => ({
        label,
        value,
      })),
    }
  })
}

/** Keeps the status of a claim within the report, where the form finds it too. Answers its id, 0 for none, if it is new. */
export function setRecoveryStatus(
  store: Store,
  incident: StoredIncident,
  offender: unknown,
  chosen: unknown,
): number | undefined {
  const report = reportOf(incident)
  const claimed = claimsIn(report).find(({ id_usr }) => same(id_usr, offender))
  if (!claimed) throw new Refusal(404, 'Nothing is claimed from this person any more.')
  const isNone = chosen === 'null' || chosen === ''
  const status = recoveryStatuses.find(({ id_it }) => same(id_it, chosen))
  if (!status && !isNone) throw new Refusal(422, "This status can't be chosen here.")
  const [before] = [claimed.civilRecoveryStatusValue].flat()
  if (status?.id_it === before?.id_it) return undefined
  Object.assign(claimed, {
    civilRecoveryStatusValue: status ?? null,
    civilRecoveryStatus: status?.id_it ?? 0,
  })
  store.update('incidents', incident.id, { sent: report, updated: sentTime(new Date()) })
  return status?.id_it ?? 0
}
