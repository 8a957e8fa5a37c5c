/*
 * Keeps a record of sessions by person and token, and invents three finished ones for everybody
 * with a password. The town comes from the profile, so the staff have to be complete before
 * firstData runs.
 */
import { Chance } from '../invented'
import type { Store } from '../store'

export const after = ['staff']
export const onlyNew = true

export const schema = `
  -- When people signed in and out, and where.
  CREATE TABLE IF NOT EXISTS sign_ins (
    id INTEGER PRIMARY KEY,
    -- Of its session.
    token TEXT,
    user_id INTEGER NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    started TEXT NOT NULL DEFAULT (datetime('now', 'localtime')),
    ended TEXT,
    device TEXT NOT NULL DEFAULT '',
    ip TEXT NOT NULL DEFAULT '',
    place TEXT NOT NULL DEFAULT ''
  );
  CREATE INDEX IF NOT EXISTS sign_ins_by_user ON sign_ins (user_id, started);
  CREATE INDEX IF NOT EXISTS sign_ins_by_token ON sign_ins (token);
`

/** The last shifts of those who can sign in. */
export function firstData(store: Store): void {
  const chance = new Chance('sign-ins')
  const people = store.all<{ id: number; town: string }>(
    `SELECT id, coalesce(profile ->> 'town_usr', '') AS town FROM users WHERE password IS NOT NULL`,
  )
  for (const { id, town } of people) {
    // The oldest day goes first, so that ids rise with time for each person.
    for (const day of [3, 2, 1]) {
      // SQLite applies the modifiers from left to right: midnight, back some days, then on to the
      // hour and minute. With a day of 2 and a draw of 25 somebody signed in at 07:25 the day
      // before yesterday. The values below have to keep the order of the question marks.
      store.run(
        `INSERT INTO sign_ins (user_id, started, ended, device, ip, place) VALUES (?,
           datetime('now', 'localtime', 'start of day', ?, '+7 hours', ?),
           datetime('now', 'localtime', 'start of day', ?, '+16 hours', ?), ?, ?, ?)`,
        [
          ...[id, `-${day} days`, `+${chance.below(50)} minutes`, `-${day} days`],
          ...[`+${chance.below(50)} minutes`, chance.of(['Android device', 'Windows computer'])],
          ...[`192.0.2.${1 + chance.below(200)}`, town],
        ],
      )
    }
  }
}
