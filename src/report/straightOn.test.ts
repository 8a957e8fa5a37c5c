import { clear } from 'idb-keyval'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { modules } from '@/core/modules'
import { outbox } from '@/shared/device/outbox/outbox'
import { fields } from '@/shared/questions/formFields'
import { attach } from '@/shared/records/attached'
import { questions } from '@/ui/dialogs'
import { typeIds } from '../../service/data/fixed/classification'
import { asksAt, lacks, type Pick } from '../../tests/support/report/sayings'
import { service, signIn } from '../../tests/support/service'
import { layOver } from './layOver'
import type { FieldId, IncidentConfiguration } from './model/configuration'
import type { Offender } from './model/parts/offenders'
import type { Vehicle } from './model/parts/vehicles'
import type { ReportForm } from './model/reportForm'
import { isThankYou, nameOf, type ReportPageEntry } from './rules/layout'
import type { ReportStep } from './steps/contract'
import { ReportWizard, type Wanted } from './wizard'

/**
 * Whoever corrects something on the way files what they would have filed by giving the last answers at once. Somebody
 * wanders through a report at random; what they said in the end is then entered in a fresh one, page by page.
 */

const classification: FieldId[] = [fields.category, fields.outcome, fields.type]
/** Names the answer to one of the form's own fields. */
const own = (field: FieldId) => nameOf({ fieldsType: 'static' } as ReportPageEntry, field)

/** The same in each run, and different for each seed. */
function choices(seed: number): Pick {
  const next = () => (seed = (seed * 48271) % 2147483647) / 2147483647
  return (list) => list[Math.floor(next() * list.length)]
}

/** Says yes to whatever is asked meanwhile. */
async function agreeing<T>(work: Promise<T> | T): Promise<T> {
  let isOver = false
  const all = Promise.resolve(work).finally(() => (isOver = true))
  while (!isOver) {
    questions[0]?.answer(true)
    await new Promise((next) => setTimeout(next))
  }
  return all
}

type Answers = Record<string, unknown>

class Writer {
  form!: ReportForm
  private wizard?: ReportWizard
  readonly story: string[] = []
  readonly said: Answers = {}

  /** What to say, where that is known. */
  known: Answers = {}

  constructor(
    private readonly pick: Pick,
    /** Says nothing else. */
    private readonly repeats = false,
  ) {}

  async open(wanted: Wanted = {}): Promise<this> {
    this.leave()
    this.wizard = new ReportWizard(wanted)
    await agreeing(this.wizard.opening.refresh())
    expect(this.wizard.opening.failure).toBe('')
    this.form = this.wizard.form!
    return this
  }

  leave(): void {
    this.wizard?.leave()
  }

  /** Says something on the page that is shown: in one of its fields, or wherever something is open or known. */
  async answer(place?: number): Promise<void> {
    const { form, pick, known, said } = this
    const page = form.page!
    for (const [at, field] of page.fields.entries()) {
      const { step } = form.fields[at]
      const asked = asksAt(page, field, step)
      if (!asked || !step || (place !== undefined && at !== place)) continue
      // Another type asks other questions, of which a submitted incident would need the answers too.
      if (form.report.wasSubmitted && classification.includes(field)) continue
      const name = nameOf(page, field)
      const isOpen = (asked.says && asked.says(step) === undefined) || lacks(step)
      if (place === undefined && !(name in known) && (!isOpen || this.repeats)) continue
      const value = name in known ? known[name] : asked.some(step, pick)
      this.story.push(`${field}: ${JSON.stringify(value)}`)
      await agreeing(asked.say(step, value))
      if (!lacks(step)) said[name] = value
    }
  }

  async next(): Promise<void> {
    await this.answer()
    if (!this.form.isLast) await agreeing(this.form.next())
  }

