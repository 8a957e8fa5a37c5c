/*
 * Hands out, receives and deletes the pictures of records. Viewing and uploading have one address
 * for each kind in `pictured`, while deleting takes the kind from its address. All three rely on
 * `recordOf`, which finds the record in the person's organisation and decides whether they may
 * view or edit its pictures.
 */
import { isOn } from '../../src/core/compare'
import { isPatient } from '../../src/shared/directory/patients'
import {
  addPicture,
  pictured,
  picturedPatients,
  picturesOf,
  type PicturedKind,
  type RecordPicture,
} from '../data/recordPictures'
import { everything } from '../clauses'
import { drawnFace, isFace } from '../data/pictures/faces'
import { filesIn, receiveFile } from '../receivedForms'
import { Refusal } from '../refusal'
import { dropReplaced } from '../replaced'
import { visibleVenues } from '../rights'
import type { Asked, Service, With } from '../server'
import type { SignedIn } from '../sessions'
import { dropUpload, handOutPicture, keepPicture, type KeptFile } from '../uploads'

type WithPicture = With<'kind' | 'id' | 'picture'>

/** The picture that somebody asks for. Numbers shift with every one that goes, so what names it counts before them. */
const meant = (pictures: RecordPicture[], { of: id, Imagename: name }: Asked['input'], number: number) =>
  pictures.find((one) => (id ? one.id === Number(id) : name ? one.name === name : one.number === number))

/** The pictures of records of all kinds. */
export default function routes(app: Service): void {
  const { store, files: folder } = app

  for (const kind of Object.keys(pictured) as PicturedKind[]) {
    app.get<WithPicture>(`/api/v1/get${kind}Image/:id/:picture`, async ({ user, params, input }, reply) => {
      const asked = params.picture === 'profile_pic' ? 1 : Number(params.picture)
      // The picture is sought before the check because the check depends on which one it is.
      // Nothing is sent until `recordOf` has passed.
      const picture = meant(picturesOf(store, kind, Number(params.id)), input, asked)
      // The number of the picture found counts, not the one in the address: if that says 1 but
      // `of` names the third picture, 3 is checked, and an open profile picture doesn't cover it.
      recordOf(user, kind, params.id, 'view', picture?.number ?? asked)
      // A record without this picture gives an empty answer; a record that doesn't exist was
      // refused above.
      if (!picture) return reply.code(204).send()
      return isFace(picture.content)
        ? reply.type(picture.media_type).send(drawnFace(picture.content))
        : handOutPicture(reply, folder, picture)
    })

    app.post<WithPicture>(`/api/v1/${pictured[kind].upload}/:id`, async (request) => {
      const record = recordOf(request.user, kind, request.params.id, 'edit')
      const file = await request.file()
      if (!file?.filename) throw new Refusal(422, 'There is no picture.')
      const field = (name: string) => (file.fields[name] as { value?: unknown } | undefined)?.value
      // Collected while the new picture is stored, but their files go only after `receiveFile` has
      // succeeded. If it throws, the old files are still there.
      const replaced: KeptFile[] = []
      const add = (kept: KeptFile) => {
        const keys = filesIn({ taken_out: field('taken_out') }, 'taken_out')
        if (keys) replaced.push(...dropReplaced(store, request.user, [kind, record], keys))
        return addPicture(store, kind, record, kept, isOn(field('isProfileImage')))
      }
      const answer = await receiveFile(app, request, 'record_pictures', file, add, keepPicture)
      for (const picture of replaced) dropUpload(folder, picture)
      return answer
    })
  }

  app.get<WithPicture>('/api/v1/delete_images/:kind/:id/:picture', async ({ user, params, input }) => {
    // The kind comes from the address, so only the object's own keys count, not inherited ones
    // such as `constructor`.
    if (!Object.hasOwn(pictured, params.kind)) throw new Refusal(404, 'There are no such pictures.')
    const kind = params.kind as PicturedKind
    // The argument is evaluated first, so the right to edit is checked before the pictures are
    // read.
    const pictures = picturesOf(store, kind, recordOf(user, kind, params.id, 'edit'))
    const picture = meant(pictures, input, Number(params.picture))
    // Whoever deletes it twice has what they wanted.
    if (picture) drop(picture)
    return { data: true }
  })

  function drop(picture: RecordPicture): void {
    // The row goes before the file: a failure in between leaves an unused file, not a row that
    // points to nothing.
    store.run('DELETE FROM record_pictures WHERE id = ?', [picture.id])
    dropUpload(folder, picture)
  }

  /** The record whose pictures, or one of them, somebody may see or change. */
  function recordOf(
    user: SignedIn,
    kind: PicturedKind,
    id: unknown,
    action: 'view' | 'edit',
    picture?: number,
  ): number {
    // Patients share the kind `Staff` but have a place of their own, told apart by their number.
    const place = kind === 'Staff' && isPatient(Number(id)) ? picturedPatients : pictured[kind]
    const { module, table, part = '1', own = [], open } = place
    const seen = kind === 'Venue' ? visibleVenues(store, user) : everything
    // Puts the owner columns into one array in the order of `own`, so that both can be matched by
    // index below. Table, columns and `part` come from the definitions, and only values are bound.
    const record = store.one<{ id: number; owners: string }>(
      `SELECT id, json_array(${own.map(({ column }) => column).join()}) AS owners FROM ${table}
       WHERE id = ? AND org_id = ? AND ${part} AND ${seen.sql}`,
      [Number(id) || 0, user.organisation, ...seen.values],
    )
    if (!record) throw new Refusal(404, 'This record no longer exists.')
    const owners = JSON.parse(record.owners) as (number | null)[]
    // Being the owner isn't enough without the right that goes with that column. With owners `[7,
    // null]`, user 7 needs the first entry's right.
    const isOwn = own.some(({ needs }, place) => owners[place] === user.id && user.may(...needs))
    const isOpen = open === 'all' || (open === 'profile picture' && picture === 1)
    const isSelf = kind === 'Staff' && record.id === user.id
    // Owners may view and edit. Open pictures and one's own staff picture can be viewed without
    // the module's right, but editing them still requires it.
    if (!isOwn && !(action === 'view' && (isOpen || isSelf))) user.must(module, action)
    return record.id
  }
}
