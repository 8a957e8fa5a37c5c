import type { MultipartFile } from '@fastify/multipart'
import { isOn } from '../../src/core/compare'
import { pictured, picturesOf, type PicturedKind, type RecordPicture } from '../data/recordPictures'
import { drawnFace, isFace } from '../data/pictures/faces'
import { madeByForm, receiveForm } from '../received'
import { Refusal } from '../refusal'
import type { Asked, Service, With } from '../server'
import type { SignedIn } from '../sessions'
import { dropUpload, handOut, keepPicture, unusedName } from '../uploads'

type WithPicture = With<'kind' | 'id' | 'picture'>

/** The pictures of records of all kinds. */
export default function routes(app: Service): void {
  const { store, files: folder } = app

  for (const kind of Object.keys(pictured) as PicturedKind[]) {
    app.get<WithPicture>(`/api/v1/get${kind}Image/:id/:picture`, async ({ user, params }, reply) => {
      const pictures = picturesOf(store, kind, recordOf(user, kind, params.id, 'view'))
      const picture = pictures[params.picture === 'profile_pic' ? 0 : Number(params.picture) - 1]
      if (!picture) return reply.code(204).send()
      return isFace(picture.content)
        ? reply.type(picture.media_type).send(drawnFace(picture.content))
        : handOut(reply, folder, picture)
    })

    app.post<WithPicture>(`/api/v1/${pictured[kind].upload}/:id`, async (request) => {
      const record = recordOf(request.user, kind, request.params.id, 'edit')
      const file = await request.file()
      if (!file?.filename) throw new Refusal(422, 'There is no picture.')
      await addPicture(request, kind, record, file)
      return { data: true }
    })
  }

  app.get<WithPicture>('/api/v1/delete_images/:kind/:id/:picture', async ({ user, params, input }) => {
    if (!Object.hasOwn(pictured, params.kind)) throw new Refusal(404, 'There are no such pictures.')
    const kind = params.kind as PicturedKind
    const pictures = picturesOf(store, kind, recordOf(user, kind, params.id, 'edit'))
    // Numbers shift with every picture that goes, so the name counts wherever there is one.
    const picture = input.Imagename
      ? pictures.find(({ name }) => name === input.Imagename)
      : pictures[Number(params.picture) - 1]
    // Whoever deletes it twice has what they wanted.
    if (picture) drop(picture)
    return { data: true }
  })

  async function addPicture(asked: Asked, kind: PicturedKind, record: number, file: MultipartFile) {
    const kept = await keepPicture(folder, file)
    const isProfile = isOn((file.fields.isProfileImage as { value?: unknown } | undefined)?.value)
    const owner = [kind, record]
    const { value: form_key } = (file.fields.form_key ?? {}) as { value?: unknown }
    if (madeByForm(store, asked.user, { form_key })) return dropUpload(folder, kept)
    const about = { user: asked.user, url: asked.url, input: { form_key } } as unknown as Asked
    receiveForm(store, about, 'record_pictures', () => {
      const names = picturesOf(store, kind, record).map(({ name }) => name)
      if (isProfile) {
        store.run('UPDATE record_pictures SET is_profile = 0 WHERE kind = ? AND record_id = ?', owner)
      }
      return store.insert('record_pictures', {
        kind,
        record_id: record,
        ...kept,
        name: unusedName(kept.name, names),
        is_profile: isProfile,
      })
    })
  }

  function drop(picture: RecordPicture): void {
    store.run('DELETE FROM record_pictures WHERE id = ?', [picture.id])
    dropUpload(folder, picture)
  }

  /** The record whose pictures somebody may see or change. */
  function recordOf(user: SignedIn, kind: PicturedKind, id: unknown, action: 'view' | 'edit'): number {
    const { module, table, part = '1', own, open } = pictured[kind]
    const record = store.one<{ id: number; owner: number | null }>(
      `SELECT id, ${own?.column ?? 'NULL'} AS owner FROM ${table} WHERE id = ? AND org_id = ? AND ${part}`,
      [Number(id) || 0, user.organisation],
    )
    if (!record) throw new Refusal(404, 'This record no longer exists.')
    const isOwn = own && record.owner === user.id && user.may(...own.needs)
    if (!isOwn && !(open && action === 'view')) user.must(module, action)
    return record.id
  }
}
