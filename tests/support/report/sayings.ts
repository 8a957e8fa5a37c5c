import dayjs from 'dayjs'
import { expect } from 'vitest'
import { same } from '@/core/compare'
import { readMoment } from '@/core/dates'
import type { FieldId } from '@/report/model/configuration'
import type { ProductLine } from '@/report/model/parts/goods'
import type { Offender } from '@/report/model/parts/offenders'
import type { Vehicle } from '@/report/model/parts/vehicles'
import type { ReportForm } from '@/report/model/reportForm'
import type { ReportPageEntry } from '@/report/rules/layout'
import { firstFinish, KEPT_TIME, partsOfTime } from '@/report/rules/times'
import type { ClassificationStep } from '@/report/steps/classificationStep'
import type { CommentStep } from '@/report/steps/comment.step'
import type { ReportStep } from '@/report/steps/contract'
import type { FindStep } from '@/report/steps/find/findStep'
import type { FinishStep } from '@/report/steps/finish.step'
import type { ProductsStep } from '@/report/steps/goods/products.step'
import type { LocationStep } from '@/report/steps/location/location.step'
import type { OffendersStep } from '@/report/steps/offenders/offenders.step'
import type { SelectedOffendersStep } from '@/report/steps/offenders/selectedOffenders.step'
import type { ActionStep } from '@/report/steps/police/action.step'
import type { OfficerStep } from '@/report/steps/police/officer.step'
import type { PoliceStep } from '@/report/steps/police/police.step'
import type { CivilRecoveryStep } from '@/report/steps/recovery/civilRecovery.step'
import type { SplitClaimsStep } from '@/report/steps/recovery/claims.step'
import type { SignatureStep } from '@/report/steps/signature.step'
import type { StaffStep } from '@/report/steps/staff/staff.step'
import type { TimeStep } from '@/report/steps/timeStep'
import type { TitleStep } from '@/report/steps/title.step'
import type { TypeStep } from '@/report/steps/type.step'
import type { SelectedVehiclesStep } from '@/report/steps/vehicles/selectedVehicles.step'
import type { VehiclesStep } from '@/report/steps/vehicles/vehicles.step'
import { venueService } from '@/shared/directory/venues'
import type { AskedQuestion } from '@/shared/questions/asked'
import { shownQuestions } from '@/shared/questions/check'
import { fields } from '@/shared/questions/formFields'
import { asksWhen } from '@/shared/questions/questionTypes'
import { FULL } from '@/shared/registers/vehicles/vehicleForm'

/** How tests answer the pages of a report as people do, at random or as it was answered before. */

export type Pick = <T>(list: readonly T[]) => T

/** What can be said in one field of a page, and what it says. */
interface Asks<Step extends ReportStep, Value> {
  /** Nothing while nobody has answered. Without it only what was said before tells: the rest follows from other answers. */
  says?: (step: Step) => Value | undefined
  some: (step: Step, pick: Pick) => Value
  /** The answer that leads to no further questions, where the first of `some` does. */
  least?: Value
  say: (step: Step, value: Value) => unknown
}
const asks = <Step extends ReportStep, Value>(one: Asks<Step, Value>) =>
  one as unknown as Asks<ReportStep, unknown>

const choice = asks<ClassificationStep, unknown>({
  says: ({ chosen }) => chosen,
  some: ({ cards }, pick) => pick(cards)?.id,
  say: (step, id) => id !== undefined && step.choose(id as number),
})
const no = asks<ReportStep & { answer?: string; say: (answer: 'no') => void }, 'no'>({
  says: ({ answer }) => answer as 'no',
  some: () => 'no',
  say: (step) => step.say('no'),
})

const VENUES = [1, 2, 3, 4, 5, 6]
const OFFENDERS = [1, 2, 3]
const PLATES: Record<string, string> = { 2: 'CQ25 FUM', 3: 'GQ43 XVP' }
const VEHICLES = Object.keys(PLATES).map(Number)

/** Finds records in a list, by their ids. */
const found = (...some: number[][]) => {
  type Finder = FindStep<object, object, object, object>
  const idsOf = ({ entries, kind }: Finder) => entries.map((entry) => Number(kind.named.idOf(entry)))
  return asks<Finder, number[]>({
    says: (step) => (step.entries.length ? idsOf(step) : undefined),
    some: (_, pick) => pick(some),
    async say(step, ids) {
      const named = idsOf(step)
      const gone = named.filter((id) => !ids.includes(id))
      for (const id of [...gone, ...ids.filter((id) => !named.includes(id))]) await step.choose(id)
    },
  })
}

