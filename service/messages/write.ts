/*
 * Makes up an organisation's messages and stores each with sendMessage, whose id the methods
 * return. Staff, venues, offenders and vehicles are read once, when writer is called, so rows
 * added later don't turn up in its messages. The methods share these lists, the places reached in
 * the lists of texts, and one source of chance, so the order of calls affects what comes out.
 * Mails, rules and questions go to one person from a colleague; alerts and notices go to all the
 * staff that was read.
 */
import { modules } from '../../src/core/modules'
import type { Chance } from '../invented'
import type { Store } from '../store'
import { sendMessage } from './send'

/**
 * A {venue} is filled in by at, which replaces only the first one in a string, so a subject or a
 * text may hold one at most.
 */
const mails: [subject: string, text: string][] = [
  [
    'Radio 14 is back',
    'The workshop has replaced the battery. It lies in the charger by the door, please sign for it.',
  ],
  [
    'Cover on Saturday',
    'Could you take the late shift at {venue} on Saturday? Swap for any early one next week.',
  ],
  ['Camera 7', 'The picture freezes every few minutes. The engineer comes tomorrow between nine and eleven.'],
  ['Keys of the north gate', 'Who had them last? They are not in the cabinet and the book has no entry.'],
  [
    'Thank you for Tuesday',
    'The family of the boy who got lost wrote to us. They were very happy with how you looked after him.',
  ],
  [
    'Shop opening at {venue}',
    'About 300 people are expected at ten. Two of us at the door, two in the queue.',
  ],
  ['Your statement', 'The police would like it signed by Friday. I put the form on your desk.'],
  ['First-aid course', 'There is one place left on the course next month. Tell me if you want it.'],
  ['Lift 3 at {venue}', 'Out of order until noon. Please send people with prams to the lifts at the back.'],
]

/**
 * The text goes out as it stands: it brings its own markup, and a {venue} in it would not be
 * filled in.
 */
const notices: [subject: string, text: string, type: string][] = [
  [
    'Purse thefts in the region',
    '<b>Purse thefts:</b> three groups are working in cafés. They put a coat over a bag and take it along.',
    'warning',
  ],
  [
    'Storm tonight',
    '<b>Storm tonight</b> with gusts of up to 60 mph. Take down banners and lock the roof doors.',
    'warning',
  ],
  [
    'March through the city centre',
    '<b>A march</b> of about 2,000 people closes the roads on Saturday from one to four.',
    'information',
  ],
]

const rules: [subject: string, text: string][] = [
  ['Body-worn cameras', 'From the first of the month the camera runs from the moment you speak to somebody.'],
  ['New meeting points in a fire', 'The car park is no meeting point any more. Please look at the new plan.'],
]

const questions: [subject: string, text: string, answers: string[]][] = [
  [
    'Can you help at {venue}?',
    'Two colleagues are ill. We need one more from four to eight.',
    ['I can come', 'Not today'],
  ],
  ['Are you safe?', 'Fire alarm at {venue}. Please tell us that you are well.', ['I am safe', 'I need help']],
]

interface Person {
  id: number
  name: string
}

/** One after the other, so that nothing repeats itself soon. */
function inTurn<T>(entries: readonly T[], chance: Chance): () => T {
  // Starts at a random entry and then goes round: with nine entries and a start at 7 come 7, 8, 0,
  // 1. The list must not be empty, as the remainder would then be no index.
  let next = chance.below(entries.length)
  return () => entries[next++ % entries.length]!
}

