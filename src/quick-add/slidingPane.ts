import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { Screen } from '@/core/screen'
import type { Aside } from '@/shared/forms/aside'
import { among, type HVLConditionList } from '@/shared/search/conditions/conditions'
import { venueService, venuesToReportAt } from '@/shared/directory/venues'
import type { QuickAddOutcome } from '@/shared/application/navigation/additions'
import type { QuestionRecord } from '@/shared/questions/question'
import { QuickAddForm, type Begun } from './quickAddForm'

export interface AskedOutcome extends QuickAddOutcome {
  questionSet: QuestionRecord[]
}

export interface BegunPane extends Begun {
  outcome?: Id
}

/** How and where it happened, and the questions that come with it. */
export class SlidingPane extends Screen {
  readonly form: QuickAddForm
  outcomes: AskedOutcome[] = []
  outcome?: AskedOutcome
  /** Whether somebody wanted to submit; from then on a missing venue is pointed out. */
  isSubmit = false

  /** `suggest` is called to choose what nobody chose yet; `keeper` has what is set aside. */
  constructor(
    private readonly suggest = (choose: () => void) => choose(),
    keeper?: { aside: Aside },
  ) {
    super()
    this.form = new QuickAddForm(keeper)
  }

  offer(outcomes: AskedOutcome[]): void {
    if (outcomes === this.outcomes) return
    this.outcomes = outcomes
    this.chooseOutcome(outcomes[0]?.id)
  }

  get begun(): BegunPane {
    return { ...this.form.begun, outcome: this.outcome?.id }
  }

  /** Goes on where somebody was. */
  resume(begun: BegunPane): void {
    this.chooseOutcome(begun.outcome)
    this.form.resume(begun)
  }

  chooseOutcome(id: unknown): void {
    this.outcome = this.outcomes.find((outcome) => same(outcome.id, id))
    this.form.getData(this.outcome?.questionSet ?? [])
  }

  /** Chooses the first venue of the list, unless somebody is quicker. */
  async suggestVenue(conditions?: HVLConditionList): Promise<void> {
    const request = { limit: 1, conditions, signal: this.signal }
    const { rows } = await venueService.search('', request).catch(() => ({ rows: [] }))
    if (rows[0] && !this.form.venue) this.suggest(() => this.form.chooseVenue(rows[0]))
  }
}

/** What each offered venue must be: one of those named, if any are, or of the person's own where others are barred. */
export function venuesOnOffer(named: Id[] = []): HVLConditionList | undefined {
  return named.length ? [among('id', named)] : venuesToReportAt()
}
