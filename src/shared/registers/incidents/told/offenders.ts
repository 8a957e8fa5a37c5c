/*
 * Turns the record of an offender into the words shown about them. `clothingOf` relies on
 * `offenderName`: it compares the result with what `fullName` gives for no name at all, so both
 * must keep the same fallback. `outcomeOf` and `personOf` list their facts without checking for
 * gaps, because `known` drops those that have no value.
 */
import { isOn } from '@/core/compare'
import { readMoment, type Moment } from '@/core/dates'
import { entered, fullName, joined, type Fact } from '@/shared/records/record'
import type { IncidentOffender } from '../details'
import { known, orMissing, type Wording } from './wording'

/** A server may tell the whole name, or its parts. */
export const offenderName = ({ name, firstname_usr, middlename_usr, lastname_usr }: IncidentOffender) =>
  joined(' ', firstname_usr, middlename_usr, lastname_usr) || fullName(name)

/** What somebody wore tells them from others whom nobody can name either. */
export const clothingOf = (offender: IncidentOffender) =>
  offenderName(offender) === fullName() ? entered(offender.clothing_usr) : undefined

/** "Banned since 24 Dec 2026", or nothing. */
export const banOf = (
  { is_currently_banned, offenders_ban_from_date: from }: IncidentOffender,
  { label }: Wording,
  day: (moment: Moment) => string,
): string | undefined =>
  isOn(is_currently_banned)
    ? joined(' ', label('incident', 2686, 'Banned'), from && `since ${day(from)}`)
    : undefined

/** What became of somebody. */
export function outcomeOf(offender: IncidentOffender, words: Wording): Fact[] {
  const { label } = words
  // Parts that are 0, missing or not a number fall out, and the others keep their unit: 2 years, 0
  // months and 10 days become “2 years 10 days”.
  const term = [
    [offender.term_year, label('app_common', 3500, 'years')],
    [offender.term_month, label('app_common', 3501, 'months')],
    [offender.term_days, label('app_common', 3502, 'days')],
  ]
    .filter(([length]) => Number(length))
    .map((part) => part.join(' '))
  // Nobody may have said it.
  const sentenced = offender.sentenced == null ? '' : isOn(offender.sentenced) ? 'Yes' : 'No'
  // An empty text for the sentence or the term removes its line, so silence isn't shown as “No”.
  // The result differs: one that is there but empty is told as not supplied, and only undefined
  // removes it.
  return known([
    { label: label('incident', 10, 'Category'), value: entered(offender.offender_category) },
    { label: label('app_common', 3450, 'Gender'), value: entered(offender.gender) },
    { label: label('incident', 67, 'Sentenced'), value: sentenced },
    { label: label('incident', 68, 'Term'), value: term.join(' ') },
    { label: label('incident', 2721, 'Result'), value: orMissing(words, offender.result_action_taken) },
  ])
}

/** How somebody can be found again. */
export function personOf(offender: IncidentOffender | undefined, { label }: Wording): Fact[] {
  // A date that can't be read is shown below as it was entered, so it isn't lost.
  const born = entered(offender?.dob_usr)
  return known([
    {
      label: 'Address',
      value: joined(
        ', ',
        ...[offender?.address_usr, offender?.address_2_usr],
        ...[offender?.address_3_usr, offender?.postcode_usr],
      ),
    },
    {
      label: label('app_common', 3666, 'Date of birth'),
      value: readMoment(born)?.format('DD-MM-YY') ?? born,
    },
    { label: 'Telephone', value: entered(offender?.telephone_usr) },
  ])
}
