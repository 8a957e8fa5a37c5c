/*
 * Reads and changes what an incident claims from its offenders. A claim has no table of its own
 * here: it lies in the JSON of the report, and claimsIn picks it out for the record, for the
 * comparison after a new report and for a change of status. New and changed claims also leave a
 * row of kind 'recovery' in the trail, from which the date of a status is read back.
 */
import { listOf, same } from '../../../src/core/compare'
import { modules } from '../../../src/core/modules'
import { recoveryStatuses } from '../../data/fixed/choices'
import { Refusal } from '../../refusal'
import type { StoredIncident } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { sentTime } from '../../times'
import type { SentReport } from '../reports/record'
import { keepTrail } from './trail'

type Id = number | string

/** An offender as a report has them, with what is claimed from them. */
interface Claimed {
  id_usr?: Id
  /** What their device called somebody who became a record since. */
  key?: Id
  productStockValue?: Id
  recovery?: Id
  /**
   * One status, a list of them or nothing. Readers put it into an array, flatten that and take the
   * first, so { id_it: 3 } and [{ id_it: 3 }] read the same.
   */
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

/**
 * Gives the very objects of the parsed report, not copies; setRecoveryStatus relies on that when
 * it writes into one. Without a 'yes', offenders left in the report count for nothing.
 */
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
    // A claim without a row in the trail takes the date of the incident instead.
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

const statusOf = ({ civilRecoveryStatusValue: chosen }: Claimed) => Number([chosen].flat()[0]?.id_it) || 0
/**
 * Blank, missing and 0 are one amount, and '12.50' equals 12.5, so another spelling is no change.
 */
const amountOf = ({ recovery }: Claimed) => Number(recovery) || 0

/** Writes down which claims came or changed with the report of an incident. */
export function keepClaims(store: Store, user: SignedIn, before: StoredIncident, now: StoredIncident): void {
  const earlier = claimsIn(reportOf(before))
  for (const claimed of claimsIn(reportOf(now))) {
    const { id_usr, key } = claimed
    // Somebody who became a record since has a new id_usr; their earlier one then comes as key.
    const known = earlier.find((one) => same(one.id_usr, id_usr) || same(one.id_usr, key))
    // A claim of 100 raised to 150 with status 2 leaves a row with the value 2. A new stock value
    // alone leaves none.
    const isAsBefore = known && [statusOf, amountOf].every((of) => of(known) === of(claimed))
    if (!isAsBefore) keepTrail(store, user, now.id, 'recovery', statusOf(claimed), Number(id_usr))
  }
}

/** Keeps the status of a claim within the report, where the form finds it too. */
export function setRecoveryStatus(
  store: Store,
  user: SignedIn,
  incident: StoredIncident,
  offender: unknown,
  chosen: unknown,
): void {
  const report = reportOf(incident)
  const claimed = claimsIn(report).find(({ id_usr }) => same(id_usr, offender))
  if (!claimed) throw new Refusal(404, 'Nothing is claimed from this person any more.')
  // These two take the status away. Other values that are not on offer are refused instead of
  // being read as that.
  const isNone = chosen === 'null' || chosen === ''
  const status = recoveryStatuses.find(({ id_it }) => same(id_it, chosen))
  if (!status && !isNone) throw new Refusal(422, "This status can't be chosen here.")
  const id = status?.id_it ?? 0
  // Choosing the same status again must not write a row, or the date of the status would move.
  if (id === statusOf(claimed)) return
  // The claim is part of the report, so this has to come before the report is stored.
  Object.assign(claimed, { civilRecoveryStatusValue: status ?? null, civilRecoveryStatus: id })
  store.update('incidents', incident.id, { sent: report, updated: sentTime(new Date()) })
  keepTrail(store, user, incident.id, 'recovery', id, Number(offender))
}