const table: Partial<Record<FieldId, Asks<ReportStep, unknown>>> = {
  [fields.category]: choice,
  [fields.outcome]: choice,
  [fields.type]: asks<TypeStep, { id?: unknown; more: unknown[] }>({
    says: ({ chosen, subTypes, form }) =>
      chosen === undefined
        ? undefined
        : {
            id: chosen,
            more: form.report.subTypes.filter((id) => subTypes.some((card) => same(card.id, id))),
          },
    some: ({ cards }, pick) => ({
      id: pick(cards)?.id,
      more: pick([[], cards.slice(0, 1).map(({ id }) => id)]),
    }),
    async say(step, { id, more }) {
      if (id === undefined) return step.form.show(fields.outcome)
      await step.choose(id as number)
      for (const other of more) {
        const isTaken = step.form.report.subTypes.some((one) => same(one, other))
        if (!same(other, id) && !isTaken) step.chooseSubType(other as number)
      }
    },
  }),
  [fields.location]: asks<LocationStep, { venue?: number; area?: unknown; part?: unknown; notes?: string }>({
    says({ report: { locationType, location, venue, swasAreaID: area, swasSubAreaId: part } }) {
      if (same(locationType, 5)) return { notes: location.notes }
      return Number(venue.id) > 0 ? { venue: Number(venue.id), area, part } : undefined
    },
    some: ({ ways }, pick) =>
      ways.includes('5') && pick([true, false, false])
        ? { notes: pick(['Behind it', 'Before it']) }
        : { venue: pick(VENUES) },
    least: { venue: VENUES[0] },
    async say(step, { venue, area, part, notes }) {
      step.take(notes ? '5' : '0')
      if (notes) return step.describe(notes)
      await expect.poll(() => step.own).toBeDefined()
      const [record] = await venueService.getVenuesById([venue!])
      step.choose(record)
      await step.next()
      const chosen = area ?? (step.wantsArea && step.areas[0].id_vna)
      if (Number(chosen)) step.chooseArea(chosen as number)
      const exactly = part ?? (step.wantsArea && step.parts[0]?.id_vna)
      if (Number(exactly)) step.choosePart(exactly as number)
    },
  }),
  [fields.title]: asks<TitleStep, string>({
    says: ({ text }) => text || undefined,
    some: (_, pick) => pick(['At the gate', 'In the yard']),
    say: (step, text) => step.write(text),
  }),
  [fields.start]: asks<TimeStep, string>({
    says: ({ form }) => form.report.date || undefined,
    some: (_, pick) => `0${pick([1, 2, 3])}-12-2026 1${pick([0, 1, 2])} 30`,
    say: (step, time) => step.change(partsOfTime(time)),
  }),
  [fields.finish]: asks<FinishStep, string>({
    some: ({ form }, pick) =>
      (readMoment(form.report.date) ?? dayjs()).add(pick([1, 40, 300]), 'minute').format(KEPT_TIME),
    say(step, time) {
      // One that a later start has overtaken is none.
      if (readMoment(time)!.isBefore(firstFinish(step.form.report.date || dayjs().format(KEPT_TIME)))) return
      step.change(partsOfTime(time))
    },
  }),
  [fields.offenders]: asks<OffendersStep, string>({
    says: ({ part }) => part && (part.whyNot || part.isOffenderInvolved),
    some: (_, pick) => pick(['yes', 'yes', 'Nobody was seen']),
    least: 'Nobody was seen',
    say(step, answer) {
      step.say(answer === 'yes' ? answer : 'no')
      if (answer === 'yes') step.way = 'List'
      else step.part!.whyNot = answer
    },
  }),
  [fields.findOffenders]: found([OFFENDERS[0]], [OFFENDERS[1]], OFFENDERS.slice(1), OFFENDERS),
  [fields.selectedOffenders]: asks<SelectedOffendersStep, Offender[]>({
    says: ({ form }) =>
      form.asked.offenders.every(({ offenderStatus }) => offenderStatus) ? form.asked.offenders : undefined,
    some: ({ form, statuses, bans, sanctions }, pick) =>
      form.report.offenders.map(({ id_usr }) => ({
        id_usr,
        offenderStatus: pick(statuses).id,
        ...(bans.length && { ban_for: { id: pick(bans).id, val: '' } }),
        ...(sanctions.length && { sanction: { value: pick(sanctions).id, name: '' } }),
      })),
    say(step, entries) {
      for (const { id_usr, offenderStatus, ban_for: ban, sanction } of entries) {
        const offender = step.form.report.offenders.find((one) => same(one.id_usr, id_usr))
        if (!offender) continue
        step.chooseStatus(offender, offenderStatus!)
        if (ban && step.bans.length) step.chooseBan(offender, ban.id)
        if (sanction && step.sanctions.length) step.chooseSanction(offender, sanction.value)
      }
    },
  }),
  [fields.selectedVehicles]: asks<SelectedVehiclesStep, readonly Vehicle[]>({
    says: ({ entries }) => entries,
    some: ({ entries }) => entries,
    say: () => {},
  }),
  [fields.policeAction]: asks<ActionStep, object>({
    says: ({ form }) => form.asked.offender?.actionTaken || {},
    some: ({ form, actions }, pick) =>
      Object.fromEntries(form.report.offenders.map(({ id_usr }) => [id_usr, pick(actions).id])),
    say(step, taken) {
      for (const [id_usr, id] of Object.entries(taken)) {
        step.act({ id_usr }, { id: id as number, name: '' })
      }
    },
  }),
  [fields.police]: asks<PoliceStep, string>({
    says: ({ part, attending }) =>
      part.isPoliceInform === 'no'
        ? part.whyNot
        : part.isPoliceInform && attending && `attending: ${attending}`,
    some: (_, pick) => pick(['attending: yes', 'attending: no', 'Too late']),
    say(step, answer) {
      const attending = answer.split('attending: ')[1] as 'yes' | 'no' | undefined
      step.say(attending ? 'yes' : 'no')
      if (attending) step.sayAttending(attending)
      else step.explain(answer)
    },
  }),
  [fields.policeOfficer]: asks<OfficerStep, string>({
    says: ({ form }) =>
      (form.report.securityIncident?.respondingOfficer || undefined)?.police_log_number ?? '',
    some: (_, pick) => pick(['41', '42']),
    say: (step, police_log_number) => police_log_number && step.write({ police_log_number }),
  }),
  [fields.linkedStaff]: asks<StaffStep, { caption: string; value: number }[]>({
    says: ({ answer, chosen }) => answer && (chosen as { caption: string; value: number }[]),
    some: (_, pick) => pick([[], [{ caption: 'Dana', value: 6 }]]),
    say: (step, staff) => (staff.length ? step.choose(staff) : step.say('no')),
  }),
  [fields.vehicles]: asks<VehiclesStep, string>({
    says: ({ part, plate }) => (part?.areVehicleInvolved === 'yes' ? plate : part && 'no'),
    some: (_, pick) => pick(['no', ...Object.values(PLATES)]),
    say(step, answer) {
      step.say(answer === 'no' ? answer : 'yes')
      if (answer !== 'no') Object.assign(step, { plate: answer, plateType: FULL })
    },
  }),
  [fields.findVehicles]: found(VEHICLES.slice(0, 1), VEHICLES.slice(1), VEHICLES),
  [fields.products]: asks<ProductsStep, ProductLine[]>({
    says: ({ hasNone, lines, form }) => (hasNone ? [] : form.asked.products.length ? lines : undefined),
    some: ({ places }, pick) =>
      Array.from({ length: pick([1, 2]) }, () => ({
        ...{ incident_name: pick(['Coat', 'Hat']), incident_brand: 'Tarn', incident_quantity: pick([1, 3]) },
        incident_unitValue: pick(['12.50', '40.00', '260.00']),
        ...(places.length && pick([true, false]) && { incident_where: pick(places) }),
        ...(places.length > 1 && { incident_where: pick(places) }),
        incident_checkbox: pick([true, false]),
      })),
    least: [],
    async say(step, lines) {
      if (step.lines.length || !lines.length) await step.sayNone(true)
      for (const { id: _, key: _key, subTotal: _total, rowType: _type, ...line } of [...lines].reverse()) {
        step.add({
          ...line,
          incident_recoverd_quantity: line.incident_checkbox ? line.incident_quantity : '',
        })
      }
    },
  }),
  [fields.civilRecovery]: asks<CivilRecoveryStep, string>({
    says: ({ part }) => part.whyNot || part.hasCivilRec,
    some: (_, pick) => pick(['yes', 'yes', 'Under age']),
    least: 'Under age',
    say(step, answer) {
      step.say(answer === 'yes' ? answer : 'no')
      if (answer !== 'yes') step.explain(answer)
    },
  }),
  [fields.civilRecoveryForm]: asks<SplitClaimsStep, Record<string, string>>({
    some({ goods, offenders }, pick) {
      // Nobody splits anything alone.
      if (offenders.length < 2) return {}
      const first = Math.round(goods * pick([0.25, 0.5]))
      const shares = offenders.map(
        ({ id_usr }, index) => [id_usr, [first, goods - first][index] ?? 0] as const,
      )
      return Object.fromEntries(shares.map(([id, share]) => [id, String(share / 100)]))
    },
    say(step, shares) {
      const { offenders } = step
      if (offenders.length < 2) return
      for (const [index, { id_usr }] of offenders.entries()) {
        if (!(String(id_usr) in shares)) continue
        step.typeShare(index, shares[String(id_usr)])
        step.leaveShare()
      }
    },
  }),
  [fields.comment]: asks<CommentStep, string>({
    says: ({ text }) => text,
    some: (_, pick) => pick(['Gone', 'Still here']),
    say: (step, text) => step.write(text),
  }),
  [fields.signature]: asks<SignatureStep, string>({
    says: ({ image }) => image || undefined,
    some: (_, pick) => `data:image/png;base64,${pick(['AAAA', 'BBBB'])}`,
    say: (step, image) => step.sign(image),
  }),
  [fields.victims]: no,
  [fields.witnesses]: no,
  [fields.vehicleIncident]: no,
  [fields.events]: no,
}

