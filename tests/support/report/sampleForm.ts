/*
 * Builds a small report form in memory and an outbox that records what the form hands over, so
 * that the form's model can be tested without server, device or views. The helpers assemble the
 * configuration, and short step classes take the place of the application's steps, except for
 * questions. A report goes from the form into the outbox's rows with `enqueue`, and from there
 * into `sent` with a `flush` that the outbox's `answer` lets through.
 */
import type { Id } from '@/core/ids'
import type { FieldsetRecord, FormConfiguration } from '@/report/model/configuration'
import { ReportForm, type Start } from '@/report/model/reportForm'
import { defineStep, ReportStep, type Missing, type Steps } from '@/report/steps/contract'
import { QuestionStep } from '@/report/steps/question.step'
import { Standing } from '@/shared/device/outbox/standing'
import type { InsertType, KeptReceipt, Outbox, QueuedReport, ReportRow } from '@/shared/device/outbox/types'
import { fields } from '@/shared/questions/formFields'
import { readQuestions, type QuestionRecord } from '@/shared/questions/question'

/** A small organisation with every turn that its form can take, for tests. */

const dynamic = (id: string, title: string, ...field_sequence: number[]): Record<string, FieldsetRecord> => ({
  [id]: {
    config: { type: 'dynamic', pk_incident_report_fieldset: id },
    grp_title: title,
    field_sequence,
  },
})

/**
 * A 0 in the sequence ends a page, so category, 0, outcome, 0, type makes three pages. The 0 gets
 * a hint as well, which all zeros of a fieldset share.
 */
const fixed = (
  id: string,
  fieldset_name: string,
  ...field_sequence: number[]
): Record<string, FieldsetRecord> => ({
  [id]: {
    config: { type: 'static', fieldset_name, pk_incident_report_fieldset: id },
    field_sequence,
    fields: Object.fromEntries(field_sequence.map((field) => [field, { question_hint: `Hint ${field}` }])),
  },
})

/**
 * The order of the fieldsets is the order of the object's keys. Ids therefore must not look like
 * whole numbers, which JavaScript would move to the front.
 */
const tab = (id: number, name: string, fieldset: Record<string, FieldsetRecord>) => ({
  [id]: {
    config: { pk_incident_report_tabs: id, name },
    fieldset_sequence: Object.keys(fieldset),
    fieldset,
  },
})

/**
 * Unless told otherwise, a question belongs to both categories, and to outcome 5 with type 9 or
 * outcome 6 with type 10. An override of `questionOutcomes` replaces both pairs: question 102
 * keeps only 5 with 9.
 */
const question = (question_id: number, more: Partial<QuestionRecord>): QuestionRecord => ({
  question_id,
  question_type: 1,
  question_title: `Question ${question_id}`,
  is_child: '0',
  questionIncidentCategory: ',1,2,',
  questionOutcomes: JSON.stringify({ keyseq: [[5, 6]], 5: [9], 6: [10] }),
  ...more,
})

/**
 * Theft with outcome 5 or 6; type 9 hides the fieldset "more", which a yes to question 101 brings back. Type 10 has
 * none of the questions but 103.
 */
export const sampleConfiguration: FormConfiguration = {
  incident: {
    incident_tabs: {
      incident_report_tabs_sequence: [1, 2, 3],
      ...tab(1, 'Incident', {
        ...fixed('who', 'Reported by', fields.reporter),
        ...fixed('what', 'Classification', fields.category, 0, fields.outcome, 0, fields.type),
      }),
      ...tab(2, 'Questions', {
        ...dynamic('first', 'First questions', 101, 0, 102, 103),
        ...dynamic('more', 'More questions', 104),
      }),
      ...tab(3, 'Completion', {
        ...fixed('police', 'Police', fields.police, 0, fields.policeOfficer),
        ...fixed('words', 'Comment', fields.comment),
        ...fixed('end', 'Thank you', fields.thankYou),
      }),
    },
    outcome_type_link: [
      { outcome_id: 5, type_id: 9, fieldset_id: ['more'], fields_to_show: [fields.comment] },
      { outcome_id: 6, type_id: 10, fieldset_id: ['more', 'police'] },
    ],
  },
  classification: {
    category: [
      { pk_incident_category: 1, name: 'Theft', outcomeId: [5, 6] },
      { pk_incident_category: 2, name: 'Safety', outcomeId: [6], hideFields: [fields.comment] },
    ],
    outcome: [
      { id_otc: 5, typeId: [9] },
      { id_otc: 6, typeId: [10, 9] },
    ],
    type: [
      { id_it: 9, name_it: 'shop', catId: [1, 2] },
      { id_it: 10, name_it: 'Door', catId: [1, 2] },
    ],
  },
  questions: readQuestions([
    question(101, {
      question_type: 3,
      question_man: 1,
      questionoptions: '["Yes","No"]',
      childquestionsbyoption: '{"0":["201"],"keyseq":[0]}',
      use_fieldsetoption: '1',
      fieldset_display_options: '[["more"],[]]',
      questionOutcomes: JSON.stringify({ keyseq: [[5]], 5: [9] }),
    }),
    question(102, { validation_type: '4', questionOutcomes: JSON.stringify({ keyseq: [[5]], 5: [9] }) }),
    question(103, {}),
    question(104, { pre_validate: '' }),
    question(201, { is_child: '1', question_man: 1 }),
  ]),
  productFields: [],
  areas: [],
  hasCivilRecovery: true,
  accessLevel: 2,
}

