/*
 * Checks what openStore makes of data folders that already exist, and how two stores share one
 * file. Most tests open a file, set it back to what an earlier version would have left, close it
 * and open it again, so that the second opening has to complete it. The table first_data matters
 * throughout: it holds the names of what a folder was already given, and deleting a name there
 * makes the next opening treat that feature as new.
 */
import { copyFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { modules } from '../src/core/modules'
import { temporaryFolder } from '../tools/temporary'
import { sendMessage } from './data/messages/send'
import { madeByForm } from './receivedForms'
import type { SignedIn } from './sessions'
import { openStore, Store } from './store'

test('a newer version completes what is there, and invents nothing about what people reported', async () => {
  const file = join(temporaryFolder(), 'service.db')
  const earlier = await openStore(file)
  const sent = '{"report_title":"Written by somebody"}'
  // All incidents get the same text, so a single one rewritten by the next opening would show up
  // as a second row of the DISTINCT below.
  earlier.run('UPDATE incidents SET sent = ?', [sent])
  const known = (store: Store) => [
    store.all('SELECT id, record FROM questions'),
    store.all('SELECT id, url FROM resources'),
    store.all('SELECT * FROM resource_subjects'),
    store.all('SELECT * FROM outcomes'),
    store.all('SELECT * FROM categories'),
    store.all('SELECT * FROM incident_configuration'),
  ]
  // Taken before anything is removed: the second opening must bring these six readings back
  // exactly, ids included.
  const complete = known(earlier)
  // Tom may not look at alerts.
  const call = sendMessage(
    earlier,
    {
      ...{
        org_id: 655,
        type: 'alert',
        sender_id: 2,
        date: '2027-01-01 09:00:00',
        subject: 'SOS',
        content: '',
      },
      details: { type: 'error' },
    },
    [1, 4],
  )
  // Unread copies of messages about tasks, one row for each copy. The same text serves before and
  // after, with other columns selected.
  const reminders = `FROM messages JOIN message_copies ON message_id = messages.id JOIN tasks ON tasks.id = record_id
    WHERE module = 204 AND read = 0 ORDER BY messages.id`
  // The first reminder's task gets status 3 while its message stays unread. After the second
  // opening that reminder must be gone from the unread ones, and the others must be left as they
  // were.
  const [done, ...others] = earlier.all<{ task: number }>(`SELECT tasks.id AS task ${reminders}`)
  earlier.run('UPDATE tasks SET status = 3 WHERE id = ?', [done.task])
  // Takes away tables, a column, rows and JSON keys, and with them the names in first_data.
  // Without the last step the folder would count as having been given these features already.
  earlier.execute(`ALTER TABLE tasks DROP COLUMN given; DROP TABLE incident_trail; DROP TABLE resource_subjects;
    DELETE FROM incident_files; DELETE FROM incident_injuries; DELETE FROM sign_ins;
    DELETE FROM incident_titles;
    UPDATE resources SET url = '' WHERE kind = 'video';
    UPDATE questions SET record = json_set(record, '$.cross_match_check', 0, '$.questionOutcomes', '');
    UPDATE questions SET record = json_set(record, '$.question_type', 11) WHERE id = 5303;
    DELETE FROM first_data WHERE feature = 'recordingTime';
    DELETE FROM outcomes WHERE name = 'Not known yet';
    UPDATE categories SET record = json_remove(record, '$.outcomeId[#-1]') WHERE name IN ('Security', 'Estate log');
    UPDATE incident_configuration SET record = json_set(record, '$.outcome_type_link', json('[]'));
    DELETE FROM first_data WHERE feature IN
      ('incidentReports', 'incidentTrail', 'incidentPhotos', 'injuries', 'signIns', 'webMonitoring', 'earlierVersions',
       'helpCalls', 'doneTasks')`)
  earlier.close()

  const store = await openStore(file)
  expect(store.all('SELECT DISTINCT sent FROM incidents')).toEqual([{ sent }])
  // These tables tell what happened to people or what they did, so for a folder in use they must
  // exist again but stay empty. The filter keeps the names of those with rows, which makes a
  // failure say which table was filled.
  const invented = ['incident_trail', 'incident_files', 'incident_injuries', 'sign_ins', 'incident_titles']
  expect(invented.filter((table) => store.count(table))).toEqual([])
  expect(known(store)).toEqual(complete)
  const unread = 'SELECT user_id FROM message_copies WHERE message_id = ? AND read = 0'
  // The alert went to users 1 and 4, and only the copy of user 1 may still be unread.
  expect(store.all(unread, [call])).toEqual([{ user_id: 1 }])
  // The column `given` was dropped with its values, so it comes back as null rather than with a
  // made-up time.
  expect(store.all(`SELECT tasks.id AS task, given ${reminders}`)).toEqual(
    others.map((one) => ({ ...one, given: null })),
  )
  store.close()
})

test('a folder knows by these names what it was given: under another one it would get that again', async () => {
  // Only missing names fail the test. A new feature may add its own name without a change here,
  // but renaming one of these breaks it.
  const names = `accounts announcements bookmarks bridges categories comms doneTasks earlierVersions equipment
    equipmentCategories events firstWidgets helpCalls incidentPhotos incidentReports incidentTrail incidents injuries
    messageWords messages offenders organisation patients people places questions received recordingTime resources rota
    signIns staff tasks timeOff vehicles venues webMonitoring workingHours`.split(/\s+/)
  const store = await openStore(':memory:', { empty: true })
  const given = store.all('SELECT feature FROM first_data').map(({ feature }) => feature)
  expect(names.filter((name) => !given.includes(name))).toEqual([])
  store.close()
})

test('a folder that began without invented records gets none from a newer version', async () => {
  const file = join(temporaryFolder(), 'service.db')
  const earlier = await openStore(file, { empty: true })
  // Makes two features look newer than the folder, one with invented records and one with entries
  // that the service needs.
  earlier.execute(`DELETE FROM first_data WHERE feature IN ('offenders', 'equipmentCategories');
    DELETE FROM equipment_categories`)
  earlier.close()
  // Opened without `empty` this time: that the folder began without invented records has to be
  // known from the folder itself. The name 'offenders' is then noted although no offender is
  // added.
  const store = await openStore(file)
  expect([store.count('offenders'), store.count('first_data WHERE feature = ?', ['offenders'])]).toEqual([
    0, 1,
  ])
  // Without these nothing could be added.
  expect(store.count('equipment_categories')).toBeGreaterThan(0)
  store.close()
})

test('two services write to one folder, and the last of them leaves everything in one file', () => {
  const folder = temporaryFolder()
  const [file, copy] = ['service.db', 'copy.db'].map((name) => join(folder, name))
  const [one, other] = [new Store(file), new Store(file)]
  // A timeout of 0 makes a locked write fail at once instead of waiting. It belongs to a
  // connection, so both stores set it.
  one.execute("CREATE TABLE texts (text TEXT); INSERT INTO texts VALUES ('first'); PRAGMA busy_timeout = 0")
  other.execute('PRAGMA busy_timeout = 0')
  // The transaction has only read so far, yet the other store can no longer write. What was read
  // therefore still holds when the insert after it runs.
  one.transaction(() => {
    one.all('SELECT * FROM texts')
    expect(() => other.insert('texts', { text: 'too early' })).toThrow('locked')
    one.insert('texts', { text: 'second' })
  })
  other.insert('texts', { text: 'third' })
  other.close()
  one.close()
  // Copies the main file alone, after both stores are closed. Rows still waiting in a file beside
  // it would be missing from the count of 3: 'first', 'second' and 'third'.
  copyFileSync(file, copy)
  const copied = new Store(copy)
  expect(copied.count('texts')).toBe(3)
  copied.close()
})

test('what a data folder learned from an earlier version it learns anew', async () => {
  const file = join(temporaryFolder(), 'service.db')
  const earlier = await openStore(file)
  const { id } = earlier.one<{ id: number }>('SELECT id FROM offenders LIMIT 1')!
  const names = (store: Store) =>
    store.all("SELECT rowid FROM offender_words WHERE offender_words MATCH 'newname'").length
  // It found whole words only, and its triggers told nobody of new names.
  earlier.execute(`DROP TABLE offender_words;
    CREATE VIRTUAL TABLE offender_words USING fts5 (words);
    DROP TRIGGER offender_changed;
    CREATE TRIGGER offender_changed AFTER UPDATE ON offenders BEGIN SELECT 1; END;
    UPDATE offenders SET last_name = 'Newname' WHERE id = ${id};
    UPDATE users SET region_id = NULL;
    DROP TABLE receipts;
    INSERT INTO received (user_id, module, temporary_id, record_id, written, filed) VALUES
      (1, 258, 'form old', ${id}, '', '2027-01-01 09:00:00'),
      (1, 0, 'form new', ${id}, '{"fingerprint":"","sent":5,"table":"offenders","columns":{}}', '2027-01-02 09:00:00')`)
  earlier.close()

  // The name changed while the trigger did nothing, so finding it now means that the words were
  // gathered again from the offenders. The table `receipts` was dropped too, and both forms must
  // be found from the rows in `received`, whether `written` is empty or holds JSON.
  const store = await openStore(file)
  const user = { id: 1 } as SignedIn
  // The key is given without the "form " that precedes it in the stored temporary_id.
  const made = (form_key: string) => madeByForm(store, user, 'offenders', { form_key })
  expect([names(store), made('old'), made('new')]).toEqual([1, id, id])
  // People who had moved stood in their old region.
  expect(store.count('users WHERE region_id IS NULL')).toBe(0)
  // Shows that the trigger itself was replaced, not just the words filled once: a later change
  // must take the old name out.
  store.run("UPDATE offenders SET last_name = 'Other' WHERE id = ?", [id])
  expect(names(store)).toBe(0)
  store.run('DELETE FROM offenders WHERE id = ?', [id])
  // A form whose record was deleted leads to no record, rather than to an id that is gone.
  expect([made('old'), made('new')]).toEqual([undefined, undefined])
  store.close()
})

test('a kept folder takes what was refused until 2.0', async () => {
  const file = join(temporaryFolder(), 'service.db')
  const earlier = await openStore(file)
  // SQLite cannot alter a CHECK, so the stored text of the two tables is edited to drop 'report'
  // from the end of its list. RESET makes this connection read the schema again, so that the
  // narrower check applies at once.
  earlier.execute(`PRAGMA writable_schema = ON;
    UPDATE sqlite_schema SET sql = replace(sql, ', ''report'')', ')') WHERE name IN ('incident_trail', 'messages');
    PRAGMA writable_schema = RESET`)
  const { id: incident_id } = earlier.one<{ id: number }>('SELECT id FROM incidents LIMIT 1')!
  const change = { incident_id, user_id: 1, kind: 'report', value: 0 }
  const message = { org_id: 655, type: 'report', sender_id: 1, date: '2027-01-01 09:00:00' }
  const write = (store: Store) => [store.insert('incident_trail', change), store.insert('messages', message)]
  // Proves that the edit took hold; had the replacement matched nothing, the success after
  // reopening would show nothing.
  expect(() => write(earlier)).toThrow('CHECK')
  earlier.close()

  const store = await openStore(file)
  expect(write(store)).toEqual([expect.any(Number), expect.any(Number)])
  store.close()
})

test('the number of a deleted record is never given again, also in folders begun until 2.0', async () => {
  const file = join(temporaryFolder(), 'service.db')
  const earlier = await openStore(file)
  const rows = (store: Store) => store.all('SELECT * FROM shifts ORDER BY id')
  const deleted = rows(earlier).at(-1)!.id as number
  earlier.run('DELETE FROM shifts WHERE id = ?', [deleted])
  const before = rows(earlier)
  // Without AUTOINCREMENT, SQLite gives the highest id present plus one, and so repeats the number
  // of a deleted last row. The row in sqlite_sequence goes as well, since it remembers the highest
  // number ever given.
  earlier.execute(`PRAGMA writable_schema = ON;
    UPDATE sqlite_schema SET sql = replace(sql, ' AUTOINCREMENT', '') WHERE name = 'shifts';
    PRAGMA writable_schema = RESET;
    DELETE FROM sqlite_sequence WHERE name = 'shifts'`)
  earlier.close()

  const store = await openStore(file)
  expect(rows(store)).toEqual(before)
  const { id, ...shift } = before.at(-1)! as { id: number }
  // Were the shifts 1 to 10, 10 is deleted already and the first turn deletes 9. A plain table
  // would then give 9 again, but the new id must exceed 10. The second turn deletes that new
  // shift, and the next id must exceed it too.
  for (let last = deleted, turn = 0; turn < 2; turn++) {
    store.run('DELETE FROM shifts WHERE id >= ?', [id])
    const next = store.insert('shifts', shift)
    expect(next).toBeGreaterThan(last)
    last = next
  }
  store.close()
})

test('widgets made until 2.0 count what was missing from them, and what their owners chose', async () => {
  const file = join(temporaryFolder(), 'service.db')
  const earlier = await openStore(file)
  // The two kinds differ only in `builder`, and that alone changes the outcome: category 1 with
  // '5' loses its options when given, but keeps them when saved.
  const given = (category: number, ...specific: string[]) => ({ builder: {}, filter: -1, category, specific })
  const saved = (category: number, ...specific: string[]) => ({ filter: -1, category, specific })
  // Each case has the options expected after reopening; undefined means none are kept, so that the
  // widget counts what is most frequent. For task checklists, '1', '2' and '3' in any order gain
  // '5', while '1' and '2' alone stay as they are.
  const now: [module: number | null, before: object, now: string[] | undefined][] = [
    [modules.incidentReport, given(1, '5'), undefined],
    [modules.incidentReport, saved(1, '5'), ['5']],
    [modules.incidentReport, given(37, '5'), undefined],
    [modules.incidentReport, given(2, '3'), ['1', '2', '3', '4']],
    [modules.taskCheckLists, given(7, '3'), ['1', '2', '3', '5']],
    [modules.taskCheckLists, saved(7, '2', '1', '3'), ['1', '2', '3', '5']],
    [modules.taskCheckLists, saved(7, '1', '2'), ['1', '2']],
    [null, given(1, '5201'), ['5201']],
  ]
  // The place is the index of the case, so that ordering by it lines the rows up with the
  // expectations.
  for (const [place, [module, definition]] of now.entries())
    earlier.insert('widgets', { user_id: 1, place, type_id: 4, module, title: '', definition })
  earlier.run("DELETE FROM first_data WHERE feature = 'firstWidgets'")
  earlier.close()

  const store = await openStore(file)
  const rows = store.all<{ definition: string }>('SELECT definition FROM widgets ORDER BY place')
  expect(rows.map(({ definition }) => JSON.parse(definition).specific)).toEqual(
    now.map(([, , specific]) => specific),
  )
  store.close()
})
