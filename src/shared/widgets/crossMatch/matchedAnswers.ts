import { reactive } from 'vue'
import type { Id } from '@/core/ids'
import { label } from '@/core/labels'
import { Loaded } from '@/core/loaded'
import type { CrossMatchDetails } from '@/elements/tables/crossMatch'
import { periodText } from '@/shared/time/calendar/days'
import type { HVLCondition, HVLConditionList } from '@/shared/search/conditions/conditions'
import { openSearch } from '@/shared/search/query/inForce'
import type { Period } from './period'
import { matchedDetails } from './requests'

/** A question of which somebody wants to know what an organisation's incidents answer. */
export interface MatchedQuestion {
  id: Id
  title: string
  organisation: string
  period: Period
}

/** Why somebody may know no more of an organisation than its counts; nothing where they may. */
export const refusalOf = (organisation: string) =>
  organisation === 'Restricted'
    ? label(
        'app_common',
        3709,
        'You do not have access to view cross-match data for a restricted organisation.',
      )
    : ''

/** The incidents with an answer. Of a single day the endpoint tells without naming it. */
export function incidentsWith(answer: unknown, id: Id, { from, to, daily }: Period): HVLConditionList {
  const answered: HVLCondition = {
    key: 'custom_questions',
    op: 'IN',
    value: [{ key: String(id), value: [String(answer)], op: 'IN', join: 'and' }],
  }
  if (daily) return [answered]
  return [
    { ...answered, join: 'and' },
    { key: 'date', op: 'between', value: `${from} | ${to}` },
  ]
}

/** The answers behind a count, each of which leads to its incidents. */
export class MatchedAnswers {
  isOpen = false
  question?: MatchedQuestion
  details?: Loaded<CrossMatchDetails>

  constructor() {
    return reactive(this) as this
  }

  show(question: MatchedQuestion): void {
    const { id, organisation, period } = question
    this.question = question
    this.details = new Loaded((signal) => matchedDetails(id, organisation, period, signal))
    this.isOpen = true
  }

  async openIncidents(answer: unknown): Promise<void> {
    const { id, title, period } = this.question!
    const when = period.daily ? [] : [periodText(period.from, period.to)]
    await openSearch({
      role: 'incidentReport',
      conditions: incidentsWith(answer, id, period),
      title: [`${title} ${answer}`, ...when].join(' · '),
    })
  }
}
