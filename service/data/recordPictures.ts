import { modules } from '../../src/core/modules'
import type { Action } from '../../src/core/permissions'
import type { Store } from '../store'
import { unusedName, type KeptFile } from '../uploads'

export const schema = `
  -- Pictures of people, vehicles and venues; the content lies in the folder of files.
  CREATE TABLE IF NOT EXISTS record_pictures (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    -- One of \`pictured\`.
    kind TEXT NOT NULL,
    record_id INTEGER NOT NULL,
    -- No other picture of the record has it, since pictures are deleted by their names.
    name TEXT NOT NULL,
    media_type TEXT NOT NULL,
    content TEXT NOT NULL,
    is_profile INTEGER NOT NULL DEFAULT 0,
    UNIQUE (kind, record_id, name)
  );
`

/** The word for the kind of record in the addresses of its pictures: "getVictimsImage", "delete_images/Victims". */
export type PicturedKind = 'Offender' | 'Vehicle' | 'Victims' | 'Witness' | 'Staff' | 'Venue'

interface Pictured {
  /** Whose permission counts. */
  module: number
  table: string
  /** Which of the table's rows belong to the kind. */
  part?: string
  /** Where pictures are sent. */
  upload: string
  /** Who may change the pictures of their own records without the right to edit others: the column that names them. */
  own?: { column: string; needs: [module: number, action: Action] }[]
  /** What everybody in the organisation sees, since it stands beside names all over the application. */
  open?: 'all' | 'profile picture'
}

/** Whoever may only add records completes what they added. */
const byMaker = (module: number): Pictured['own'] => [{ column: 'created_by', needs: [module, 'add'] }]

export const pictured: Record<PicturedKind, Pictured> = {
  Offender: {
    module: modules.offender,
    table: 'offenders',
    upload: 'UploadOffenderFiles',
    own: byMaker(modules.offender),
  },
  Vehicle: {
    module: modules.vehicle,
    table: 'vehicles',
    upload: 'UploadVehicleFiles',
    own: byMaker(modules.vehicle),
  },
  Victims: {
    module: modules.victimWitness,
    table: 'people',
    part: "kind = 'victim'",
    upload: 'UploadVictimFiles',
    own: byMaker(modules.victimWitness),
  },
  Witness: {
    module: modules.victimWitness,
    table: 'people',
    part: "kind = 'witness'",
    upload: 'UploadWitnessFiles',
    own: byMaker(modules.victimWitness),
  },
  Staff: {
    module: modules.staff,
    table: 'users',
    upload: 'UploadStaffFiles',
    own: [
      { column: 'id', needs: [modules.profile, 'edit'] },
      { column: 'added_by', needs: [modules.staff, 'add'] },
    ],
    open: 'profile picture',
  },
  Venue: { module: modules.venuesManager, table: 'venues', upload: 'UploadVenueFiles', open: 'all' },
}

/** Patients have their pictures among those of staff. */
export const picturedPatients: Omit<Pictured, 'upload'> = { module: modules.patients_, table: 'patients' }

interface StoredPicture extends KeptFile {
  id: number
  is_profile: number
}

export interface RecordPicture extends StoredPicture {
  /** By which addresses name it. */
  number: number
}

/** The profile picture first, the others in the order in which they came. */
export function picturesOf(store: Store, kind: PicturedKind, record: number): RecordPicture[] {
  const pictures = store.all<StoredPicture>(
    'SELECT * FROM record_pictures WHERE kind = ? AND record_id = ? ORDER BY is_profile DESC, id',
    [kind, record],
  )
  // Everybody sees the first of a colleague, so no other picture takes that place.
  const first = kind === 'Staff' && !pictures[0]?.is_profile ? 2 : 1
  return pictures.map((picture, index) => ({ ...picture, number: first + index }))
}

/** Adds a picture to a record; one that is chosen for that stands for it from then on. */
export function addPicture(
  store: Store,
  kind: PicturedKind,
  record_id: number,
  { name, media_type, content }: KeptFile,
  isChosen: boolean,
): number {
  const names = picturesOf(store, kind, record_id).map((one) => one.name)
  const of = [kind, record_id]
  if (isChosen) store.run('UPDATE record_pictures SET is_profile = 0 WHERE kind = ? AND record_id = ?', of)
  const picture = { name: unusedName(name, names), media_type, content, is_profile: isChosen }
  return store.insert('record_pictures', { kind, record_id, ...picture })
}

/** How many pictures a record has, as a column of its row: `pictureCount('Vehicle', 'vehicles.id')`. */
export const pictureCount = (kind: PicturedKind, id: string) =>
  `(SELECT count(*) FROM record_pictures WHERE kind = '${kind}' AND record_id = ${id})`

/** The pictures as the details of a record list them. */
export const linkedImages = (store: Store, kind: PicturedKind, record: number, origin: string) =>
  picturesOf(store, kind, record).map(({ id, name, number }) => ({
    imagename: name,
    // Once it is gone its number is that of another, which nobody should take for it.
    imageurl: `${origin}/api/v1/get${kind}Image/${record}/${number}?of=${id}`,
  }))
