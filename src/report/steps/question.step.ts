/*
 * Runs a configured question, with any follow-up questions it shows, as one step of the report.
 * Entering it registers the question with the report's answers, and from then on checking, marking
 * and finishing all go over the same list of shown questions. Files added to an answer are kept
 * for sending with the question's id and the report's category.
 */
import { FileUploadModuleId } from '@/core/requestTypes'
import { kindOf, type MediaItem } from '@/shared/media/items'
import { outbox } from '@/shared/device/outbox/outbox'
import { AskedQuestion } from '@/shared/questions/asked'
import { problemOf, shownQuestions } from '@/shared/questions/check'
import type { QuestionHost } from '@/shared/questions/host'
import { fields } from '@/shared/questions/formFields'
import { defineStep, ReportStep, type Missing, type Press } from './contract'
import { keepFile } from './keepFile'

/** A configured question that stands on a page of its own or beside others. */
export class QuestionStep extends ReportStep implements QuestionHost {
  asked?: AskedQuestion

  get stored(): boolean {
    return this.form.report.wasSubmitted
  }

  override enter() {
    this.asked = this.form.report.answers.ask(this.field)
    // A report that was already submitted is not shown its question this way.
    if (!this.stored) this.asked?.show()
    // Where nobody is held up, what is missing shows without a press of Next.
    this.mark(this.form.lenient ? 'next' : undefined)
  }

  override missing(): Missing {
    const wrong = this.shown.filter(problemOf).map(({ question }) => question.id)
    return Object.fromEntries(wrong.map((id) => [id, 'Please answer the question.']))
  }

  /** Says at once what is wrong with an answer. */
  answered(asked: AskedQuestion): void {
    asked.checked = true
    const problem = problemOf(asked)
    // Some problems are reported even in a lenient form; the others raise the warning only where
    // the form is strict.
    if (problem && (problem.always || !this.form.lenient)) this.form.warn()
    else this.form.banner = []
  }

  async addFile(asked: AskedQuestion, file: MediaItem, replaced: MediaItem[] = []): Promise<void> {
    const { report } = this.form
    // The new file is kept first and the replaced ones are removed only once that worked. If it
    // fails, the answer gets its earlier files back and loses the new one. A video counts as such
    // only for questions in the 'member' role; elsewhere the type is 'image'.
    const isKept = await keepFile(report, file, {
      moduleId: FileUploadModuleId.DYNAMIC_QUESTION,
      fileType: asked.role === 'member' && kindOf(file) === 'video' ? 'video' : 'image',
      question: { id: asked.question.id, category: report.categoryID },
    })
    if (isKept) for (const earlier of replaced) await this.removeFile(earlier)
    else asked.files = [...replaced, ...asked.files.filter(({ id }) => id !== file.id)]
  }

  removeFile(file: MediaItem): Promise<void> {
    return outbox.removeFile(file.id)
  }

  override save() {
    for (const asked of this.shown) asked.finish()
  }

  private get shown(): AskedQuestion[] {
    const { report, configuration } = this.form
    const question = configuration.questions.get(this.field)
    // Before the question is registered, a temporary one is built from the configuration, so
    // checks work without adding anything to the report. With neither, the list is empty and
    // nothing is missing.
    const asked =
      report.answers.find(this.field) ?? (question && new AskedQuestion(question, configuration.questions))
    return asked ? [...shownQuestions(asked)] : []
  }

  /** Each question shows by itself what is wrong with its answer. */
  override mark(press: Press | undefined) {
    for (const asked of this.shown) asked.checked = !!press
  }
}

export default defineStep({
  field: fields.question,
  step: QuestionStep,
  view: () => import('./QuestionStep.vue'),
})
