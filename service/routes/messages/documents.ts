import { Refusal } from '../../refusal'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { libraryDocument } from '../documents/library'
import { detailsOf, type OwnMessage } from './detail'

/** A document that was sent with a message, as a PDF. */
export async function documentOf(store: Store, user: SignedIn, message: OwnMessage, id: unknown) {
  if (!detailsOf(message).documents?.includes(Number(id))) {
    throw new Refusal(404, 'This document no longer exists.')
  }
  return libraryDocument(store, user, id)
}
