import { fileURLToPath } from 'node:url'
import { modules } from '../../src/core/modules'
import { Refusal } from '../refusal'
import { originOf, type Service, type With } from '../server'
import type { SignedIn } from '../sessions'
import { handOut } from '../uploads'
import { libraryDocument } from './documents/library'
import { bookmarked } from './incidentChanges/resources'

const films = fileURLToPath(new URL('../data/videos/', import.meta.url))

interface Video {
  id: number
  title: string
  detail: string
  url: string
  bookmark: string
}

/** Documents and videos of the organisation's library. */
export default function routes(app: Service): void {
  const { store } = app

  app.get<With<'id'>>('/api/v1/getDocument/:id', async ({ user, params }, reply) => {
    user.must(modules.documentsLibrary, 'view')
    return reply.type('application/pdf').send(await libraryDocument(store, user, params.id))
  })

  function videoOf(user: SignedIn, id: string): Video {
    const video = store.one<Video>(
      `SELECT id, title, detail, url, ${bookmarked} AS bookmark
       FROM resources WHERE kind = 'video' AND url <> '' AND org_id = ? AND id = ?`,
      [user.id, user.organisation, Number(id) || 0],
    )
    if (!video) throw new Refusal(404, 'This video no longer exists.')
    user.must(modules.videoGalleryManager, 'view')
    return video
  }

  app.get<With<'id'>>('/api/v1/get-video-detail/:id', async (request) => {
    const { id, title, detail, bookmark } = videoOf(request.user, request.params.id)
    const download_url = `${originOf(request)}/api/v1/getVideo/${id}`
    return { data: { type: 'video/webm', title, source: '', detail, bookmark, download_url } }
  })
  app.get<With<'id'>>('/api/v1/getVideo/:id', async ({ user, params }, reply) => {
    const { title, url } = videoOf(user, params.id)
    return handOut(reply, films, { name: `${title}.webm`, media_type: 'video/webm', content: url })
  })
}
