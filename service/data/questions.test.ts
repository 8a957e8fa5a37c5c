/*
 * Fills in and sends a report for each pair of outcome and type that the configuration offers,
 * then opens it again from the service, saves it and checks that nothing changed. The form is
 * driven page by page: write finds the questions, answer fills them in and goes down into what
 * they bring, and completePage does the rest of the page. The configuration is shared, and open
 * loads it anew each time, so open has to run before write. The results are checked in the rows of
 * the service's own store.
 */
import { beforeAll, expect, test } from 'vitest'
import { constanObject, address } from '@/core/addresses'
import { getUniqueId } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { layOver } from '@/report/layOver'
import type { FormConfiguration } from '@/report/model/configuration'
import type { StoredReport } from '@/report/model/reportPart'
import { loadFormConfiguration } from '@/report/model/load'
import { ReportForm, type Start } from '@/report/model/reportForm'
import { steps } from '@/report/steps'
import { QuestionStep } from '@/report/steps/question.step'
import { outbox } from '@/shared/device/outbox/outbox'
import type { AskedQuestion } from '@/shared/questions/asked'
import { shownQuestions } from '@/shared/questions/check'
import { asksWhen, questionTypes, takesFiles, type QuestionType } from '@/shared/questions/questionTypes'
import { completePage } from '../../tests/support/report/sayings'
import { service, signIn } from '../../tests/support/service'

let configuration: FormConfiguration

async function open(start?: Start): Promise<ReportForm> {
  configuration = await loadFormConfiguration()
  const form = new ReportForm(configuration, { steps, outbox }, start)
  await form.open()
  return form
}

/**
 * Keyed by the validation number that a question's format is stored as, so '2' is a telephone and
 * '12' a clock time. A format without an entry gets 'An answer'.
 */
const texts: Record<string, string> = {
  2: '02079460000',
  3: 'SW1A 1AA',
  4: 'jo@example.org',
  6: '12',
  12: '14:07',
}

/** Answers a question and all that the answer brings, choosing what brings most. */
async function answer(asked: AskedQuestion, report: ReportForm['report']): Promise<void> {
  const { id, type, format, options, grid } = asked.question
  if (options.length) {
    // Counts what each option brings. For a fire door, 'Pass' brings nothing and 'Fail' two
    // questions, which gives [0, 2] and chooses index 1. On a tie indexOf takes the first.
    const brings = options.map((option) => option.children.length + option.fieldsets.length)
    asked.choose(brings.indexOf(Math.max(...brings)))
    if (type === 'several') asked.choose(options.length - 1)
    if (type === 'rating') asked.ragNotes = 'As it should be'
  } else if (takesFiles(type)) {
    const src = new File(['A picture'], 'picture.jpg', { type: 'image/jpeg' })
    // The answer and the outbox get the same file under the same id; the outbox entry also names
    // the report and the question it belongs to.
    const file = { id: getUniqueId(), title: src.name, src }
    asked.files = [file]
    const question = { id, category: report.categoryID }
    await outbox.addFile({
      id: file.id,
      reportId: report.incidentTempId,
      moduleId: '2',
      content: src,
      question,
    })
  } else if (type === 'timetable') {
    asked.setDay(1, { startH: '09', startM: '00', endH: '17', endM: '30', how: 'Weekly' })
  } else if (type === 'grid') {
    // Fills the empty cells: '' counts as 0, which is falsy, as is '' itself, so it becomes '1'.
    // Words give NaN and stay as they are.
    const cells = grid!.questions.map((cell) => ({
      ...cell,
      template_column_value: String(Number(cell.template_column_value) || cell.template_column_value || 1),
    }))
    asked.setGrid({ ...grid!, questions: cells })
  } else if (!asksWhen(type)) {
    asked.write(texts[format] ?? 'An answer')
  }
  // Stops at two copies, or sooner if the question takes no more.
  while (asked.takesCopy && asked.copies.length < 2) asked.addCopy()
  // The children are read only now, since they depend on the option chosen above.
  for (const below of [...asked.children, ...asked.copies.flat()]) await answer(below, report)
}

const asked = (form: ReportForm) =>
  form.steps.flatMap((step) => (step instanceof QuestionStep && step.asked) || [])

/** Writes a report of a kind from the first page to the last; tells which types of questions it met. */
async function write(form: ReportForm, outcome: number, type: number): Promise<QuestionType[]> {
  const { report } = form
  const { category } = configuration.classification
  // Takes the first category that lists the outcome; an outcome in no category would throw here.
  report.categoryID = category.find(({ outcomeId }) => outcomeId.includes(outcome))!.pk_incident_category
  report.chooseOutcome(outcome)
  report.chooseType(type)
  report.report_title = 'A report'
  const met: QuestionType[] = []
  for (;;) {
    for (const question of asked(form)) {
      await answer(question, report)
      // Collected after answering, so that questions which the answer brought are counted too.
      met.push(...[...shownQuestions(question)].map((shown) => shown.question.type!))
    }
    await completePage(form)
    if (form.isLast) return met
    const { page } = form
    await form.next()
    // A page that refuses its answers fails here; otherwise the loop would go round on it for
    // ever.
    expect([form.banner, form.page !== page]).toEqual([[], true])
  }
}

const received = (id: number) =>
  service.store.one<{ sent: string; files: number }>(
    'SELECT sent, (SELECT count(*) FROM incident_files WHERE incident_id = incidents.id) AS files FROM incidents WHERE id = ?',
    [id],
  )!

beforeAll(() => {
  outbox.layOver = layOver
  return signIn()
})

test('every kind of report can be written, sent, opened again and sent unchanged', async () => {
  // This form is thrown away: it is opened only to load the configuration that the next line
  // reads.
  await open()
  const { outcome: outcomes } = configuration.classification
  const met = new Set<QuestionType>()
  for (const { id_otc, typeId } of outcomes) {
    for (const type of typeId) {
      const form = await open()
      for (const kind of await write(form, id_otc, Number(type))) met.add(kind)
      await form.submit()
      expect([form.banner, form.delivery]).toEqual([[], { of: 'submit', result: 'saved' }])
      // Waits for the uploads as well as the flush, because the files are counted in the store
      // just below.
      await (
        await outbox.flush('resend')
      ).uploads

      const id = form.receipt!.inc_id
      const before = received(id)
      // The answers are set apart to be compared with those sent by the second save; the other
      // fields are checked here.
      const { dynamicQues, ...sent } = JSON.parse(before.sent)
      expect(sent).toMatchObject({ outcomeID: id_otc, typeId: type, report_title: 'A report' })
      const files = form.report.answers.fileIds.length
      expect(before.files).toBe(files)

      const url = address(constanObject.GET_EDIT_DETAIL, id)
      const { data } = await webRequestObject.postRequest<{ data: StoredReport }>('GET', url)
      const edited = await open({ stored: data })
      await edited.save()
      expect(edited.delivery).toEqual({ of: 'save', result: 'saved' })
      expect(JSON.parse(received(id).sent).dynamicQues).toEqual(dynamicQues)
      // The same count as before shows that saving again neither lost a file nor added one twice.
      expect(received(id).files).toBe(files)
    }
  }
  // A time alone would answer itself, and nothing here is asked that the present one answers.
  const asked = Object.keys(questionTypes).filter((type) => type !== 'time')
  // Fails when a question type is added that no report asks, so the data has to hold an example of
  // each.
  expect([...met].sort()).toEqual(asked.sort())
}, 60_000)
