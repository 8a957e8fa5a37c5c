/*
 * Serves the organisation's library from one table of resources told apart by kind. A loop
 * registers one list route per kind with shared filters and paging, while the details of
 * questions, news and videos go through a common lookup that checks kind, organisation and right.
 * Lists and details hand out full addresses of further routes for files, and the document and
 * video routes check the right again when such an address is opened.
 */
import { fileURLToPath } from 'node:url'
import { shownDate } from '../../src/core/dates'
import { modules } from '../../src/core/modules'
import { withWords } from '../clauses'
import { resourceCategories } from '../data/fixed/choices'
import { nothingFound, Refusal } from '../refusal'
import { all, among, registerPage, venuesAt, type Search } from '../registers'
import { ofOrganisation } from '../rights'
import { originOf, type Asked, type Service, type With } from '../server'
import type { SignedIn } from '../sessions'
import { plain } from '../texts'
import { handOut } from '../uploads'
import { libraryDocument } from './documents/library'
import { bookmarked } from './incidentChanges/resources'

/**
 * Resolved from the place of this module, so the working directory of the process does not matter.
 */
const films = fileURLToPath(new URL('../data/videos/', import.meta.url))

type Kind = keyof typeof resourceCategories

/**
 * The list routes are built from this table, and its type demands an entry for each kind of
 * resource category.
 */
const kinds: Record<Kind, { module: number; list: string; gone: string }> = {
  document: {
    module: modules.documentsLibrary,
    list: 'list-documents',
    gone: 'This document no longer exists.',
  },
  faq: { module: modules.faqManager, list: 'list-faqs', gone: 'This question no longer exists.' },
  link: { module: modules.linksManager, list: 'list-links', gone: 'This link no longer exists.' },
  news: { module: modules.newsManager, list: 'list-news', gone: 'These news no longer exist.' },
  video: { module: modules.videoGalleryManager, list: 'list-videos', gone: 'This video no longer exists.' },
}

interface Resource {
  id: number
  category_id: number
  title: string
  detail: string
  url: string
  image: string
  added: string
  venue: string | null
  bookmark: string
}

/**
 * The user's id is written into the text in place of the placeholder, so the select brings no
 * values of its own and those of the conditions keep their order. Number() keeps anything but a
 * number out of the SQL.
 */
const columns = (user: SignedIn) => `id, category_id, title, detail, url, image, added,
  (SELECT name FROM venues WHERE id = venue_id) AS venue, ${bookmarked.replace('?', String(Number(user.id)))} AS bookmark`

const places = ['country', 'region', 'zone', 'venue', 'sector', 'organisation']

/** The places of a filter. Those that somebody chose have the kind in front; without any, those they begin with count. */
function placesIn(kind: Kind, input: Search): Search {
  // One filter with the kind in front is enough to drop all bare ones: document-venue=4 with
  // venue=9 gives only venue 4.
  const chosen = places.filter((place) => input[`${kind}-${place}`] !== undefined)
  return chosen.length ? Object.fromEntries(chosen.map((place) => [place, input[`${kind}-${place}`]])) : input
}

/** What the organisation has for everybody to look up: documents, questions with answers, links, news and videos. */
export default function routes(app: Service): void {
  const { store } = app

  function resourceOf(user: SignedIn, kind: Kind, id: string): Resource {
    // The kind is part of the condition, so the id of a news item asked for as a question is not
    // found. An id that is no number becomes 0 instead of NaN.
    const resource = store.one<Resource>(
      `SELECT ${columns(user)} FROM resources WHERE kind = ? AND org_id = ? AND id = ?`,
      [kind, user.organisation, Number(id) || 0],
    )
    if (!resource) throw new Refusal(404, kinds[kind].gone)
    user.must(kinds[kind].module, 'view')
    return resource
  }

  // Category ids count from 1 and the names from 0, so id 1 takes names[0], and an id past the end
  // gives an empty name. Markup goes before the cut to 200 characters, so no tag is cut in half.
  function listed(request: Asked, kind: Kind, resource: Resource) {
    const { id, title, detail, url, added, venue, bookmark, category_id } = resource
    return {
      id,
      title,
      bookmark,
      venue,
      category: resourceCategories[kind].names[category_id - 1] ?? '',
      date: shownDate(added),
      text: plain(detail).slice(0, 200),
      ...(kind === 'document' && {
        file_dwn: `${title}.pdf`,
        url: `${originOf(request)}/api/v1/getDocument/${id}`,
      }),
      ...(kind === 'link' && { url_lks: url }),
    }
  }

  for (const [kind, { module, list }] of Object.entries(kinds) as [Kind, (typeof kinds)[Kind]][]) {
    app.get(`/api/v1/${list}`, async (request, reply) => {
      const { user, input } = request
      user.must(module, 'view')
      // The condition on venues is nested in a subquery below, and its values must travel with it
      // to stay in line with the placeholders.
      const there = all(venuesAt(placesIn(kind, input)))
      const { data, ...page } = registerPage<Resource>(store, request, {
        table: 'resources',
        select: columns(user),
        where: all(
          ofOrganisation(user),
          { sql: 'kind = ?', values: [kind] },
          among('category_id', input['category-id']),
          withWords(input['search-text'], ['title', 'detail']),
          // What is about no venue is for all of them.
          {
            sql: `(venue_id IS NULL OR venue_id IN (SELECT id FROM venues WHERE ${there.sql}))`,
            values: there.values,
          },
        ),
        newest: 'added',
      })
      // An empty result is answered with status 404, not with an empty list.
      if (!page.total) return reply.status(404).send(nothingFound)
      return { data: data.map((resource) => listed(request, kind, resource)), ...page }
    })
  }

  app.get<With<'id'>>('/api/v1/getDocument/:id', async ({ user, params }, reply) => {
    user.must(modules.documentsLibrary, 'view')
    return reply.type('application/pdf').send(await libraryDocument(store, user, params.id))
  })

  // The literal types let each kind serve both as part of the address and as a key of the lookup.
  for (const kind of ['faq', 'news'] as const) {
    app.get<With<'id'>>(`/api/v1/get-${kind}-detail/:id`, async (request) => {
      const { title, detail, image, added, bookmark } = resourceOf(request.user, kind, request.params.id)
      // Pictures are stored by bare name: src="pictures/cameras" gains the origin in front and
      // .svg behind. The lookbehind leaves the src attribute itself in place, and an empty image
      // stays empty.
      const picture = (name: string) => `${originOf(request)}/api/v1/pictures/${name}.svg`
      return {
        title,
        detail: detail.replace(/(?<=src=")pictures\/(\w+)/g, (_address, name: string) => picture(name)),
        image: image && picture(image),
        date: shownDate(added),
        bookmark,
      }
    })
  }

  /** Where a video lies: all are files of the library. */
  const FILE = 1

  app.get<With<'id'>>('/api/v1/get-video-detail/:id', async (request) => {
    const { id, title, detail, bookmark } = resourceOf(request.user, 'video', request.params.id)
    const download_url = `${originOf(request)}/api/v1/getVideo/${id}`
    return { type: 'video/webm', title, source: FILE, detail, bookmark, download_url }
  })
  // The lookup runs again here, so knowing the address is not enough without the right to view
  // videos.
  app.get<With<'id'>>('/api/v1/getVideo/:id', async ({ user, params }, reply) => {
    const { title, url } = resourceOf(user, 'video', params.id)
    if (!url) throw new Refusal(404, 'File not found.')
    // The url column holds the name of the stored file, while the download is named after the
    // title.
    return handOut(reply, films, { name: `${title}.webm`, media_type: 'video/webm', content: url })
  })
}
