/*
 * Fills in the words of earlier messages whose content may hold markup, a portion at a time.
 */
import type { Store } from '../store'
import { findable } from '../data/messages/send'

export const after = ['messages']
export const always = true

const PORTION = 1000

/** Messages written until 2.0 are found by what people read in them, too. */
export function upgrade(store: Store): void {
  // Going on from the last id ends the loop even if a message's words stay null.
  for (let last = 0; ;) {
    const rows = store.all<{ id: number; content: string }>(
      `SELECT id, content FROM messages WHERE id > ? AND words IS NULL AND (content LIKE '%<%' OR content LIKE '%&%')
       ORDER BY id LIMIT ${PORTION}`,
      [last],
    )
    if (!rows.length) return
    for (const { id, content } of rows) store.update('messages', id, findable(content))
    last = rows.at(-1)!.id
  }
}
