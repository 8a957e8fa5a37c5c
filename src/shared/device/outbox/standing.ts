import type { InsertType, ReportRow } from './types'

/** How far a report has got, and so what becomes of it when somebody saves, discards or deletes it. */
export class Standing {
  constructor(
    /** What waits on the device, as it was last written. */
    private readonly row?: Pick<ReportRow, 'json_data' | 'refusal'>,
    /** As what the server has it, or an earlier state of it. */
    readonly arrived?: InsertType,
    /** It is being sent right now, maybe once more. */
    private readonly isUnderway = false,
  ) {}

  /** Why the server didn't take it. */
  get refusal(): string | undefined {
    return this.isUnderway ? undefined : this.row?.refusal
  }

  /** What its writer did with it last; nothing as long as they have neither saved nor submitted it. */
  get last(): InsertType | undefined {
    return this.row?.json_data.insertType ?? this.arrived
  }

  get waits(): boolean {
    return !!this.row
  }

  /** The server has it as submitted, or may have. From then on it is no draft, and only another submission changes it. */
  get isFiled(): boolean {
    return this.arrived === 'submit' || (this.last === 'submit' && this.refusal === undefined)
  }
}
