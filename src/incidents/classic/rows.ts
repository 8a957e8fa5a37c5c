import { same } from '@/core/compare'
import { shownTime } from '@/core/dates'
import type { Id } from '@/core/ids'
import type { ListedIncident, ListedStatus } from '@/shared/incidents/incidentReport'
import type { RowFlags } from '@/shared/records/register'

/** An incident as the list shows it, wherever it was found. */
export interface IncidentRow extends ListedIncident, RowFlags {
  /** Of its status. */
  color?: string
  isDraft: boolean
  /** What it is sorted by where its score is told in words. */
  scoreShare?: number | null
}

/** The names under which organisations know the status of what somebody has yet to submit. */
const draftNames = ['Draft', 'Drafts']

export function incidentRow(incident: ListedIncident, statuses: readonly ListedStatus[]): IncidentRow {
  const { status } = incident
  return {
    ...incident,
    color: statuses.find(({ name_it }) => same(name_it, status))?.color_it,
    isDraft: draftNames.includes(status),
    add_comm: 1,
    scoreShare: Number(incident.score) || null,
  }
}

/** An incident by the names that the search engine has for its fields. */
export interface FoundIncident {
  id: Id
  incidentReference: string
  incidentDate: string
  incidentCategory?: string | null
  incidentOutcome?: string | null
  incidentType?: string | null
  incidentReporter?: string | null
  siteName?: string | string[] | null
  incidentStatus: string
  incidentPriority?: string | null
  incidentSeverity?: string | null
  incidentScore?: Id | null
  incidentScoreOutOff?: Id | null
  incidentScorePercentage?: Id | null
}

export function foundRow(found: FoundIncident, statuses: readonly ListedStatus[]): IncidentRow {
  return {
    ...incidentRow(
      {
        inc_id: found.id,
        reference: found.incidentReference,
        date: shownTime(found.incidentDate),
        category: found.incidentCategory,
        name_otc: found.incidentOutcome,
        type: found.incidentType,
        reported_by: found.incidentReporter,
        venue: [found.siteName].flat().join(', '),
        status: found.incidentStatus,
        priority: found.incidentPriority,
        severity: found.incidentSeverity,
        score: scoreOf(found),
      },
      statuses,
    ),
    scoreShare: Number(found.incidentScorePercentage ?? found.incidentScore) || null,
  }
}

/** Such as "7/10 (70%)". */
export function scoreOf({
  incidentScore: score,
  incidentScoreOutOff: most,
  incidentScorePercentage: share,
}: Partial<FoundIncident>): string {
  if (!Number(score)) return same(score, 0) ? 'N/A' : ''
  return most
    ? `${score}/${most} (${share ?? Math.round((100 * Number(score)) / Number(most))}%)`
    : String(score)
}
