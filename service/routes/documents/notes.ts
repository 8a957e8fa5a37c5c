import { shownTime } from '../../../src/core/dates'
import { typedDuration } from '../../../src/shared/records/notes/duration'
import { noteLabels, type NoteFile } from '../../../src/shared/records/notes/note'
import { wordsOf } from '../../../src/shared/forms/onlineForm/onlineForm'
import type { Fact } from '../../pdf/paper'
import type { Store } from '../../store'
import { noteDetail, type StoredNote } from '../comms/handOut'
import { line } from './words'

/** Stand in the line above the note. */
const above: string[] = ['Type', 'Added By', noteLabels.added]

function told({ label, value }: { label: string; value: unknown }): string {
  if (label === noteLabels.message) return String(value)
  if (label === noteLabels.signature) return 'Signed'
  if (label === noteLabels.duration) return `Duration: ${typedDuration(String(value))}`
  if (label === noteLabels.files) {
    return `Files: ${(value as NoteFile[]).map(({ file_name }) => file_name).join(', ')}`
  }
  return `${label}: ${wordsOf(value)}`
}

/** A note with all that it says: some kinds have no text, only a form. */
export function noteFact(store: Store, note: StoredNote, origin: string): Fact {
  const { fields } = noteDetail(store, note, origin)
  const said = fields.filter(({ label }) => !above.includes(label))
  return {
    label: line(' · ', fields[0].value, `${note.firstname} ${note.lastname}`, shownTime(note.added)),
    value: said.map(told).join('\n') || '–',
    full: true,
  }
}
