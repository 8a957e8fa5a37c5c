/*
 * Sets up the tables for messages, for each person's copies and for attached files, and fills the
 * first two with invented messages. In firstData a writer for each organisation sends alerts,
 * notices, mails and remarks dated over about 17 days; then come reminders of tasks, entries for
 * reports and a few messages that one manager has to confirm or answer. Entries for reports get no
 * copies, and both firstData and grow add them only for incidents that have none.
 */
import { modules } from '../../src/core/modules'
import { Chance } from '../invented'
import type { Store } from '../store'
import { sentTime } from '../times'
import { taskStatus } from './fixed/choices'
import { tellOfReportsSince } from './messages/report'
import { isAlert, sendMessage } from './messages/send'
import { writer } from './messages/write'
import { PELLMOOR, TARNBROOK } from './organisation'

/**
 * The writer only picks from what is stored. Without vehicles or documents it raises no error but
 * leaves them out of the messages.
 */
export const after = ['offenders', 'vehicles', 'staff', 'tasks', 'people', 'resources']

/**
 * A table that exists keeps its old CHECK, which SQLite cannot alter, so the stored text of the
 * table is rewritten. This can run repeatedly: once 'report' follows 'comms', the text to replace
 * is no longer found. RESET also makes SQLite read the schema again.
 */
export const schema = `
  CREATE TABLE IF NOT EXISTS messages (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    -- Alerts are shown as flashes, notifications as threat alerts.
    type TEXT NOT NULL CHECK (type IN ('inmail', 'alert', 'notification', 'comms', 'report')),
    sender_id INTEGER NOT NULL REFERENCES users (id),
    -- Local time. A message with a time to come is not there yet.
    date TEXT NOT NULL,
    subject TEXT NOT NULL DEFAULT '',
    content TEXT NOT NULL DEFAULT '',
    -- What people read of the content, where it has markup.
    words TEXT,
    is_draft INTEGER NOT NULL DEFAULT 0,
    is_confirm_mandatory INTEGER NOT NULL DEFAULT 0,
    -- The record that it is about.
    module INTEGER,
    record_id INTEGER,
    -- What only the message's own page shows, by the names of its fields there.
    details TEXT NOT NULL DEFAULT '{}'
  );
  -- Until 2.0 there were no messages about reports.
  PRAGMA writable_schema = ON;
  UPDATE sqlite_schema SET sql = replace(sql, '''notification'', ''comms'')', '''notification'', ''comms'', ''report'')')
    WHERE name = 'messages';
  PRAGMA writable_schema = RESET;
  CREATE INDEX IF NOT EXISTS messages_by_date ON messages (date);
  CREATE INDEX IF NOT EXISTS messages_by_sender ON messages (sender_id, date);
  CREATE INDEX IF NOT EXISTS messages_of_incidents ON messages (record_id) WHERE type = 'report';
  CREATE INDEX IF NOT EXISTS alerts_of_records ON messages (record_id) WHERE ${isAlert};
  -- Everybody has a copy of their own, the sender too. What tells of an incident is read without one.
  CREATE TABLE IF NOT EXISTS message_copies (
    user_id INTEGER NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    message_id INTEGER NOT NULL REFERENCES messages (id) ON DELETE CASCADE,
    role TEXT NOT NULL CHECK (role IN ('from', 'to', 'cc', 'bcc')),
    -- Among those it was written to.
    place INTEGER NOT NULL DEFAULT 0,
    read INTEGER NOT NULL DEFAULT 0,
    confirmed INTEGER NOT NULL DEFAULT 0,
    -- The title of the button that it was answered with.
    answer TEXT,
    starred INTEGER NOT NULL DEFAULT 0,
    deleted INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (user_id, message_id)
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS message_copies_by_message ON message_copies (message_id);
  -- What was attached; the content lies in the folder of files.
  CREATE TABLE IF NOT EXISTS message_files (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    message_id INTEGER NOT NULL REFERENCES messages (id) ON DELETE CASCADE,
    name TEXT NOT NULL,
    media_type TEXT NOT NULL,
    content TEXT NOT NULL,
    -- Its sender no longer wants it there.
    taken_out INTEGER NOT NULL DEFAULT 0
  );
  CREATE INDEX IF NOT EXISTS message_files_by_message ON message_files (message_id);
`