/** Writes messages as the organisation's people would. */
export function writer(store: Store, org_id: number, chance: Chance) {
  // The fixed order lets the same draw pick the same person. Somebody without an email is left out
  // too, since NOT LIKE is not true for NULL.
  const staff = store.all<Person>(
    `SELECT id, first_name || ' ' || last_name AS name FROM users WHERE org_id = ? AND active = 1
     AND email NOT LIKE 'staff%' ORDER BY id`,
    [org_id],
  )
  const everybody = staff.map(({ id }) => id)
  const venues = store
    .all<{ name: string }>(
      'SELECT name FROM venues WHERE id IN (SELECT venue_id FROM staff_venues) AND org_id = ?',
      [org_id],
    )
    .map(({ name }) => name)
  // Without a venue each call draws its own, so a subject and a text that belong together must be
  // given the same one.
  const at = (text: string, venue = chance.of(venues)) => text.replace('{venue}', venue)
  // Nobody writes to themselves, so at least two people are needed when the recipient is one of
  // the staff.
  const colleague = (of: number) => chance.of(everybody.filter((id) => id !== of))

  const offenders = store.all<Person>(
    `SELECT id, first_name || ' ' || last_name AS name FROM offenders WHERE org_id = ? AND last_name <> ''
     ORDER BY id LIMIT 5`,
    [org_id],
  )
  // The join drops vehicles without a linked incident report, and the grouping leaves one row for
  // each vehicle: one linked to reports 12 and 40 comes once, with 40.
  const vehicles = store.all<{ plate: string; colour: string; make: string; incident: number }>(
    `SELECT plate, colour, make, max(other_id) AS incident FROM vehicles
     JOIN record_links ON module = ? AND record_id = id AND other_module = ?
     WHERE org_id = ? AND plate_type = 1 GROUP BY id ORDER BY id LIMIT 20`,
    [modules.vehicle, modules.incidentReport, org_id],
  )

  const [nextMail, nextNotice, nextRule, nextQuestion] = [
    inTurn(mails, chance),
    inTurn(notices, chance),
    inTurn(rules, chance),
    inTurn(questions, chance),
  ]

  // This is the very array that senders and recipients are taken from, so callers must not change
  // it.
  return {
    staff: everybody,

    mail(date: string, to: number): number {
      const [subject, text] = nextMail()
      const venue = chance.of(venues)
      return sendMessage(
        store,
        {
          ...{ org_id, type: 'inmail', sender_id: colleague(to), date },
          subject: at(subject, venue),
          content: `<p>${at(text, venue)}</p>`,
        },
        { to: [to] },
      )
    },

    /** Tells everybody of a person or a vehicle that was seen again. */
    alert(date: string): number {
      // Without vehicles nothing is drawn here, and the alert is about a person.
      const seen = vehicles.length && chance.below(3) === 0 ? chance.of(vehicles) : undefined
      const person = chance.of(offenders)
      const venue = chance.of(venues)
      // A vehicle's alert links to its incident report, not to the vehicle; a person's links to
      // the offender.
      const about = seen
        ? {
            subject: `Look out for ${seen.plate}`,
            content: `<b>${seen.colour} ${seen.make}, ${seen.plate}</b>, was seen at ${venue}. Tell the control room where it stands.`,
            ...{ module: modules.incidentReport, record_id: seen.incident },
            details: { icon: 'directions_car', color: '#a8480a' },
          }
        : {
            subject: `${person.name} is at ${venue}`,
            content: `<b>${person.name}</b> was seen at ${venue}. Keep your distance and call the control room.`,
            ...{ module: modules.offender, record_id: person.id },
            details: { icon: 'person_search', color: '#b20000' },
          }
      // The sender is among the recipients as well; sendMessage writes the sender's copy first, as
      // read.
      const sender_id = chance.of(everybody)
      return sendMessage(store, { org_id, type: 'alert', sender_id, date, ...about }, { to: everybody })
    },

    notice(date: string): number {
      const [subject, content, type] = nextNotice()
      const sender_id = chance.of(everybody)
      return sendMessage(
        store,
        { org_id, type: 'notification', sender_id, date, subject, content, details: { type } },
        { to: everybody },
      )
    },

    /** Something that has to be confirmed. */
    rule(date: string, to: number): number {
      const [subject, text] = nextRule()
      return sendMessage(
        store,
        {
          ...{ org_id, type: 'inmail', sender_id: colleague(to), date, subject },
          content: `<p>${text}</p>`,
          is_confirm_mandatory: 1,
        },
        { to: [to] },
      )
    },

    /** Something to be answered with one of a few buttons. */
    question(date: string, to: number): number {
      const [subject, text, answers] = nextQuestion()
      const venue = chance.of(venues)
      // Two answers such as 'I can come' and 'Not today' become two objects, each with its
      // button_title, in the order of the list.
      const options = answers.map((button_title) => ({ button_title }))
      return sendMessage(
        store,
        {
          ...{ org_id, type: 'inmail', sender_id: colleague(to), date },
          subject: at(subject, venue),
          content: `<p>${at(text, venue)}</p>`,
          details: { custom_data: { options } },
        },
        { to: [to] },
      )
    },
  }
}
