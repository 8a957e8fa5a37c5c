import { tell } from './notices'

/** What a dialog saves. */
export interface DialogForm {
  /** Why it was not saved or deleted, fit to be shown. */
  refusal: string
  /** Says to people who have gone on what was not saved, where the title of its dialog doesn't. */
  readonly unsaved?: string
  /** Names what it is about, if it can wait for its writer to open the same again. */
  readonly about?: string
  /** It shows what was left earlier. */
  resumed?: boolean
  /** It keeps what is written: from when it shows until its writer closes it, or its page takes it along. */
  show?(): unknown
  close?(): void
  leave?(): void
  /** Its writer wants to begin anew. */
  discard?(): Promise<void>
}

/** Forms that were refused when their writers had gone on already. They end with the page. */
const refused = new Map<string, DialogForm>()

/** Tells people who have gone on from a slow server what it did not do, and keeps what they may have entered. */
export function leaveRefused(form: DialogForm, undone: string, entered: boolean): void {
  const { about, refusal } = form
  const waits = entered && about
  // Others keep it themselves.
  if (waits && !form.close) refused.set(about, form)
  const hint = waits ? ' What you entered is there again when you next open it.' : ''
  tell(`${undone} ${refusal}${hint}`, 'failure')
}

/** The form about the same that was refused when its writer had gone on, or else the new one. */
export function goOnWith<F extends DialogForm>(made: F): F {
  return ((made.about && refused.get(made.about)) || made) as F
}

/** Its writer has it before them again. */
export function takeUp(form: DialogForm | undefined): void {
  if (form?.about && refused.get(form.about) === form) refused.delete(form.about)
}
