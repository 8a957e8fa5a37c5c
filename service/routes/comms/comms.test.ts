/*
 * Tests the notes through their routes, as signed-in people would use them, and looks into the
 * store for what the routes don't show. It covers when a reminder is due and how it changes with
 * its note, which record it links to, and how a note on a wall message reaches the incident's
 * page. All tests share one store, so messages from an earlier test are still there in a later
 * one.
 */
import { expect, test } from 'vitest'
import { modules } from '../../../src/core/modules'
import { everybodySignedIn } from '../../../tests/support/everybody'
import { daysAgo } from '../../invented'
import { sentTime } from '../../times'

const DANA = 'dana.whitlow@example.org'
const MARA = 'mara.osei@example.org'

const { store, ask } = await everybodySignedIn()

/**
 * Counts forward: day(3) is three days from now and day(-1) is yesterday. The first ten characters
 * keep the date without its time.
 */
const day = (days: number) => sentTime(daysAgo(-days)).slice(0, 10)
const { id: incident } = store.one<{ id: number }>(
  'SELECT id FROM incidents WHERE org_id = 655 AND status = 1 ORDER BY date DESC',
)!
/**
 * What a test passes in replaces these defaults. Type 3 is the follow-up, whose form asks for a
 * reminder.
 */
const note = (about: object) => ({
  ...{ module_id: modules.incidentReport, id_jno_jnt: incident, note_type_jnt: 3 },
  ...about,
})

test('a note reminds its writer on the morning that they chose, or at once if that is over', async () => {
  // Finds all of this person's reminders, so comparing with a list of one also proves that a
  // change moved the message instead of adding a second.
  const reminders = () =>
    store.all(
      `SELECT date, words, read FROM messages JOIN message_copies ON message_id = messages.id JOIN users ON users.id = user_id
       WHERE subject = 'Reminder' AND email = ?`,
      [DANA],
    )
  // With an id the note is changed, without one it is added; both answer the note's id.
  const write = async (note_jnt: string, remind_me_date: string, id?: number) =>
    (await ask(DANA, id ? `UpdateComms/${id}` : 'insertComms', note({ note_jnt, remind_me_date }))).data
      .note_id
  const told = (date: string, text: string) => [
    { date, words: `You wanted to be reminded of your note: ${text}`, read: 0 },
  ]

  const id = await write('Ask the shop', day(3))
  expect(reminders()).toEqual(told(`${day(3)} 08:00:00`, 'Ask the shop'))
  await write('Ask the <new> shop', day(4), id)
  expect(reminders()).toEqual(told(`${day(4)} 08:00:00`, 'Ask the <new> shop'))
  // An empty date withdraws the reminder, so its message must be gone.
  await write('Ask nobody', '', id)
  expect(reminders()).toEqual([])

  await write('Ask them now', day(-1), id)
  // Yesterday's morning is over, so the message is dated now. Only its day can be foretold, hence
  // the loose match.
  expect(reminders()).toEqual(told(expect.stringContaining(day(0)), 'Ask them now'))
  const done = (await ask(DANA, 'MyActivity')).data.map(({ text }: { text: string }) => text)
  expect(done).toContain('Added a note: Ask them now')
  expect(done).not.toContain('Sent: Reminder')
  store.run('UPDATE message_copies SET read = 1')
  // The day is unchanged and the message already due, so it keeps its old words and stays read.
  await write('Asked them', day(-1), id)
  expect(reminders()).toMatchObject([{ read: 1, words: expect.stringContaining('Ask them now') }])
})

test('a reminder leads to what its note is about', async () => {
  const { id } = store.one<{ id: number }>('SELECT id FROM vehicles WHERE org_id = 655')!
  const about = {
    module_id: modules.vehicle,
    id_jno_jnt: id,
    note_jnt: 'Ring its owner',
    remind_me_date: day(-1),
  }
  const reminder = async () => {
    const [{ message_id }] = (await ask(DANA, 'listalerts?search=ring')).data
    return (await ask(DANA, `Readmessage/alert/${message_id}`)).data[0]
  }
  const { note_id } = (await ask(DANA, 'insertComms', note(about))).data
  expect((await reminder()).linked_vehicle).toMatchObject([{ id_vtk: id }])

  // The next one has nothing to do with one that was withdrawn.
  await ask(DANA, `UpdateComms/${note_id}`, note({ ...about, remind_me_date: '' }))
  await ask(DANA, 'insertComms', note({ note_jnt: 'Ring the shop', remind_me_date: day(-1) }))
  // This note is about the incident of the defaults, so no vehicle may be linked.
  expect((await reminder()).linked_vehicle).toBe('')
})

test('what somebody notes on the wall about an incident stands on its page, too', async () => {
  const { id: message } = store.one<{ id: number }>(
    "SELECT id FROM messages WHERE type = 'report' AND record_id = ?",
    [incident],
  )!
  const about = {
    module_id: modules.inMail,
    id_jno_jnt: message,
    note_type_jnt: 1,
    note_jnt: 'Cameras are on it',
  }
  const { note_id } = (await ask(DANA, 'insertComms', about)).data
  // Written on the message by one person and read through the incident by another. The newest note
  // comes first, so it is at index 0.
  const { list_data } = (await ask(MARA, `GetCommsDetails/${modules.incidentReport}/${incident}`)).data
  expect(list_data[0]).toMatchObject({ note_id })
  expect((await ask(MARA, `GetCommDetail/${note_id}`)).data.fields).toContainEqual({
    label: 'Message',
    value: 'Cameras are on it',
  })
})