/**
 * The schema above has these columns too, but CREATE TABLE IF NOT EXISTS would not add them to an
 * older table. SQLite accepts a new NOT NULL column only with a default.
 */
export const added = {
  messages: { words: 'TEXT' },
  message_files: { taken_out: 'INTEGER NOT NULL DEFAULT 0' },
  message_copies: { answer: 'TEXT', place: 'INTEGER NOT NULL DEFAULT 0' },
}

const HOUR = 3_600_000

export function firstData(store: Store): void {
  for (const organisation of [PELLMOOR, TARNBROOK]) {
    const chance = new Chance(`messages of ${organisation}`)
    const write = writer(store, organisation, chance)
    // Adds a part of an hour, so that times do not all fall on the same minute: 9 hours and a draw
    // of 30 give 9.5 hours ago.
    const before = (hours: number) => sentTime(new Date(Date.now() - (hours + chance.below(60) / 60) * HOUR))

    // Steps of at least 20 hours down from 400 give 20 alerts at most.
    for (let hours = 400; hours > 3; hours -= 20 + chance.below(30)) write.alert(before(hours))
    // The update below marks notifications older than 3 days as read, so of these only the one
    // from 190 hours ago is.
    for (const hours of [190, 70, 9]) write.notice(before(hours))
    for (const person of write.staff) {
      for (let hours = 380; hours > 2; hours -= 10 + chance.below(40)) write.mail(before(hours), person)
      // Comes after the mail, because a remark links one of the reader's mails from before its own
      // date.
      for (const hours of [100, 20]) write.remark(before(hours), person)
    }
  }
  remindOfTasks(store)
  tellOfReportsSince(store, '-21 days')
  // Everybody is behind by a few days.
  store.run(
    `UPDATE message_copies SET read = 1 WHERE message_id IN
       (SELECT id FROM messages WHERE date < datetime('now', 'localtime', iif(type = 'inmail', '-4 days', '-3 days')))`,
  )
  // This user has to be stored already: without a row, reading the id throws.
  const manager = store.one<{ id: number }>(`SELECT id FROM users WHERE email = 'ravi.imlay@example.org'`)!.id
  const write = writer(store, PELLMOOR, new Chance('confirmations'))
  for (const hours of [30, 6]) write.rule(sentTime(new Date(Date.now() - hours * HOUR)), manager)
  write.question(sentTime(new Date(Date.now() - 2 * HOUR)), manager)
}

/** Somebody was told of each report. */
export const grow = (store: Store): void => tellOfReportsSince(store, '-100 years')

/** Everybody hears of the task that they should have done first. */
function remindOfTasks(store: Store): void {
  // With min() in a grouped query SQLite takes the other columns from the row that has the
  // minimum, so each person gets the id and title of their earliest deadline.
  const tasks = store.all<Record<'id' | 'org_id' | 'assigned_to' | 'created_by', number> & { title: string }>(
    `SELECT id, org_id, assigned_to, created_by, title, min(deadline) FROM tasks
     WHERE status < ${taskStatus.completed} AND is_mandatory = 1 GROUP BY assigned_to`,
  )
  for (const { id: record_id, org_id, assigned_to, created_by: sender_id, title } of tasks) {
    const message = {
      type: 'notification' as const,
      date: sentTime(new Date(Date.now() - 5 * HOUR)),
      subject: `Please do this soon: ${title}`,
      content: `<b>${title}</b> is mandatory, and nobody has completed it yet.`,
      details: { type: 'information' },
    }
    // The module and record id let endReminders find this once the task is done. Those who set
    // themselves the task get only the sender's copy, which is read from the start.
    sendMessage(store, { org_id, sender_id, module: modules.taskCheckLists, record_id, ...message }, [
      assigned_to,
    ])
  }
}
