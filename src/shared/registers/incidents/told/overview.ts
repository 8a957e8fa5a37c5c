/*
 * Turns the main details of an incident into labelled facts about its reporter, kind, state and
 * times. The lists of facts pass through `known`, which drops lines without a value. `orMissing`
 * and `reached` work against that where a gap matters: a field that is there but empty gets words
 * saying so and keeps its line, while an undefined one still disappears. `stateFacts` returns an
 * object with fixed keys and drops nothing, so its facts can have an undefined value.
 */
import { entered, joined, type Fact } from '@/shared/records/record'
import type { IncidentDetails } from '../details'
import { known, orMissing, reached, type Wording } from './wording'

/** How to reach whoever reported it. */
export const reporterFacts = (details: IncidentDetails, words: Wording): Fact[] =>
  known([
    {
      label: words.label('incident', 45, 'Telephone'),
      ...reached(words, 'tel:', details.reported_telephone),
    },
    { label: words.label('app_common', 3461, 'Mobile'), ...reached(words, 'tel:', details.reported_mobile) },
    {
      label: words.label('incident', 44, 'E-mail'),
      ...reached(words, 'mailto:', details.reported_email),
      full: true,
    },
  ])

/** Who they are at work. */
export const reporterLines = ({ reported_level, reported_pin }: IncidentDetails, { label }: Wording) =>
  [
    entered(reported_level),
    entered(reported_pin) && joined(' ', label('incident', 2672, 'Reference'), reported_pin),
  ].filter((line) => line !== undefined && line !== '')

/** What kind of incident it is. */
export const kindFacts = (details: IncidentDetails, words: Wording): Fact[] =>
  known([
    { label: words.label('incident', 10, 'Category'), value: orMissing(words, details.incident_category) },
    { label: words.label('incident', 11, 'Outcome'), value: orMissing(words, details.Outcome) },
    { label: words.label('incident', 12, 'Type'), value: orMissing(words, details.Type) },
  ])

/** How it stands. */
export const stateFacts = (
  { statusName, incident_priority, severityName }: IncidentDetails,
  { label }: Wording,
) => ({
  status: { label: label('incident', 29, 'Status'), value: entered(statusName) },
  priority: { label: label('incident', 28, 'Priority'), value: entered(incident_priority) },
  severity: { label: label('incident', 27, 'Severity'), value: entered(severityName) },
})

/**
 * `when` puts each moment into words, and a moment for which it gives an empty text loses its
 * line. The order here is the order shown, with the times of the incident before those of its
 * record.
 */
export const timeFacts = (details: IncidentDetails, { label, when }: Wording): Fact[] =>
  known([
    { label: label('incident', 2776, 'Start'), value: when(details.date) },
    { label: label('incident', 2787, 'Finish'), value: when(details.finish_date) },
    { label: label('incident', 2676, 'Created'), value: when(details.created_time) },
    { label: label('incident', 2489, 'Last changed'), value: when(details.last_updated) },
  ])
