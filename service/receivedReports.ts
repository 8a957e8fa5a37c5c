import type { SignedIn } from './sessions'
import type { Store } from './store'
import { sentTime } from './times'

/** One writing of something that a device created or changed under an id of its own. */
interface Writing {
  /** The module of the record that it becomes. */
  module: number
  temporaryId: number | string
  /** "2027-01-31 09:05:00" by the device's clock, and later with each writing of the same thing. */
  writtenAt?: string
  /** What it says, where later writings are to change only what they say otherwise. */
  sent?: object
}

/** What the service has of a thing that it received before. */
export interface Received {
  record_id: number
  writtenAt: string
  /** By the service's clock. */
  filedAt: string
  /** As JSON; nothing where it was received until 2.0. */
  sent?: string | null
}

/** What became of something that somebody's device sent under an id of its own; it may not have heard of that. */
export function receivedAs(
  store: Store,
  user: SignedIn,
  module: number,
  temporaryId: number | string,
): Received | undefined {
  return store.one<Received>(
    `SELECT record_id, written AS writtenAt, filed AS filedAt, sent FROM received
     WHERE user_id = ? AND module = ? AND temporary_id = ?`,
    [user.id, module, String(temporaryId)],
  )
}

/**
 * Files what a device sent, and answers the id of its record. Devices send again until they hear an answer, so a
 * writing that is here already, or an older one that comes late, changes nothing: others may have worked on the record
 * since.
 */
export function receiveOnce(
  store: Store,
  user: SignedIn,
  writing: Writing,
  file: (earlier?: Received) => { id: number; filedAt?: string },
): number {
  const { module, temporaryId, writtenAt = '', sent } = writing
  const earlier = receivedAs(store, user, module, temporaryId)
  if (earlier && writtenAt && writtenAt <= earlier.writtenAt) return earlier.record_id
  const { id, filedAt = sentTime(new Date()) } = file(earlier)
  store.run(
    `INSERT OR REPLACE INTO received (user_id, module, temporary_id, record_id, written, filed, sent)
     VALUES (?, ?, ?, ?, ?, ?, ?)`,
    [user.id, module, String(temporaryId), id, writtenAt, filedAt, sent ? JSON.stringify(sent) : null],
  )
  return id
}