/** By the form that the answer must have. */
const texts: Partial<Record<string, string>> = {
  2: '07700900123',
  3: 'AQ1 2XY',
  4: 'jo@example.com',
  9: 'AQ1 2XY',
  12: '09:05',
}

const anything = ({ question: { type, options, format } }: AskedQuestion, number: number) =>
  asksWhen(type)
    ? { dt: `0${number + 1}-12-2026` }
    : options.length
      ? [number % options.length]
      : (texts[format] ?? number)

/** Questions of a page: the ones that an answer brings come behind it. */
const question = (id: FieldId): Asks<ReportStep, unknown> => {
  const shown = ({ form }: ReportStep) => {
    const asked = form.report.answers.ask(id)
    return asked ? [...shownQuestions(asked)] : []
  }
  const valueOf = ({ question: { type, options }, chosen, answer, date }: AskedQuestion) =>
    asksWhen(type) ? date : options.length ? chosen : answer
  const say = (asked: AskedQuestion, value: unknown) => {
    const { type, options } = asked.question
    if (asksWhen(type)) asked.setDate(value as object)
    else if (options.length) asked.chooseOnly(value as number[])
    else if (type === 'line' || type === 'text') asked.write(String(value))
    if (type === 'rating') asked.ragNotes = 'Wet'
  }
  const isOpen = (asked: AskedQuestion) => asked.question.mandatory && !asked.answered
  return {
    says: (step) =>
      shown(step).some(isOpen)
        ? undefined
        : shown(step).flatMap((asked) => (asked.answered ? [[asked.question.id, valueOf(asked)]] : [])),
    some: (_step, pick) => pick([0, 1, 2]),
    say(step, value) {
      const given = Array.isArray(value) ? (value as [number, unknown][]) : undefined
      for (let done = -1; ++done < shown(step).length;) {
        const asked = shown(step)[done]
        const own = given?.find(([id]) => id === asked.question.id)
        if (own) say(asked, own[1])
        else if (!given) say(asked, anything(asked, value as number))
      }
    },
  }
}

