import { isOn, same } from '@/core/compare'
import { getUniqueId, randomKey, type Id } from '@/core/ids'
import { exchanged, type Aside } from '@/shared/forms/aside'
import type { Questions } from '@/shared/questions/question'
import { parts } from './allParts'
import { Answers } from './answers'
import { idsOf } from './parts/files'
import { noVenue, type ChosenVenue, type LocationKind } from './parts/place'
import type { ReportState } from './reportPart'

/** What the parts hold; `reportPart.ts` tells more. */
const State = class {
  constructor() {
    Object.assign(this, { incidentId: -1, editing: false, isDraft: 1 }, ...parts.map(({ start }) => start()))
  }
} as new () => ReportState

/**
 * The report being written, from its first page until it is given up or sent: plain state that every step reads and
 * writes. A new report is a new object, so nothing of an earlier one can reach it.
 */
export class Report extends State {
  /** One id from beginning to end: the report's row and all its files wait under it. */
  incidentTempId = getUniqueId()
  /** Goes with that id, as long as anybody writes on: what the outbox remembers of a report ends earlier. */
  formKey = randomKey()
  readonly answers: Answers
  /** Never sent, and nothing that somebody would have to save. */
  readonly aside: Aside = {}

  constructor(questions: Questions) {
    super()
    this.answers = new Answers(questions)
  }

  /** What is being changed is a submitted incident rather than a draft. */
  get wasSubmitted(): boolean {
    return this.editing && !isOn(this.isDraft)
  }

  /** The same report with other members, to read. */
  with(members: Partial<ReportState>): Report {
    return Object.assign(Object.create(Report.prototype), this, members) as Report
  }

  get offenders() {
    return this.offender?.offenderDetails || []
  }

  /** Everybody whom the report names, whatever they did. */
  get people() {
    return [this.offenders, this.victim?.victimDetails || [], this.witness?.witnesses || []].flat()
  }

  /**
   * For somebody who is added without a network: 0, then -1 and so on, below every id that the report holds or held.
   * Offenders, victims and witnesses share the sequence, so that an id names one person. The server keeps injuries with a
   * stored incident by these ids: there they are the edit's own, so that nobody gets those of somebody who was given up.
   */
  newPersonId(): number {
    const ids = this.people.map(({ id_usr }) => Number(id_usr) || 0)
    const before = this.editing ? -this.incidentTempId : 1
    this.lastPersonId = Math.min(this.lastPersonId, before, ...ids) - 1
    return this.lastPersonId
  }

  /** The files of the report itself and the photos of those whom it names, by the ids under which the server knows them. */
  get fileIds(): Id[] {
    const pictured = [...this.people, ...this.vehicles, ...this.linked_vehicle_incident]
    const photos = pictured.flatMap(({ fileid }) => fileid ?? [])
    return [...idsOf(this.attachments), ...photos]
  }

  /** Gives what depends on an answer the values that it had when the answer was this one, or else these. */
  exchange(name: string, answers: [before: unknown, now: unknown], fresh: Partial<ReportState>): void {
    const names = Object.keys(fresh) as (keyof ReportState)[]
    const chosen = Object.fromEntries(names.map((member) => [member, this[member]]))
    // What had no value may be missing after a reload.
    Object.assign(this, fresh, exchanged(this.aside, name, answers, chosen))
  }

  /**
   * Area and organisation belong to the one venue that they were chosen for, and so do those who have its keys. Of
   * several venues these are those of the one that stands for all.
   */
  chooseVenue(venue: ChosenVenue = noVenue(), kind: LocationKind | undefined = this.locationType): void {
    const oneVenue = (type: LocationKind | undefined, { id }: ChosenVenue) => (same(type, 4) ? '' : id)
    const places: [Id, Id] = [oneVenue(this.locationType, this.venue), oneVenue(kind, venue)]
    this.exchange('place', places, { swasAreaID: 0, swasSubAreaId: 0, userSelectedOrg: undefined })
    this.exchange('keys', [this.venue.id, venue.id], { KeyholderData: {}, keyholder: {} })
    this.venue = venue
    this.locationType = kind
  }

  /** Another outcome starts without a type. */
  chooseOutcome(id: Id): void {
    if (same(id, this.outcomeID)) return
    this.exchange('outcome', [this.outcomeID, id], { typeId: -1, subTypes: [] })
    this.outcomeID = id
    this.answers.clear()
  }

  /** Another type asks other questions, so the answers given so far go. */
  chooseType(id: Id): void {
    if (same(id, this.typeId)) return
    this.exchange(`type of ${this.outcomeID}`, [this.typeId, id], { subTypes: [] })
    this.typeId = id
    this.answers.clear()
  }
}
