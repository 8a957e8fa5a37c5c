import type { MultipartFile } from '@fastify/multipart'
import { modules } from '../../../src/core/modules'
import { FileUploadModuleId } from '../../../src/core/requestTypes'
import { extensionOf, fileExtensions } from '../../../src/shared/media/items'
import { Refusal } from '../../refusal'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { dropUpload, keepUpload, mediaTypeOf, type KeptFile } from '../../uploads'

export interface IncidentFile extends KeptFile {
  id: number
  incident_id: number
  temporary_id: string
  module: number
  question_id: number | null
  category_id: number | null
}

/** What people may choose, and what the cameras of phones record. */
function mayBeAdded(file: MultipartFile): boolean {
  return fileExtensions.includes(extensionOf(file.filename)) || mediaTypeOf(file) !== undefined
}

/** Keeps a file that a device sent; one that comes again is the same, and changes nothing. */
export async function keepFile(
  store: Store,
  folder: string,
  incident: number,
  file: MultipartFile,
  isKnown: (temporaryId: string) => boolean,
): Promise<void> {
  const field = (name: string) => (file.fields[name] as { value?: unknown } | undefined)?.value
  const number = (name: string) => Number(field(name)) || null
  const temporary_id = String(field('tempId') ?? '')
  if (!temporary_id) throw new Refusal(422, 'The file has no id of its own.')
  if (!mayBeAdded(file)) {
    throw new Refusal(422, `Files of the type "${extensionOf(file.filename)}" can't be added.`)
  }
  const kept = await keepUpload(folder, file)
  if (isKnown(temporary_id)) return dropUpload(folder, kept)
  // A draft may have been deleted while its photo was on the way.
  if (!store.count('incidents WHERE id = ?', [incident])) {
    dropUpload(folder, kept)
    throw new Refusal(404, 'This incident no longer exists.')
  }
  store.insert('incident_files', {
    incident_id: incident,
    temporary_id,
    module: number('moduleId') ?? 1,
    question_id: number('question_id'),
    category_id: number('category_id'),
    ...kept,
  })
}

/** In the order in which they were chosen; devices send several at once. */
export const filesOf = (store: Store, incident: number) =>
  store.all<IncidentFile>(
    'SELECT * FROM incident_files WHERE incident_id = ? ORDER BY CAST(temporary_id AS INTEGER), id',
    [incident],
  )

const registers: Record<string, number | undefined> = {
  [FileUploadModuleId.OFFENDER]: modules.offender,
  [FileUploadModuleId.VICTIM]: modules.victimWitness,
  [FileUploadModuleId.WITNESS]: modules.victimWitness,
  [FileUploadModuleId.VECHILE]: modules.vehicle,
}

/** The register whose people or vehicles a file shows; only those who may look at these may see it. */
export const registerOf = ({ module }: IncidentFile) => registers[module]

/** The files of a report and its answers. Photos of people and vehicles aren't among them, whatever it lists. */
export const ownFilesOf = (store: Store, incident: number) =>
  filesOf(store, incident).filter((file) => !registerOf(file))

export function maySeeFile(user: SignedIn, file: IncidentFile): boolean {
  const register = registerOf(file)
  return !register || user.may(register, 'view')
}

export const isPicture = (file?: IncidentFile): file is IncidentFile =>
  !!file?.media_type.startsWith('image/')

/** Where a page can show the file: pictures and videos ask without a session, so the address itself proves the right. */
export const addressOf = ({ incident_id, id, content }: IncidentFile, origin: string) =>
  `${origin}/api/v1/getIncidentMedia/${incident_id}/${id}?key=${content}`