/** How a field is answered; nothing where its step can do without. */
export function asksAt({ fieldsType }: ReportPageEntry, field: FieldId, step?: ReportStep) {
  const asked = fieldsType === 'dynamic' ? question(field) : table[field]
  if (asked || !step || !lacks(step)) return asked
  const name = Object.entries(fields).find(([, id]) => id === field)?.[0]
  throw new Error(`No test can answer "${name}". Please say how in tests/support/report/sayings.ts.`)
}

/** Whether nobody can go on without an answer. */
export const lacks = (step: ReportStep) => Object.values(step.missing?.('next') ?? {}).some(Boolean)

/** Answers what nobody can go on without on the page that is shown. */
export async function completePage(form: ReportForm): Promise<void> {
  for (const { field, step } of form.fields) {
    if (!step || !lacks(step)) continue
    const asked = asksAt(form.page!, field, step)!
    await asked.say(step, asked.least ?? asked.some(step, ([first]) => first))
  }
}

/** Answers all that a report can't do without, from its first page to its last. */
export async function fillIn(form: ReportForm): Promise<void> {
  await form.openTab(form.tabs[0].id)
  for (;;) {
    await completePage(form)
    if (form.isLast) return
    const { page } = form
    await form.next()
    expect([form.banner, form.page !== page]).toEqual([[], true])
  }
}
