import PDFDocument from 'pdfkit'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { Refusal } from '../../refusal'
import { plain } from '../header/feeds'
import { detailsOf, type OwnMessage } from './detail'

/** A document that was sent with a message, as a PDF. */
export function documentOf(store: Store, user: SignedIn, message: OwnMessage, id: unknown) {
  const document = store.one<{ title: string; detail: string }>(
    "SELECT title, detail FROM resources WHERE kind = 'document' AND org_id = ? AND id = ?",
    [user.organisation, Number(id) || 0],
  )
  if (!document || !detailsOf(message).documents?.includes(Number(id))) {
    throw new Refusal(404, 'This document no longer exists.')
  }
  const pdf = new PDFDocument({ size: 'A4', info: { Title: document.title } })
  pdf.fontSize(20).text(document.title).moveDown().fontSize(12).text(plain(document.detail)).end()
  return pdf
}
