/*
 * Collects what the library of the user's organisation holds on the category of an incident:
 * documents, questions, links and videos. One query serves the four kinds. It runs for a kind when
 * the user may view the module of that kind, and a function per kind then shapes the rows.
 */
import { shownDate } from '../../../src/core/dates'
import { modules } from '../../../src/core/modules'
import type { StoredIncident } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { plain } from '../../texts'

interface Resource {
  id: number
  title: string
  detail: string
  url: string
  added: string
  /**
   * '1' or '0' as text, since bookmarked casts the result of EXISTS.
   */
  bookmark: string
}

/** Whether somebody has a resource among their bookmarks, as pages read it. */
export const bookmarked = `CAST(EXISTS (
  SELECT 1 FROM bookmarks WHERE user_id = ? AND bookmarks.kind = resources.kind AND record_id = resources.id
) AS TEXT)`

/** What the organisation's library has about incidents of this category, as far as somebody may look into it. */
export function resourcesOf(store: Store, user: SignedIn, incident: StoredIncident, origin: string) {
  // The values follow the question marks as they stand in the SQL: the one inside bookmarked comes
  // first, hence user.id before the category. Without the right to view, the result is undefined
  // and not an empty list, so JSON leaves the field out altogether.
  const about = <Shown>(
    kind: string,
    module: number,
    show: (resource: Resource) => Shown,
  ): Shown[] | undefined =>
    user.may(module, 'view')
      ? store
          .all<Resource>(
            `SELECT resources.*, ${bookmarked} AS bookmark
             FROM resource_subjects JOIN resources ON resources.id = resource_id
             WHERE resource_subjects.category_id = ? AND resources.kind = ? AND org_id = ? ORDER BY title`,
            [user.id, incident.category_id, kind, user.organisation],
          )
          .map(show)
      : undefined
  return {
    linked_documents_: about('document', modules.documentsLibrary, ({ id, title, added, bookmark }) => ({
      id,
      title,
      bookmark,
      url: `${origin}/api/v1/getDocument/${id}`,
      file_dwn: `${title}.pdf`,
      date_label: 'Added',
      date: shownDate(added),
    })),
    linked_faqs_: about('faq', modules.faqManager, ({ id, title, detail, added, bookmark }) => ({
      id,
      title,
      bookmark,
      detail: plain(detail),
      label: 'Added',
      date: shownDate(added),
    })),
    linked_usefulllinks_: about('link', modules.linksManager, ({ id, title, url, added, bookmark }) => ({
      id,
      title_lks: title,
      url_lks: url,
      bookmark,
      label: 'Added',
      dateadded_lks: shownDate(added),
    })),
    linked_video_: about('video', modules.videoGalleryManager, ({ id, title, added, bookmark }) => ({
      id,
      title,
      bookmark,
      date_label: 'Added',
      date: shownDate(added),
    })),
  }
}