class Reporter extends ReportStep {
  override enter(arrival: string) {
    // Fills in a user only where the report has none, so a report that is opened with its own
    // `userID` keeps it.
    this.form.report.userID ||= 77
    return arrival === 'opening' ? ('nothing to ask' as const) : undefined
  }
}

class Chosen extends ReportStep {
  override enter() {
    // While the form is passing, category and outcome ask nothing and leave the flag set. Type,
    // the last of the three, clears it but still asks nothing itself; clearing it earlier would
    // make the next choice ask.
    if (this.form.passing && this.field === fields.type) this.form.passing = false
    else if (!this.form.passing) return
    return 'nothing to ask' as const
  }
  override missing(): Missing {
    const { categoryID, outcomeID, typeId } = this.form.report
    const { category, outcome, type } = fields
    const chosen = { [category]: categoryID, [outcome]: outcomeID, [type]: typeId }[this.field]
    // Number() turns a missing choice into NaN, which fails the comparison just as 0 does. With
    // type 9 chosen, `choice` is false and nothing is missing.
    return { choice: !(Number(chosen) > 0) && 'Choose.' }
  }
}

class Plain extends ReportStep {}

/**
 * A function, so the rejection arises only when something asks for a view, not when the tests load
 * this module.
 */
const views = { view: () => Promise.reject(new Error('Tests show no views.')) }

export const sampleSteps: Steps = [
  { field: fields.reporter, step: Reporter, ...views },
  { field: fields.category, step: Chosen, ...views },
  { field: fields.outcome, step: Chosen, ...views },
  { field: fields.type, step: Chosen, ...views },
  { field: fields.question, step: QuestionStep, ...views },
  { field: fields.police, step: Plain, ...views },
  { field: fields.policeOfficer, step: Plain, ...views },
  { field: fields.comment, step: Plain, ...views },
].map(defineStep)

/** An outbox without a device behind it. What it answers is up to the test. */
export class SampleOutbox implements Outbox {
  rows: ReportRow[] = []
  files: Id[] = []
  aside: Id[] = []
  /** What the server says to the next sending: nothing wrong, its refusal, or that it can't be reached. */
  answer: 'takes' | 'refuses' | 'fails' = 'takes'
  /**
   * Kept by the report's temporary id, and apart from the rows, so that a receipt can still be
   * found after a flush has emptied these.
   */
  private readonly receipts = new Map<number, KeptReceipt>()

  /**
   * Undefined, whatever the type says, until a flush has taken a report.
   */
  get last(): QueuedReport & Record<string, unknown> {
    return this.sent.at(-1)!
  }
  readonly sent: (QueuedReport & Record<string, unknown>)[] = []

  /**
   * These change nothing: a row or file stays listed after `discard`, `withdraw` or `removeFile`.
   */
  async addFile() {}
  async removeFile() {}
  async discard() {}
  async withdraw() {}
  async refresh() {}

  async enqueue(report: QueuedReport, files: Id[], _kind?: object, aside: Id[] = []) {
    const { incidentTempId, insertType } = report
    const temp_id = String(incidentTempId)
    // The row holds the report itself, not a copy, so later changes to that object show in `rows`
    // and `sent` too.
    const row = { json_data: report, temp_id, insertType, userId: '77', written: 0, files: [] }
    // One row for each temporary id: queuing report 7 twice leaves the newer row, at the end and
    // without the refusal that the older one may have had.
    this.rows = [...this.rows.filter((other) => other.temp_id !== temp_id), row]
    // Both lists are those of the latest call alone; without `aside` that list becomes empty
    // again.
    Object.assign(this, { files, aside })
    return report.timeOfIncidentCreatae!
  }

  async flush() {
    const none = { receipts: [], refusals: [], uploads: Promise.resolve() }
    // Rows stay queued after a failure and after a refusal, so a test can set `answer` to `takes`
    // and flush again. Only a failure shows in the result; a refusal is written on each row.
    if (this.answer === 'fails') return { ...none, failure: 'The server is resting.' }
    if (this.answer === 'refuses') {
      for (const row of this.rows) row.refusal = 'No such venue.'
      return none
    }
    for (const { json_data: report } of this.rows) {
      this.sent.push(report as (typeof this.sent)[number])
      // A report the server already knows keeps its id, say 12; a new one, with an id that is
      // missing or not above 0, gets 500. Two new reports thus share 500 and differ by `tmp_id`.
      const inc_id = Number(report.incidentId) > 0 ? Number(report.incidentId) : 500
      const { incidentTempId: tmp_id, insertType } = report
      this.receipts.set(tmp_id, { inc_id, tmp_id, insertType })
    }
    this.rows = []
    return none
  }

  async waiting(tempId: number) {
    return this.rows.find((row) => row.temp_id === String(tempId))
  }

  receipt(tempId: number) {
    return this.receipts.get(tempId)
  }

  standing(tempId: number, known?: InsertType) {
    const row = this.rows.find((row) => row.temp_id === String(tempId))
    // What the outbox itself has sent counts before what the caller knows; `known` matters only
    // without a receipt.
    return new Standing(row, this.receipt(tempId)?.insertType ?? known)
  }
}

/**
 * Each call makes a new outbox and form, but the default configuration is one object for all
 * callers. A test that needs another should pass its own instead of changing this one.
 */
export async function openSample(start?: Start, configuration = sampleConfiguration, steps = sampleSteps) {
  const outbox = new SampleOutbox()
  const form = new ReportForm(configuration, { steps, outbox }, start)
  await form.open()
  return { form, outbox, report: form.report }
}
