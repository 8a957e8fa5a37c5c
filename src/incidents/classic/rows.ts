import { same } from '@/core/compare'
import { shownTime } from '@/core/dates'
import type { Id } from '@/core/ids'
import type { ListedIncident, ListedStatus } from '@/shared/registers/incidents/incidentReport'
import type { FoundIncident } from '@/shared/search/engine/incidents'
import type { RowFlags } from '@/shared/records/register'

export interface ScoredIncident extends ListedIncident {
  /** What it is sorted by where its score is told in words. */
  scoreOrder?: Id | null
}

/** An incident as the list shows it, wherever it was found. */
export interface IncidentRow extends ScoredIncident, RowFlags {
  /** Of its status. */
  color?: string
  isDraft: boolean
}

/** What organisations call the status of a report that its writer has yet to submit. */
export const isDraftName = (status: string) => ['Draft', 'Drafts'].includes(status)

export const incidentRow = (incident: ScoredIncident, statuses: readonly ListedStatus[]): IncidentRow => ({
  scoreOrder: incident.score,
  ...incident,
  color: statuses.find(({ name_it }) => same(name_it, incident.status))?.color_it,
  isDraft: isDraftName(incident.status),
  add_comm: 1,
})

export const listedIncident = (found: FoundIncident): ScoredIncident => ({
  inc_id: found.id,
  reference: found.incidentReference,
  title: found.incidentTitle,
  date: shownTime(found.incidentDate),
  category: found.incidentCategory,
  name_otc: found.incidentOutcome,
  type: found.incidentType,
  reported_by: found.incidentReporter,
  venue: [found.siteName].flat().filter(Boolean).join(', '),
  status: found.incidentStatus,
  priority: found.incidentPriority,
  severity: found.incidentSeverity,
  score: scoreText(found),
  scoreOrder: found.incidentScorePercentage ?? found.incidentScore,
})

/** Such as "7/10 (70%)". */
export function scoreText({
  incidentScore: score,
  incidentScoreOutOff: most,
  incidentScorePercentage: share,
}: Partial<FoundIncident>): string {
  if (!Number(score)) return same(score, 0) ? 'N/A' : ''
  return most ? `${score}/${most} (${share}%)` : String(score)
}
