import { picturesOf, type PicturedKind } from './data/recordPictures'
import { keyFor } from './formKeys'
import type { SignedIn } from './sessions'
import type { Store } from './store'
import type { KeptFile } from './uploads'

/** A picture that came with a report is known by the key under which its form would have sent it, too. */
export function notePicture(
  store: Store,
  user: SignedIn,
  picture: number,
  key: string,
  record: number,
): void {
  store.run(
    `INSERT OR IGNORE INTO receipts (user_id, form_key, fingerprint, sent, table_name, record_id, columns)
     VALUES (?, ?, '', 0, 'record_pictures', ?, '{}')`,
    [user.id, keyFor(key, record), picture],
  )
}

/**
 * Takes the picture out of a record that stands for it, if it came under one of these keys: another takes its place. One
 * that is still on its way finds a receipt for nothing. Answers what is gone.
 */
export function dropReplaced(
  store: Store,
  user: SignedIn,
  [kind, record]: [PicturedKind, number],
  keys: string[],
): KeptFile[] {
  const receipts = JSON.stringify(keys.map((key) => keyFor(key, record)))
  const came = `receipts WHERE table_name = 'record_pictures' AND record_id = ?
    AND form_key IN (SELECT value FROM json_each(?))`
  const gone = picturesOf(store, kind, record)
    .slice(0, 1)
    .filter(({ id }) => store.count(came, [id, receipts]))
  for (const { id } of gone) store.run('DELETE FROM record_pictures WHERE id = ?', [id])
  store.run(
    `INSERT OR IGNORE INTO receipts (user_id, form_key, fingerprint, sent, columns)
     SELECT ?, value, '', 0, '{}' FROM json_each(?)`,
    [user.id, receipts],
  )
  return gone
}

/** Whether another has taken the place of a picture that comes only now. */
export const isReplaced = (store: Store, user: SignedIn, key: string, record: number | string) =>
  store.count('receipts WHERE user_id = ? AND form_key = ? AND table_name IS NULL', [
    user.id,
    keyFor(key, record),
  ]) > 0