  async wander(): Promise<void> {
    const { form, pick } = this
    const { editing, incidentId } = form.report
    const say = () => this.answer(pick(form.fields.map((_, place) => place)))
    const next = () => this.next()
    const back = () => agreeing(form.back())
    const jump = () => form.entries.length && agreeing(form.jump(pick(form.entries)))
    const reload = () => this.open({ reopened: true, incident: editing ? incidentId : undefined })
    const elsewhere = async () => {
      await form.save()
      this.leave()
      await clear()
      await signIn()
      // Another device calls its reports by another time.
      vi.setSystemTime(Date.now() + 500)
      await this.open({ incident: form.report.incidentId })
    }
    const step = pick([say, say, say, say, next, next, next, next, back, back, jump, reload, elsewhere])
    await step()
    this.story.push(`${step.name} leads to ${this.form.page?.fields}`)
  }

  /** Goes to any part, and says something there. */
  async correct(): Promise<void> {
    const { form, pick } = this
    await this.goTo(pick(form.tabs).id, pick)
    await this.answer(pick(form.fields.map((_, place) => place)))
    this.story.push(`corrects ${form.page?.fields}`)
  }

  /** Says what is known wherever it belongs, and nothing else. */
  async change(): Promise<void> {
    const { form, known } = this
    for (const { key } of form.layout.pages) {
      const page = form.onTheWay.find((one) => one.key === key)
      if (!page?.fields.some((field) => nameOf(page, field) in known)) continue
      await agreeing(form.jump(page))
      await this.answer()
    }
    await form.save()
  }

  /** Page by page, or at first from the last part that the list has; and back to whatever is missing. */
  async finish(isShort = false): Promise<void> {
    for (let left = 90; !this.form.receipt; left--) {
      const { form } = this
      await this.next()
      if (isShort) await this.goTo(form.tabs.at(-1)!.id, (entries) => entries.at(-1))
      for (let page = 9; isShort && page && !form.isLast; page--) await this.next()
      await this.answer()
      if (form.isLast) {
        await agreeing(this.wizard!.submit())
        isShort = false
      }
      if (form.gap) await agreeing(form.jump(form.gap))
      expect(left, this.trouble).toBeGreaterThan(0)
    }
  }

  /** Why the form stays where it is. */
  get trouble(): string {
    const { page, banner, steps, delivery, report } = this.form
    const { categoryID, outcomeID, typeId } = report
    const errors = steps.map((step) => step.errors)
    return JSON.stringify([
      categoryID,
      outcomeID,
      typeId,
      page?.fields,
      banner,
      errors,
      delivery,
      this.story.slice(-9),
    ])
  }

  private async goTo(tab: string, part: (entries: ReportPageEntry[]) => ReportPageEntry | undefined) {
    await this.form.openTab(tab)
    const entry = part(this.form.entries.filter((one) => !isThankYou(one)))
    if (entry) await agreeing(this.form.jump(entry))
  }

  /** What was said on the pages that somebody meets in the end. */
  get answers(): Answers {
    const { form, said } = this
    const answers = form.onTheWay.flatMap((page) =>
      page.fields.flatMap((field) => {
        const asked = asksAt(page, field)
        const name = nameOf(page, field)
        if (!asked) return []
        if (!asked.says) return name in said ? [[name, said[name]]] : []
        const step = page.fieldsType === 'static' ? form.stepOf(field)! : ({ form } as unknown as ReportStep)
        return [[name, asked.says(step)]]
      }),
    )
    return JSON.parse(JSON.stringify(Object.fromEntries(answers))) as Answers
  }
}

/** What the service has of an incident, but for when it was written and what numbers it has. */
function filed({ form }: Writer) {
  const {
    id: _,
    created,
    updated,
    reference,
    temporary_id,
    sent,
    ...row
  } = service.store.one<Record<string, string>>('SELECT * FROM incidents WHERE id = ?', [
    Number(form.report.incidentId),
  ])!
  const { incidentTempId, incidentId, insertType, timeOfIncidentCreatae, left_at, ...report } =
    JSON.parse(sent)
  return alike({ ...row, details: JSON.parse(row.details), report })
}

const drawnAnew = ['key', 'signature_time', 'is_digital_signature', 'KeyholderData', 'keyholder']

