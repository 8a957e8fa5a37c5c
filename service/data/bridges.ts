/*
 * Sets up telephone conferences: their table, example ones around today, and the messages that
 * tell people of them. `firstData` turns each story into a row and links it to an incident if the
 * story asks for that. A conference that is done then gets an entry in the record trail, while an
 * open one goes through `invite`. That function reads the stored row by its id, so the insert has
 * to come first, and it finds its earlier message through the links between records, so that a
 * correction renews it.
 */
import { shownTime } from '../../src/core/dates'
import { escaped } from '../../src/core/escaped'
import { modules } from '../../src/core/modules'
import { Chance, daysAgo } from '../invented'
import type { Store } from '../store'
import { sentTime } from '../times'
import { checklistOf, filledIn } from './fixed/checklists'
import { bridgeTemplates } from './fixed/choices'
import { levels } from './fixed/levels'
import { drawnSignature } from './fixed/signature'
import { linkedIds, linkRecords } from './links'
import { moduleOf, sendMessage } from './messages/send'
import { PELLMOOR } from './organisation'
import { keepChange } from './recordTrail'

export const after = ['incidents', 'messages', 'recordTrail', 'staff']
export const onlyNew = true

export const schema = `
  -- Conferences by telephone; times are local.
  CREATE TABLE IF NOT EXISTS bridges (
    id INTEGER PRIMARY KEY,
    org_id INTEGER NOT NULL REFERENCES organisations (id),
    title TEXT NOT NULL,
    description TEXT NOT NULL DEFAULT '',
    start TEXT NOT NULL,
    end TEXT NOT NULL,
    -- Keys of \`bridgePriorities\`, \`commsTaskTypes\` and \`bridgeTemplates\`.
    priority INTEGER,
    type_id INTEGER,
    template_id INTEGER,
    friendly_name TEXT NOT NULL DEFAULT '',
    voice_greeting TEXT NOT NULL DEFAULT '',
    number TEXT NOT NULL DEFAULT '',
    access_code TEXT NOT NULL DEFAULT '',
    is_recorded INTEGER NOT NULL DEFAULT 0,
    is_mandatory INTEGER NOT NULL DEFAULT 0,
    venue_id INTEGER REFERENCES venues (id),
    created_by INTEGER NOT NULL REFERENCES users (id),
    created TEXT NOT NULL DEFAULT (datetime('now', 'localtime')),
    completed TEXT,
    -- JSON: the ids of those who take part.
    staff TEXT NOT NULL DEFAULT '[]',
    -- Its \`answers\` by the ids of their fields and its \`signature\` as a data address.
    record TEXT NOT NULL DEFAULT '{}'
  );
  CREATE INDEX IF NOT EXISTS bridges_by_start ON bridges (org_id, start);
`

/**
 * `staff` stays the JSON text of the column, because `invite` hands it unparsed to `json_each`.
 */
interface Invitation {
  id: number
  org_id: number
  title: string
  start: string
  number: string
  access_code: string
  created: string
  created_by: number
  staff: string
}

/**
 * Tells everybody who takes part in a conference, and anew once its form corrects it. Contract guards may open neither
 * conferences nor messages about them, so they get all that it takes to dial in as in-mail.
 */
export function invite(store: Store, bridge: number): void {
  const { id, org_id, title, start, number, access_code, created, created_by, staff } = store.one<Invitation>(
    'SELECT * FROM bridges WHERE id = ?',
    [bridge],
  )!
  // `test` becomes part of the SQL, since a placeholder cannot stand for an operator; only the two
  // literals below are passed. Whoever created the conference is left out, and an id that `staff`
  // lists twice still yields one reader.
  const readers = (test: string) =>
    store
      .all<{ id: number }>(
        `SELECT id FROM users WHERE id IN (SELECT value FROM json_each(?)) AND id <> ? AND access_level ${test} ?`,
        [staff, created_by, levels.guard.id],
      )
      .map((reader) => reader.id)
  const when = `You take part in a conference that begins on ${shownTime(start).replace(' ', ' at ')}.`
  // Without a number this is the empty string, so the sentence drops out of the text. The code
  // below works alike.
  const dial = number && ` Please dial <a href="tel:${escaped(number)}">${escaped(number)}</a>.`
  const code = access_code && ` The access code is <b>${escaped(access_code)}</b>.`
  const kinds = [
    ['comms', readers('<>'), when + dial],
    ['inmail', readers('='), when + dial + code],
  ] as const
  for (const [type, to, text] of kinds) {
    // Reminders of notes about it are linked, too.
    const known = store.one<{ id: number }>(
      `SELECT id FROM messages WHERE type = ? AND id IN (${linkedIds})`,
      [type, modules.conferenceBridge, id, moduleOf[type]],
    )
    // With neither a reader nor an earlier message of this type there is nothing to send. An
    // earlier message is still renewed when nobody is left to read it.
    if (!known && !to.length) continue
    // A first message bears the time at which the conference was created, a renewed one the
    // present.
    const message = {
      ...{ org_id, type, sender_id: created_by, subject: `Conference: ${title}`, content: `<p>${text}</p>` },
      date: known ? sentTime(new Date()) : created,
    }
    const sent = sendMessage(store, message, to, known?.id)
    // The lookup of `known` goes by this link. Without it, a corrected conference would get a
    // second message.
    linkRecords(store, [moduleOf[type], sent], [modules.conferenceBridge, id])
  }
}

