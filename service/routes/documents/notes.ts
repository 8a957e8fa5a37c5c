/*
 * Turns a note into one full-width fact for paper: its kind, author and time form the label, and
 * its other fields the value, one after another on lines of their own.
 */
import { shownTime } from '../../../src/core/dates'
import { typedDuration } from '../../../src/shared/records/notes/duration'
import { noteLabels, ownLabel, type NoteField, type NoteFile } from '../../../src/shared/records/notes/note'
import { wordsOf } from '../../../src/shared/forms/onlineForm/onlineForm'
import type { Fact } from '../../pdf/paper'
import type { Store } from '../../store'
import { noteDetail, type StoredNote } from '../comms/handOut'
import { line } from './words'

/** Stand in the line above the note. */
const above: string[] = ['Type', 'Added By', noteLabels.added]

/**
 * Fields are told apart by ownLabel(), while the label that is printed comes from the field
 * itself. Whatever has no special form ends as "label: words".
 */
function told(field: NoteField): string {
  const { label, value } = field
  const own = ownLabel(field)
  if (own === noteLabels.message) return String(value)
  if (own === noteLabels.signature) return 'Signed'
  if (own === noteLabels.duration) return `Duration: ${typedDuration(String(value))}`
  if (own === noteLabels.files) {
    return `Files: ${(value as NoteFile[]).map(({ file_name }) => file_name).join(', ')}`
  }
  return `${label}: ${wordsOf(value)}`
}

/** A note with all that it says: some kinds have no text, only a form. */
export function noteFact(store: Store, note: StoredNote, origin: string): Fact {
  const { fields } = noteDetail(store, note, origin)
  const said = fields.filter((field) => !above.includes(ownLabel(field)))
  // The label begins with the value of the first field, so it depends on the order in which
  // noteDetail() returns them.
  return {
    label: line(' · ', fields[0].value, `${note.firstname} ${note.lastname}`, shownTime(note.added)),
    value: said.map(told).join('\n') || '–',
    full: true,
  }
}