/** Numbers may be texts, and what is empty says nothing; each report draws keys and numbers lines for itself. */
function alike(value: unknown): unknown {
  if (typeof value !== 'object' || !value)
    return value === '' || value == null || value === false ? undefined : String(value)
  const drawn = 'key' in value ? ['id', ...drawnAnew] : drawnAnew
  const members = Object.entries(value).flatMap(([name, member]) => {
    const own = drawn.includes(name) ? undefined : alike(member)
    return own === undefined ? [] : [[name, own] as const]
  })
  return members.length ? Object.fromEntries(members) : undefined
}

/** An organisation that asks for further types, and has a stock of its own from which fraud takes goods. */
function arrange(skip_validation: number): void {
  const { store } = service
  const { record } = store.one<{ record: string }>(
    'SELECT record FROM incident_configuration WHERE org_id = 655',
  )!
  const incident = JSON.parse(record) as IncidentConfiguration
  const outcome_type_link = incident.outcome_type_link!.map((link) => ({
    ...link,
    load_stock_value: Number(link.type_id === typeIds.fraud),
  }))
  const changed = { ...incident, outcome_type_link, enable_incident_sub_type: 1, skip_validation }
  store.run('UPDATE incident_configuration SET record = ? WHERE org_id = 655', [JSON.stringify(changed)])
}

let begun = 0
beforeEach(async () => {
  const minute = 60_000
  // A page remembers the reports of the test before, which are called by their times.
  const own = 7 * begun++
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - (Date.now() % minute) + own })
  outbox.layOver = layOver
  await clear()
})
const writers: Writer[] = []
afterEach(() => {
  for (const writer of writers.splice(0)) writer.leave()
  vi.useRealTimers()
})

it.each((process.env.SEEDS ?? '16,21,28,59,65').split(',').map(Number))(
  'a report is filed as if it had been written straight on (%i)',
  async (seed) => {
    // Where people may move on without answers, they are led back differently.
    arrange(Number(seed % 5 === 0))
    await signIn()
    const pick = choices(seed * 7919)
    const writer = new Writer(pick)
    const fresh = new Writer(pick, true)
    writers.push(writer, fresh)
    await writer.open()
    // Thefts ask for most, and few would get there by chance.
    if (seed % 3)
      writer.known = {
        [own(fields.category)]: 1,
        [own(fields.outcome)]: 11,
        [own(fields.type)]: { id: 101, more: [] },
      }
    for (let page = 0; page < seed % 20; page++) await writer.next()
    writer.known = {}
    for (let step = 0; step < 40; step++) await writer.wander()
    for (let left = 60; !writer.form.isLast; left--) {
      await writer.next()
      expect(left, writer.trouble).toBeGreaterThan(0)
    }
    for (let step = 0; step < 3; step++) await writer.correct()
    await writer.finish(true)

    fresh.known = writer.answers
    // Whom no page asks for any more stays in sight, as somebody does whom a writer brings along.
    for (const record of (fresh.known[own(fields.selectedOffenders)] ?? []) as Offender[]) {
      attach({ module: modules.offender, id: record.id_usr!, record })
    }
    for (const record of (fresh.known[own(fields.selectedVehicles)] ?? []) as Vehicle[]) {
      attach({ module: modules.vehicle, id: record.id_vtk!, record })
    }
    await fresh.open()
    await fresh.finish()
    expect(filed(writer), writer.story.join('\n')).toEqual(filed(fresh))

    for (const one of writers) one.leave()
    const [editor, direct] = [new Writer(pick), new Writer(pick, true)]
    writers.push(editor, direct)
    await editor.open({ incident: writer.form.report.incidentId })
    for (let step = 0; step < 15; step++) await editor.wander()
    await editor.form.save()
    direct.known = editor.said
    await direct.open({ incident: fresh.form.report.incidentId })
    await direct.change()
    expect(filed(editor), editor.story.join('\n')).toEqual(filed(direct))
  },
)
