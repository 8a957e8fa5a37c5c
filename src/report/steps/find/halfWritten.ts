import { watch } from 'vue'
import type { RecordForm, Written } from '@/shared/forms/recordForm/recordForm'

/** What is typed and not saved, as plain data that outlives its page. */
interface Left<Fields> {
  /** The view that it belongs to, or the one to begin with. */
  pane?: string
  written?: Written<Fields>
  /** What other pages had filled in. */
  given?: Partial<Fields>
}

const nothing = { pane: undefined, written: undefined, given: undefined }

/** The form in which somebody or something is written down within a report, and what other pages fill in there. */
export class HalfWritten<Fields extends object> {
  editor?: RecordForm<Fields>
  /** The view that the editor belongs to. */
  private editorPane = ''
  private endEditor = () => {}
  /** What other pages have filled in there. Nobody is asked before that is lost. */
  private filled: Partial<Fields> = {}

  constructor(readonly left: Left<Fields>) {}

  /** Something is typed here that neither the server nor the report has. */
  get isWriting(): boolean {
    return !!this.left.written
  }

  /** The view with a half-written form that follows what other pages fill in. */
  get following(): string | undefined {
    const { pane, written, given = {} } = this.left
    return written && (pane === 'form' || Object.keys(given).length) ? pane : undefined
  }

  /** The fields that say what other pages have filled in. */
  get filledNames(): (keyof Fields)[] {
    const { filled, editor } = this
    const names = Object.keys(filled) as (keyof Fields)[]
    return names.filter((name) => JSON.stringify(editor?.fields[name]) === JSON.stringify(filled[name]))
  }

  /** Whether somebody has typed more than that. */
  async holdsMore(): Promise<boolean> {
    const { record } = this.editor!
    if (record.state !== 'there') await record.refresh()
    return record.state !== 'there' || this.editor!.loses(...this.filledNames)
  }

  /** The form of a view: the one that is open, or a new one, which goes on with what was left there. */
  open(
    pane: string,
    given: Partial<Fields>,
    make: (left?: Written<Fields>) => RecordForm<Fields>,
  ): RecordForm<Fields> {
    if (this.editor && this.editorPane === pane) return this.editor
    const { left } = this
    const { written, given: filled = {} } = left.pane === pane ? { ...left } : {}
    this.close()
    const editor = make(written)
    Object.assign(this, { editor, editorPane: pane, filled: written ? filled : given })
    // Photos come back by themselves, as in any form of a record.
    const stop = watch(
      () => (editor.begun ? { id: editor.id, key: editor.key, fields: editor.written.fields } : undefined),
      (written) => Object.assign(left, written ? { pane, written, given: this.filled } : nothing),
    )
    this.endEditor = () => {
      stop()
      editor.leave()
    }
    return editor
  }

  /** A record that is there already follows only where its form was opened to correct that. */
  follow(given: Partial<Fields>, isNew: boolean): void {
    const { filled, editor } = this
    const followed = Object.entries(given).filter(([name]) => isNew || name in filled)
    const now = Object.fromEntries(followed) as Partial<Fields>
    editor!.fillIn(filled, now)
    this.filled = { ...filled, ...now }
  }

  /** Begins with a view the next time, and there with what is filled in. */
  prepare(pane: string, given?: Partial<Fields>): void {
    this.close()
    Object.assign(this.left, { pane, written: given && { fields: given }, given })
  }

  close(): void {
    this.putAside()
    Object.assign(this.left, nothing)
  }

  /** Ends the form; the next one of the same view goes on with what was typed. */
  putAside(): void {
    this.leave()
    this.editor = undefined
  }

  leave(): void {
    this.endEditor()
    this.endEditor = () => {}
  }
}
