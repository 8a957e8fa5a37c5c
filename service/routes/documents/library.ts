/*
 * Prints one written document of an organisation's library as a PDF: reads its row, refuses with a
 * 404 when there is nothing to print, and otherwise lays out head, title, date and plain text.
 */
import { shownDate } from '../../../src/core/dates'
import { Paper } from '../../pdf/paper'
import { Refusal } from '../../refusal'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { plain } from '../../texts'

/** A document of the organisation's library as a PDF. */
export async function libraryDocument(store: Store, user: SignedIn, id: unknown): Promise<Buffer> {
  // The organisation comes from the session, so the id of another organisation's document finds no
  // row. An id such as "abc" gives NaN and is looked up as 0.
  const document = store.one<{ title: string; detail: string; added: string; organisation: string }>(
    `SELECT title, detail, added, organisations.name AS organisation FROM resources
     JOIN organisations ON organisations.id = org_id WHERE kind = 'document' AND org_id = ? AND resources.id = ?`,
    [user.organisation, Number(id) || 0],
  )
  if (!document) throw new Refusal(404, 'This document no longer exists.')
  const { title, detail, added, organisation } = document
  if (!detail) throw new Refusal(404, 'File not found.')
  const paper = new Paper(title, organisation, `${organisation} · ${title}`)
  paper.head(organisation, 'Document')
  paper.title(title, shownDate(added))
  paper.paragraph(plain(detail))
  return paper.finish()
}