/**
 * `day`, `from`, `to`, `isDone` and `aboutIncident` only steer `firstData`. What remains is spread
 * into the row, so those names must be columns of `bridges`.
 */
interface Story {
  title: string
  description: string
  /** In how many days; those that were are negative. */
  day: number
  from: string
  to: string
  type_id: number
  template_id: number
  priority: number
  isDone?: boolean
  is_mandatory?: 1
  aboutIncident?: boolean
}

/**
 * Days count from the day of setting up. The storm story is past but not done, so it has no
 * answers and its people are still invited.
 */
const stories: Story[] = [
  {
    title: 'Purse thefts at three centres',
    description: 'What the cameras show, and who stands where at the weekend.',
    day: -9,
    from: '10:00',
    to: '10:30',
    type_id: 1,
    template_id: 1,
    priority: 3,
    isDone: true,
    aboutIncident: true,
  },
  {
    title: 'Concert at Meridian Hall',
    description: 'Doors, queue and first aid.',
    day: -6,
    from: '15:00',
    to: '15:45',
    type_id: 2,
    template_id: 2,
    priority: 2,
    isDone: true,
  },
  {
    title: 'After the fire alarm',
    description: 'Why the north doors stayed shut, and what we change.',
    day: -3,
    from: '09:30',
    to: '10:00',
    type_id: 1,
    template_id: 1,
    priority: 3,
    isDone: true,
    is_mandatory: 1,
    aboutIncident: true,
  },
  {
    title: 'Storm damage to the roof',
    description: 'Nobody has written the minutes yet.',
    day: -2,
    from: '16:00',
    to: '16:30',
    type_id: 1,
    template_id: 1,
    priority: 2,
    is_mandatory: 1,
    aboutIncident: true,
  },
  {
    title: 'Handover to the weekend shift',
    description: 'Open matters of the week.',
    day: 1,
    from: '17:30',
    to: '18:00',
    type_id: 3,
    template_id: 2,
    priority: 1,
  },
  {
    title: 'March through the town centre',
    description: 'With the police liaison officer. Please have your plans of the exits at hand.',
    day: 3,
    from: '11:00',
    to: '12:00',
    type_id: 2,
    template_id: 1,
    priority: 3,
    is_mandatory: 1,
  },
  {
    title: 'New body-worn cameras',
    description: 'How they are handed out, and your questions.',
    day: 8,
    from: '14:00',
    to: '14:30',
    type_id: 2,
    template_id: 2,
    priority: 1,
  },
]

export function firstData(store: Store): void {
  const chance = new Chance('conferences')
  // All of these take part in every example conference, and one of them creates it. Contract
  // guards are not among them, so `invite` finds no readers for in-mail here and skips it.
  const staff = store
    .all<{ id: number }>('SELECT id FROM users WHERE org_id = ? AND access_level IN (?, ?) ORDER BY id', [
      PELLMOOR,
      levels.manager.id,
      levels.controlRoom.id,
    ])
    .map(({ id }) => id)
  const incidents = store.all<{ id: number; venue_id: number }>(
    'SELECT id, venue_id FROM incidents WHERE org_id = ? AND venue_id IS NOT NULL AND status = 1 ORDER BY date DESC LIMIT 20',
    [PELLMOOR],
  )
  stories.forEach(({ day, from, to, isDone, aboutIncident, ...story }, index) => {
    // `day` counts forwards and `daysAgo` backwards, hence the sign: -9 becomes nine days ago, and
    // 3 becomes -3, three days ahead.
    const [start, end] = [from, to].map((time) => sentTime(daysAgo(-day, time)))
    const created_by = chance.of(staff)
    // One is drawn even for a story that is not about an incident, because the venue comes from
    // it. That is why the query asks for incidents with a venue.
    const { id: incident, venue_id } = chance.of(incidents)
    // The story's `template_id` is matched with `task_type`. A story whose template or checklist
    // does not exist would stop the setup here.
    const checklist = checklistOf(
      bridgeTemplates.find(({ task_type }) => task_type === story.template_id)!.checklist_id,
    )!
    // `created` lies two days before the start but no later than yesterday: day -9 gives max(1,
    // 11), eleven days ago, and day 3 gives max(1, -1), one day ago. The position of a story sets
    // the end of its number, from 0101 for the first to 0107 for the seventh. Adding 100,000 keeps
    // the access code at six digits. The signature is added only if the checklist knows one.
    const id = store.insert('bridges', {
      ...story,
      org_id: PELLMOOR,
      start,
      end,
      friendly_name: story.title,
      voice_greeting: 'Welcome. Please say your name after the tone.',
      number: `020 7946 0${101 + index}`,
      access_code: String(100_000 + chance.below(900_000)),
      is_recorded: 1,
      venue_id,
      created_by,
      created: sentTime(daysAgo(Math.max(1, 2 - day), '08:50')),
      completed: isDone ? end : null,
      staff,
      record: isDone
        ? { answers: filledIn(checklist, chance), ...(checklist.signature && { signature: drawnSignature }) }
        : {},
    })
    if (aboutIncident) linkRecords(store, [modules.conferenceBridge, id], [modules.incidentReport, incident])
    if (isDone) {
      // The entry bears the same time as `completed`, so the trail and the row agree.
      const change = { module: modules.conferenceBridge, record_id: id, user_id: created_by, added: end }
      keepChange(store, { ...change, kind: 'status', value: 1 })
    } else invite(store, id)
  })
}
