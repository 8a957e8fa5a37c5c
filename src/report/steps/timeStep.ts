import type { DateParts } from '@/shared/questions/answers'
import type { Times } from '@/shared/questions/dates'
import { ReportStep, type Missing } from './contract'

/** A date with a time to the minute. */
export abstract class TimeStep extends ReportStep {
  abstract readonly title: string
  abstract get parts(): DateParts
  abstract get times(): Times
  /** What is wrong with the time, if anything. */
  abstract get error(): string | undefined
  /** What people should know before they enter it. */
  get notice(): string | undefined {
    return undefined
  }
  abstract change(parts: Partial<DateParts>): void
  /** A submitted incident may stay without a time that it never had. */
  get required(): boolean {
    return !this.form.report.wasSubmitted || !!this.parts.dt
  }
  /** The first and last day to choose, as YYYY/MM/DD. */
  get earliest(): string | undefined {
    return undefined
  }
  get latest(): string | undefined {
    return undefined
  }

  override missing(): Missing {
    return { time: this.error }
  }
}
