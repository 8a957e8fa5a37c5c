import type { KeptQuestion } from '@/shared/questions/kept'
import { packed } from '@/shared/device/outbox/packed'
import type { Report } from './report'
import type { ReportState } from './reportPart'

/** What a report holds, as plain data. */
export interface Content {
  report: Partial<Report>
  answers: KeptQuestion[]
}

interface Underway extends Content {
  /** By this time the server names what it has. */
  at?: string
}

/** What the server has of a report, or may have, as plain data. */
export interface KeptWritings {
  /**
   * What the server had, or what a new report began with. Only what differs from it was changed here. Missing
   * until 2.0.
   */
  before?: Content
  /**
   * What the outbox has got since, the last one at the end: the server may have any of it. Until 2.0 the last one was
   * kept alone, without its time.
   */
  underway?: Underway[] | Underway
}

export const underwayIn = ({ underway = [] }: KeptWritings): Underway[] => [underway].flat()

/** The same, once the server has what the outbox had got by a time: from then on that is `before`. */
export function arrivedBy<State extends KeptWritings>(state: State, time: string): State {
  const underway = underwayIn(state)
  const last = underway.findLastIndex(({ at }) => at && at <= time)
  return last < 0 ? state : { ...state, before: underway[last], underway: underway.slice(last + 1) }
}

/** The server keeps what isn't sent. Where it may have one of these that the report has no more, it gets this instead. */
const emptied: Partial<ReportState> = {
  report_title: '',
  finish_date: '',
  location_details: [],
  userSelectedOrg: '',
  currentLatLong: { store_latitude: '', store_longitude: '' },
}

/** The earlier states of a report that others may have, each as the JSON of a `Content`. */
export class Writings {
  /** What the outbox has got since. */
  private underway: { at?: string; content: string }[] = []

  constructor(
    /** What the server has, or what a new report began with. */
    private known: string,
  ) {}

  /** As the members of a `KeptWritings`, without the braces around them. */
  get packed(): string {
    const underway = this.underway.map(({ at = '', content }) => `{"at":"${at}",${content.slice(1)}`)
    return `"before":${this.known},"underway":[${underway.join()}]`
  }

  resume({ before, ...state }: KeptWritings): void {
    if (before) this.known = packed(before)
    this.underway = underwayIn(state).map(({ at, ...content }) => ({ at, content: packed(content) }))
  }

  /** The outbox has got this. */
  add(content: string, at?: string): void {
    if (this.underway.at(-1)?.content !== content) this.underway.push({ at, content })
  }

  /** The server has what the outbox got last. */
  arrived(): void {
    this.known = this.underway.at(-1)?.content ?? this.known
    this.underway = []
  }

  /** A record that says also what is gone of what was sent before. */
  withEmptied(record: Record<string, unknown>): object {
    const names = (Object.keys(emptied) as (keyof typeof emptied)[]).filter(
      (name) => record[name] === undefined,
    )
    const sent = names.length ? [this.known, ...this.underway.map(({ content }) => content)] : []
    const reports = sent.map((content) => (JSON.parse(content) as Content).report)
    const gone = names.filter((name) => reports.some((report) => report[name]))
    return { ...record, ...Object.fromEntries(gone.map((name) => [name, emptied[name]])) }
  }
}
