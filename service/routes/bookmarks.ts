/*
 * Switches bookmarks on records and stars on messages. Records share one handler, registered once
 * for each address in the table of kinds, and keep a bookmark as a row that is there or not;
 * messages keep theirs as a mark on the person's own copy. Both handlers run inside receiveForm,
 * work out the wanted state from the request and the present one, and answer with the new state
 * and a fresh count. The right to a record is checked when a bookmark is added, not when it is
 * removed.
 */
import { isOn } from '../../src/core/compare'
import { modules } from '../../src/core/modules'
import { countBookmarks } from '../data/bookmarks'
import { receiveForm } from '../receivedForms'
import { Refusal } from '../refusal'
import { incidentOf, mustSee } from '../rights'
import type { Service } from '../server'
import type { SignedIn } from '../sessions'
import { copyReports } from './messages/detail'

/** The addresses that switch a bookmark, with the kind of record and the module whose readers may have one. */
const kinds = {
  BookmarkIncident: ['incident', modules.incidentReport],
  BookmarkOffender: ['offender', modules.offender],
  BookmarkDocuments: ['document', modules.documentsLibrary],
  BookmarkFaqs: ['faq', modules.faqManager],
  BookmarkNews: ['news', modules.newsManager],
  BookmarkVideos: ['video', modules.videoGalleryManager],
  BookmarkLinks: ['link', modules.linksManager],
} as const

/**
 * The first entries of the pairs above, such as 'incident' or 'faq'. mustRead writes a kind
 * straight into its SQL, so it must stay one of these fixed words and not come from a request.
 */
type Kind = (typeof kinds)[keyof typeof kinds][0]

/** What somebody wants it to be; devices that don't say so want the other state. */
const wanted = ({ message_starred: wish }: Record<string, unknown>, isThere: boolean) =>
  wish === undefined ? !isThere : isOn(wish)

export default function routes(app: Service): void {
  const { store } = app

  for (const [path, [kind, module]] of Object.entries(kinds)) {
    app.post(`/api/v1/${path}`, async (request) =>
      receiveForm(store, request, undefined, () => {
        const { user, input } = request
        const id = Number(input.id) || 0
        // In the order of the table's columns, as the INSERT below names none; the two conditions
        // use the same order.
        const bookmark = [user.id, kind, id]
        const isThere =
          store.count('bookmarks WHERE user_id = ? AND kind = ? AND record_id = ?', bookmark) > 0
        // Without message_starred a bookmark that is there gets removed and a missing one added;
        // with it, the device's wish decides.
        const isWanted = wanted(input, isThere)
        // Nothing to change: this also keeps a second row from being added for the same record.
        if (isWanted === isThere) return switched(user, isThere)
        // Whoever lost the right to a record, or the record itself, still gets rid of the bookmark.
        if (isWanted) {
          // Throws if the person may not read the record, so the row below is not written.
          mustRead(user, kind, module, id)
          store.run('INSERT INTO bookmarks VALUES (?, ?, ?)', bookmark)
        } else store.run('DELETE FROM bookmarks WHERE user_id = ? AND kind = ? AND record_id = ?', bookmark)
        return switched(user, isWanted)
      }),
    )
  }

  app.post('/api/v1/BookmarkMessage', async (request) =>
    receiveForm(store, request, undefined, () => {
      const { user, input } = request
      const copy = [user.id, Number(input.id) || 0]
      copyReports(store, user, [copy[1]])
      const known = store.one<{ starred: number }>(
        'SELECT starred FROM message_copies WHERE user_id = ? AND message_id = ?',
        copy,
      )
      // The lookup is bound to the person, so a message of which they have no copy is gone as far
      // as they are concerned.
      if (!known) throw new Refusal(404, 'This message no longer exists.')
      // The present state is a column here, so it can be written again unchanged without harm.
      const isWanted = wanted(input, known.starred === 1)
      store.run('UPDATE message_copies SET starred = ? WHERE user_id = ? AND message_id = ?', [
        Number(isWanted),
        ...copy,
      ])
      return switched(user, isWanted)
    }),
  )

  function mustRead(user: SignedIn, kind: Kind, module: number, id: number): void {
    // Incidents have rules of their own, by category and venue, which a general right to the
    // module would not cover.
    if (kind === 'incident') return mustSee(store, user, incidentOf(store, user, id))
    user.must(module, 'view')
    // Offenders have their own table, where '1' stands in as a condition that holds for all rows.
    // The other kinds share resources: for 'faq' the test ends in kind = 'faq', so the id of a
    // news item doesn't pass for one.
    const [table, ofKind] = kind === 'offender' ? ['offenders', '1'] : ['resources', `kind = '${kind}'`]
    if (
      !store.one(`SELECT id FROM ${table} WHERE id = ? AND org_id = ? AND ${ofKind}`, [id, user.organisation])
    ) {
      throw new Refusal(404, 'This no longer exists.')
    }
  }

  // Called after the change is written, since it counts the bookmarks anew. The text goes out
  // under two names.
  function switched(user: SignedIn, bookmarked: boolean) {
    const value = bookmarked ? 'Added to your bookmarks.' : 'Removed from your bookmarks.'
    return {
      data: {
        message_starred: Number(bookmarked),
        bookmark_data: countBookmarks(store, user.id),
        value,
        bookmarkmessage: value,
      },
    }
  }
}
