import type { FormField, OnlineForm } from '@/shared/onlineForm/onlineForm'

export type Id = number | string

/** The record that notes belong to: an incident, an offender, a member of staff … */
export interface NoteSubject {
  module: number
  record: Id
}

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

interface Point {
  lat: number
  lng: number
}

/** A place that somebody drew on a map for a note, as the map tells it. */
export interface DrawnPlace {
  overlayType: 'marker' | 'circle' | 'polygon'
  latitude: number
  longitude: number
  drawInfo: null | Point[] | (Point & { radius: number; center: Point })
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
  overlayType?: DrawnPlace['overlayType']
  polygonPaths?: DrawnPlace['drawInfo']
  circleInfo?: DrawnPlace['drawInfo']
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
export interface ListedNote extends Partial<Pick<CommsNote, 'overlayType' | 'polygonPaths' | 'circleInfo'>> {
  note_id: Id
  note_title: string
  firstname: string
  lastname: string
  message: string
  comm_type?: string
  date?: string
  files?: NoteFile[]
  latitude?: Id
  longitude?: Id
}

/** One note, told field by field; the first names its kind. */
export interface NoteDetail {
  fields: { label: string; value: unknown }[]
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

export const valueIn = (detail: NoteDetail | undefined, name: keyof typeof noteLabels) =>
  detail?.fields.find(({ label }) => label === noteLabels[name])?.value

export function placeFields({ overlayType, latitude, longitude, drawInfo }: DrawnPlace): Partial<CommsNote> {
  if (overlayType === 'marker') return { overlayType, latitude, longitude }
  return { overlayType, [overlayType === 'circle' ? 'circleInfo' : 'polygonPaths']: drawInfo }
}
