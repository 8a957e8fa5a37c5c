import type { Id } from '@/core/ids'
import { modules, type ModuleRole } from '@/core/modules'
import type { CommentPointer, NewPlace } from '@/elements/map/comments'
import { kindOf, type MediaItem } from '@/shared/media/items'
import type { FormField, OnlineForm } from '@/shared/forms/onlineForm/onlineForm'

/** The record that notes belong to: an incident, an offender, a member of staff … */
export interface NoteSubject {
  module: number
  record: Id
}

/** What the notes and tasks of a record are filed under. Equipment goes with the vehicles. */
export const subjectOf = (role: ModuleRole, record: Id): NoteSubject => ({
  module: modules[role === 'Equipment' ? 'vehicle' : role],
  record,
})

const pictured: readonly number[] = [
  modules.incidentReport,
  modules.offender,
  modules.vehicle,
  modules.victimWitness,
]
/** Whether a note about this takes pictures only; others take any file. */
export const takesOnlyPictures = ({ module }: NoteSubject) => pictured.includes(module)

/** Whether a note about this begins with its first kind; of a task people say first what they want to note. */
export const beginsWithKind = ({ module }: NoteSubject) => module !== modules.taskCheckLists

/** A kind of note that the service offers for a record. Its switches say what is asked. */
export interface CommsMethod {
  id_comms: Id
  name: string
  /** What stands on the button that saves the note. */
  button_name?: string
  detail?: Id
  deadline?: Id
  remind_me?: Id
  opt_with?: Id
  attachments?: Id
  duration?: Id
  digital_signature?: Id
  online_form?: OnlineForm | null
}

export interface CommsConfiguration {
  comm_row_title: string
  comms?: CommsMethod[]
}

/** A note as it is sent. What its kind doesn't ask for is left out. */
export interface CommsNote {
  module_id: number
  id_jno_jnt: Id
  id_usr_jnt: string
  note_by: string
  latitude: number | ''
  longitude: number | ''
  note_type_jnt: Id
  isSignature: boolean
  note_jnt?: string
  tagged_user?: Id[]
  /** Hours and minutes, "1:30". */
  time_jnt?: string
  /** DD-MM-YYYY, and in `opt_date` YYYY-MM-DD. */
  deadline?: string
  opt_date?: string
  remind_me_date?: string
  /** When the note was written, of one that is changed. */
  dead_line_date?: string
  /** Address of the drawing; empty where nobody signed. */
  digital_signature?: string
  form_response?: FormField[]
  /** As JSON, the keys of uploads that were taken out again after their answers got lost. */
  taken_out?: string
  overlayType?: NewPlace['overlayType']
  polygonPaths?: NewPlace['drawInfo']
  circleInfo?: NewPlace['drawInfo']
}

export interface SavedNote {
  note_id: Id
  message: string
}

/** A file that belongs to a note. */
export interface NoteFile {
  id?: Id
  file_name: string
  extn?: string
  fileLocation: string
}

/** A note in the list of its record; one that was pinned to a map carries its place. */
export interface ListedNote extends CommentPointer {
  note_id: Id
  note_title: string
  firstname: string
  lastname: string
  message: string
  files?: NoteFile[]
  /** When it was last changed, and by whom; nothing otherwise. */
  changed?: string
  changed_by?: string
}

/** What a note says under one label. An answer also names its question: others may have the same label. */
export interface NoteField {
  label: string
  value: unknown
  field_id?: Id
}

/** One note, told field by field; the first names its kind. */
export interface NoteDetail {
  fields: NoteField[]
}

/** The fields of a note that are more than words, or filled into the form when the note is changed. */
export const noteLabels = {
  message: 'Message',
  duration: 'Duration',
  deadline: 'Deadline',
  reminder: 'Remind Me',
  with: 'With',
  files: 'Photo/Library',
  signature: 'Signature',
  added: 'Date Added',
}

/** The label of what belongs to the note itself; answers have none here. */
export const ownLabel = ({ label, field_id }: NoteField) => (field_id === undefined ? label : '')

export const valueIn = (detail: NoteDetail | undefined, name: keyof typeof noteLabels) =>
  detail?.fields.find((field) => ownLabel(field) === noteLabels[name])?.value

/** What a note says of the place that was drawn for it. */
export function placeFields({ overlayType, latitude, longitude, drawInfo }: NewPlace): Partial<CommsNote> {
  if (overlayType === 'marker') return { overlayType, latitude, longitude }
  return { overlayType, [overlayType === 'circle' ? 'circleInfo' : 'polygonPaths']: drawInfo }
}

/** The files that the service has of a note, as photos and documents are shown everywhere. */
export function mediaOf(files: unknown): MediaItem[] {
  return (Array.isArray(files) ? (files as NoteFile[]) : []).map(({ id, file_name, fileLocation }) => {
    const item = { id: id ?? fileLocation, title: file_name, src: fileLocation }
    return kindOf(item) === 'picture' ? { ...item, dSrc: fileLocation } : item
  })
}
