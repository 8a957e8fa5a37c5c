/*
 * Reads the claims in an incident's record and turns them into sums and facts to show. `claimsOf`
 * gives the kind of list that `isWorthNothing` and `totalOf` take, while `claimedFrom` and
 * `claimFacts` deal with one claim at a time.
 */
import { listOf, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { entered, type Fact } from '@/shared/records/record'
import type { CivilRecovery, IncidentDetailRecord } from '../details'
import { amount, known, type Wording } from './wording'

/** What is claimed from the offenders of an incident. */
export const claimsOf = ({ Civil_recovery_offenders }: IncidentDetailRecord) =>
  listOf(Civil_recovery_offenders)

/** Nothing was taken that could be claimed. */
export const isWorthNothing = (claims: CivilRecovery[]) =>
  claims.length > 0 && claims.every((claim) => Number(claim.civil_recovery_product_stock_value) === 0)

/**
 * A value that is missing or isn't a number counts as 0, so that one such claim can't turn the
 * whole sum into NaN: "120.50", null and 30 give 150.5.
 */
export const totalOf = (claims: CivilRecovery[]) =>
  claims.reduce((sum, claim) => sum + (Number(claim.civil_recovery_value) || 0), 0)

/** Whom a claim is about. */
export const claimedFrom = ({ linked_offenders }: IncidentDetailRecord, { ofndr_id }: CivilRecovery) =>
  listOf(linked_offenders).find((offender) => same(offender.ofndr_id, ofndr_id))

/** What is claimed from somebody, and how far it has come. */
export function claimFacts(claim: CivilRecovery, { label }: Wording): Fact[] {
  // Anything but an array counts as no charges, because `map` below needs one.
  const charges = Array.isArray(claim.civil_recovery_enforcement) ? claim.civil_recovery_enforcement : []
  // `amount` has no value where nobody entered one, and `known` then drops the line instead of
  // showing £0.00.
  return known([
    {
      label: label('app_common', 3476, 'Stock value'),
      value: amount(claim.civil_recovery_product_stock_value),
    },
    ...charges.map(({ label: name, value }: { label: string; value: Id }) => ({
      label: name,
      value: amount(value),
    })),
    { label: label('incident', 2724, 'Recovery value'), value: amount(claim.civil_recovery_value) },
    { label: label('incident', 92, 'Status'), value: entered(claim.civil_recovery_status) },
    { label: label('incident', 93, 'Number'), value: entered(claim.civil_recovery_number) },
    { label: label('incident', 2435, 'Note'), value: entered(claim.civil_recovery_note), full: true },
  ])
}
