/*
 * Gathers what is known of the police into groups of facts, and decides whether an incident has
 * any action to tell. `policeOf` gives at most three groups, one for the numbers and one for each
 * officer, and leaves out those with nothing to say. `tellsAction` builds the same groups just to
 * see if there are any, so a change to when a group appears also changes its answer.
 */
import { listOf } from '@/core/compare'
import { entered, type Fact } from '@/shared/records/record'
import type { IncidentDetailRecord, IncidentDetails } from '../details'
import { claimsOf } from './claims'
import { orMissing, type Wording } from './wording'

export interface FactGroup {
  title?: string
  facts: Fact[]
}

/** What is known of the police. Who looks for one number wants to know that it is missing. */
export function policeOf(details: IncidentDetails, words: Wording): FactGroup[] {
  const { label } = words
  // `orMissing` passes undefined on as undefined, so it is made an empty text first; the line then
  // says that the value is missing. A link is added only to a value that was entered.
  const fact = (name: string, value: unknown, href?: string): Fact => ({
    label: name,
    value: orMissing(words, value ?? ''),
    ...(href && entered(value) && { href: `${href}${entered(value)}` }),
  })
  const isKnown = (values: unknown[]) => values.some(entered)
  const officer = (
    title: string,
    force: unknown,
    [name, collar, email, telephone]: [name: unknown, collar: unknown, email: unknown, telephone: unknown],
  ): FactGroup[] => {
    // A force without any detail of the officer stands alone, instead of above four lines that all
    // say missing. One known detail is enough to bring all five lines.
    const itsForce = fact(label('incident', 43, 'Police force'), force)
    if (!isKnown([name, collar, email, telephone])) {
      return isKnown([force]) ? [{ title, facts: [itsForce] }] : []
    }
    const facts = [
      fact(label('incident', 42, 'Name'), name),
      fact(label('incident', 41, 'Collar number'), collar),
      itsForce,
      fact(label('incident', 44, 'E-mail'), email, 'mailto:'),
      fact(label('incident', 45, 'Telephone'), telephone, 'tel:'),
    ]
    return [{ title, facts }]
  }
  const numbers = [details.police_log_number, details.police_crime_reference_number]
  // The responding officer's force falls back on that of the officer in charge, so that force
  // alone gives both officers a group.
  return [
    ...(isKnown(numbers)
      ? [
          {
            facts: [
              fact(label('incident', 35, 'Police log number'), numbers[0]),
              fact(label('incident', 36, 'Crime reference'), numbers[1]),
            ],
          },
        ]
      : []),
    ...officer(
      label('incident', 110, 'Responding officer'),
      details.responding_police_force ?? details.incharge_police_force,
      [
        details.responding_officer_name,
        details.responding_officer_collar_number,
        details.responding_officer_email,
        details.responding_officer_telephone,
      ],
    ),
    ...officer(label('incident', 2464, 'Officer in charge'), details.incharge_police_force, [
      details.incharge_officername,
      details.incharge_collar_number,
      details.incharge_email,
      details.incharge_telephone,
    ]),
  ]
}

/** Whether anything was done about it: by the police, towards an offender, or by asking for money. */
export function tellsAction(record: IncidentDetailRecord, words: Wording): boolean {
  const { incident_details: details, linked_offenders } = record
  // Without a value the tab counts as on; 0 and "0" both end it here, whatever else the record
  // has.
  if (String(details.tab_action_taken ?? 1) === '0') return false
  return !!(policeOf(details, words).length || listOf(linked_offenders).length || claimsOf(record).length)
}
