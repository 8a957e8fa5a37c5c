/*
 * Checks a note as a form sends it and turns it into columns. Callers run problemsOf first, which
 * answers a text for each wrong field; columnsOf then refuses nothing and quietly leaves out what
 * doesn't fit. sentFields goes the other way, from the stored note to form fields, so that a
 * change can pass through the same two steps.
 */
import { isOn, same } from '../../../src/core/compare'
import { readMoment } from '../../../src/core/dates'
import { pointOf } from '../../../src/core/geometry'
import type { FormField } from '../../../src/shared/forms/onlineForm/onlineForm'
import type { CommsNote } from '../../../src/shared/records/notes/note'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { textOf } from '../../texts'
import type { StoredNote } from './handOut'
import { methodsFor } from './methods'

/** What is wrong with a note, by its fields. */
type Problems = Partial<Record<keyof CommsNote, string>>

/**
 * Missing and unreadable dates both give an empty text. To tell them apart, problemsOf looks at
 * the sent value first.
 */
const day = (value: unknown) => readMoment(String(value ?? ''))?.format('YYYY-MM-DD') ?? ''

export function problemsOf(note: Partial<CommsNote>, module: number): Problems {
  const method = methodsFor(module).find(({ id_comms }) => same(id_comms, note.note_type_jnt))
  const problems: Problems = {}
  // Answered alone, since the check for a message depends on the kind of note.
  if (!method) return { note_type_jnt: 'Please choose a type.' }
  // A police contact doesn't ask for detail, so its message may stay empty.
  if (isOn(method.detail) && !textOf(note.note_jnt)) problems.note_jnt = 'Please write a message.'
  // The colon is required and the minutes may be missing: "1:30" and "12:" pass, "90" doesn't.
  if (note.time_jnt && !/^\d{1,3}:\d{0,2}$/.test(note.time_jnt))
    problems.time_jnt = 'Please enter valid duration'
  for (const field of ['opt_date', 'remind_me_date'] as const) {
    if (note[field] && !day(note[field])) problems[field] = 'Please enter a valid date.'
  }
  if (note.overlayType && !isPlace(note)) problems.overlayType = 'This place can’t be shown on a map.'
  return problems
}

/** Whether a map can draw what somebody pinned a note to. */
function isPlace({
  overlayType,
  latitude,
  longitude,
  polygonPaths,
  circleInfo,
}: Partial<CommsNote>): boolean {
  type Spot = Partial<Record<'lat' | 'lng', unknown>> | null | undefined
  const isPoint = (spot: Spot) => !!pointOf(spot?.lat, spot?.lng)
  switch (overlayType) {
    case 'marker':
      return isPoint({ lat: latitude, lng: longitude })
    case 'polygon':
      // The length is checked because every is true for an empty list.
      return Array.isArray(polygonPaths) && polygonPaths.length > 0 && polygonPaths.every(isPoint)
    case 'circle': {
      const { center, radius } = (circleInfo ?? {}) as { center?: Spot; radius?: unknown }
      // A radius that isn't a number becomes NaN, which is not above 0 and so fails.
      return isPoint(center) && Number(radius) > 0
    }
    default:
      return false
  }
}

/** The columns that a note fills. Who wrote it and about what the service knows itself. */
export function columnsOf(store: Store, user: SignedIn, note: Partial<CommsNote>) {
  // Finds which of the tagged people belong to the user's organisation. The whole list travels as
  // one JSON value, so the query needs no placeholder for each id.
  const colleagues = store.all<{ id: number }>(
    'SELECT id FROM users WHERE org_id = ? AND id IN (SELECT value FROM json_each(?))',
    [user.organisation, JSON.stringify(ids(note.tagged_user))],
  )
  const signature = String(note.digital_signature ?? '')
  const { overlayType, polygonPaths, circleInfo } = note
  // Tagged people are filtered from the sent list and not taken from the rows, which keeps the
  // order in which they were sent; noteDetail shows them in that order. Without an overlayType,
  // place is not among the columns at all.
  return {
    method_id: Number(note.note_type_jnt),
    text: textOf(note.note_jnt),
    duration: note.time_jnt ?? '',
    deadline: day(note.opt_date || note.deadline),
    reminder: day(note.remind_me_date),
    tagged: ids(note.tagged_user).filter((id) => colleagues.some((colleague) => colleague.id === id)),
    signature: signature.startsWith('data:image/') ? signature : '',
    form: Array.isArray(note.form_response) ? note.form_response.filter((field) => field?.label) : [],
    ...(overlayType && { place: { overlayType, polygonPaths, circleInfo } }),
  }
}

/** A note as it is now, by the fields in which a form sends it. */
export const sentFields = (note: StoredNote) => ({
  note_type_jnt: note.method_id,
  note_jnt: note.text,
  time_jnt: note.duration,
  opt_date: note.deadline,
  remind_me_date: note.reminder,
  tagged_user: JSON.parse(note.tagged) as number[],
  digital_signature: note.signature,
  form_response: JSON.parse(note.form) as FormField[],
})

/**
 * Turns ['7', 'x', 0] into [7], as NaN and 0 are dropped; anything but a list gives an empty one.
 */
const ids = (list: unknown) => (Array.isArray(list) ? list.map(Number).filter(Boolean) : [])
