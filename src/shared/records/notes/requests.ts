/*
 * Talks to the service about the notes of a record. Reads go through `get`, which takes the answer
 * out of its `data` envelope, while a note is posted as JSON and its files are only described
 * here, for other code to send. Failures of a request pass through to the caller.
 */
import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { position } from '@/core/position'
import { webRequestObject } from '@/core/requests'
import { COMMS_IMAGE_KEY, CommsAndTaskWebRequestType as types } from '@/core/requestTypes'
import type { Sent } from '@/shared/forms/entries/entry'
import type { FileToSend } from '@/shared/forms/entries/files'
import type { MediaItem } from '@/shared/media/items'
import type { CommsConfiguration, CommsNote, ListedNote, NoteDetail, NoteSubject, SavedNote } from './note'

/** What every note about a record says; who wrote it the service takes from the session. */
export function noteAbout({ module, record }: NoteSubject) {
  const author = keys.get('userId')
  // The spread copies the position as it stands at this call, so a later change of it doesn't
  // reach a note already built.
  return {
    module_id: module,
    id_jno_jnt: record,
    id_usr_jnt: author,
    note_by: author,
    ...position,
    isSignature: false,
  } satisfies Partial<CommsNote>
}

export const addNotesPopupService = {
  /** The kinds of note that a record may get. */
  async configuration({ module, record }: NoteSubject): Promise<CommsConfiguration> {
    return get(address(constanObject.CommsConfig, module, record), types.CommsConfigType)
  },

  // The rows sit two levels deep, as `{ data: { list_data: […] } }`: `get` takes off the outer one
  // and this the inner.
  async notes({ module, record }: NoteSubject, signal?: AbortSignal): Promise<ListedNote[]> {
    const url = address(constanObject.GetCommsDetails, module, record)
    return (await get<{ list_data: ListedNote[] }>(url, types.CommsDetails, signal)).list_data
  },

  detail(note: Id, signal?: AbortSignal): Promise<NoteDetail> {
    return get(address(constanObject.GetCommDetail, note), types.CommDetail, signal)
  },

  /** Adds a note, or changes the one with the given id. */
  async postCommNoteDetail(note: CommsNote, sent: Sent, id?: Id): Promise<SavedNote> {
    // Only undefined means a new note; an id of 0 would still go to the address for updating.
    const url = id === undefined ? constanObject.InsertComms : address(constanObject.UpdateComms, id)
    // Fields of `sent` come last, so they win over those of the same name in `note`.
    const { data } = await webRequestObject.postRequestJSON<{ data: SavedNote }>(
      'POST',
      url,
      { ...note, ...sent },
      types.AddComms,
    )
    return data
  },
}

/**
 * The note's id is part of the upload address, so it must be known before its files can be
 * described.
 */
export const fileToSend = (note: Id, { id, title, src }: MediaItem & { src: File }): FileToSend => ({
  ...{ id, title, content: src, url: address(constanObject.UploadCommsFile, note), key: COMMS_IMAGE_KEY },
  requestType: types.UploadCommsFile,
})

/**
 * Passes null for the parameters because the ids are already in the address.
 */
async function get<Answer>(url: string, requestType: number, signal?: AbortSignal): Promise<Answer> {
  // Nobody can call for help while a form is fetched.
  const options = { signal, timeOut: 30_000 }
  return (await webRequestObject.postRequest<{ data: Answer }>('GET', url, null, requestType, options)).data
}
