/*
 * Keeps the report's files and derives the yes or no of its question from them. The list lives on
 * the report, while the files themselves go through `keepFile` and the outbox, so taking one away
 * for good needs both `change` and `remove`. Neither of these two calls the other.
 */
import { address, constanObject } from '@/core/addresses'
import { platform } from '@/core/device/platform'
import { modules } from '@/core/modules'
import { FileUploadModuleId } from '@/core/requestTypes'
import { kindOf, type MediaItem } from '@/shared/media/items'
import { fetchFile } from '@/shared/media/servedFile'
import { outbox } from '@/shared/device/outbox/outbox'
import { fields } from '@/shared/questions/formFields'
import { confirm } from '@/ui/dialogs'
import type { Attachment } from '../model/parts/files'
import { defineStep, ReportStep } from './contract'
import { keepFile } from './keepFile'

const fileTypes = { picture: 'image', video: 'video', document: 'file' } as const

/** Files that belong to the report itself. */
export class AttachmentsStep extends ReportStep {
  readonly title = this.label('Do you have any files?')
  /**
   * Holds a yes that has no file behind it yet. Without it the answer would stay "no" until the
   * first file is in the list.
   */
  private adding = false

  override enter() {
    this.adding = false
  }

  get files(): Attachment[] {
    return this.form.report.attachments
  }

  get answer(): 'yes' | 'no' {
    return this.files.length || this.adding ? 'yes' : 'no'
  }

  /** Without files the present ones go, and that may have been a slip. */
  async say(answer: 'yes' | 'no'): Promise<void> {
    // Taken before `change([])` puts a new list into the report, because the loop at the end still
    // needs the old files.
    const { files } = this
    this.adding = answer === 'yes'
    if (this.adding || !files.length) return
    const text = files.length === 1 ? 'The file will be removed.' : `${files.length} files will be removed.`
    if (!(await confirm({ text, yes: 'Remove', no: 'Cancel', danger: true }))) return
    // The list empties first, so the answer reads "no" while the files are still being removed one
    // after another.
    this.change([])
    for (const file of files) await this.remove(file)
  }

  change(files: Attachment[]): void {
    this.form.report.attachments = files
  }

  async add(file: MediaItem): Promise<void> {
    const isKept = await keepFile(this.form.report, file, {
      moduleId: FileUploadModuleId.FILE_UPLOAD,
      fileType: platform.name === 'browser' ? 'image' : fileTypes[kindOf(file)],
    })
    // Reads the list again after the wait, so files that came or went meanwhile are respected.
    if (!isKept) this.change(this.files.filter(({ id }) => id !== file.id))
  }

  remove(file: MediaItem): Promise<void> {
    return outbox.removeFile(file.id)
  }

  /** Fetches a file that only the server has. */
  load({ id }: MediaItem): Promise<Blob> {
    return fetchFile(address(constanObject.GET_FILE, { module: modules.incidentReport, item: id }))
  }
}

export default defineStep({
  field: fields.attachments,
  step: AttachmentsStep,
  view: () => import('./AttachmentsStep.vue'),
})
