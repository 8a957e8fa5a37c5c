/*
 * Invents the messages with which a new set of data is filled. writer first reads an
 * organisation's staff, venues, offenders and vehicles, once, and returns methods that each take a
 * text from a fixed list or build one, fill in what was drawn and store it through send. Alerts
 * and remarks are then linked to the records they concern, which needs the id that send returns.
 * The lists are worked through by functions that all calls on one writer share, so what a call
 * writes depends on the calls before it.
 */
import { modules } from '../../../src/core/modules'
import type { Chance } from '../../invented'
import type { Store } from '../../store'
import { linkRecords } from '../links'
import { sendMessage, type NewMessage } from './send'

/**
 * The third entry is the title of a document in resources, which is sent along if the organisation
 * has one of that title.
 */
const mails: [subject: string, text: string, document?: string][] = [
  [
    'Radio 14 is back',
    'The workshop has replaced the battery. It is in the charger by the door; please sign for it.',
  ],
  [
    'Cover on Saturday',
    'Could you take the late shift at {venue} on Saturday? I will do one of yours next week.',
  ],
  [
    'Camera 7',
    'The picture freezes every few minutes. An engineer is coming tomorrow between nine and eleven.',
  ],
  [
    'Keys to the north gate',
    'Who had them last? They are not in the cabinet, and there is no entry in the book.',
  ],
  [
    'Thank you for Tuesday',
    'The family of the boy who got lost has written to us. They were very grateful for how you looked after him.',
  ],
  [
    'Busy morning at {venue}',
    'About 300 people are expected at ten. Two of us will be at the door and two with the queue.',
    'Emergency exits, ground floor',
  ],
  ['Your statement', 'The police would like it signed by Friday. The form is on your desk.'],
  ['First-aid course', 'There is one place left on the course next month. Let me know if you would like it.'],
  [
    'No light at {venue}',
    'Half of the lamps by the back door are out until the electrician comes. Please take a torch on your round.',
  ],
]

/**
 * These go out as they stand: notice fills in no venue and adds no paragraph. The last entry ends
 * up in the details, not as the message's own type.
 */
const notices: [subject: string, text: string, type: string][] = [
  [
    'Purse thefts in the region',
    '<b>Purse thefts:</b> three groups are working in cafés. They drop a coat over a bag and take both.',
    'warning',
  ],
  [
    'Storm tonight',
    '<b>Storm tonight</b> with gusts of up to 60 mph. Take down banners and lock the roof doors.',
    'warning',
  ],
  [
    'March through the town centre',
    '<b>A march</b> of about 2,000 people will close the roads on Saturday from one to four.',
    'information',
  ],
]

/**
 * A {venue} would stay unfilled here, as rule does not replace it.
 */
const rules: [subject: string, text: string, document?: string][] = [
  [
    'Body-worn cameras',
    'From the first of next month, start recording as soon as you speak to somebody about an incident.',
  ],
  [
    'New assembly points',
    'In a fire, people no longer gather in the car park. Please look at the new evacuation plan.',
    'Evacuation plan',
  ],
]

/**
 * The closing 1 becomes is_confirm_mandatory; where it is left out, that field is undefined.
 */
const questions: [subject: string, text: string, answers: string[], mandatory?: 1][] = [
  [
    'Can you help at {venue}?',
    'Two colleagues are ill. We need one more person from four to eight.',
    ['I can come', 'Not today'],
  ],
  [
    'Are you safe?',
    'There is a fire alarm at {venue}. Please tell us how you are.',
    ['I am safe', 'I need help'],
    1,
  ],
]

const remarks: [subject: string, text: string][] = [
  [
    'Seen together again',
    'They arrived in the same car and left by different doors. Everything that we know is linked below.',
  ],
  ['For the handover', 'Please read these before your shift. The task has to be done before six.'],
]

/** An area as somebody draws it on a map around a venue. */
function areaAround({ latitude: lat, longitude: lng }: Venue, chance: Chance): object {
  // Offsets in degrees. One of latitude is about 111 km, so the northern edge lies some 670 m away
  // and the southern about 555 m; degrees of longitude get shorter away from the equator.
  const [north, south, east, west] = [lat + 0.006, lat - 0.005, lng + 0.009, lng - 0.011]
  return chance.of([
    { objectType: 'circle', data: [{ center: { lat, lng }, radius: '800' }] },
    { objectType: 'rectangle', data: [{ lat1: north, lng1: west, lat2: south, lng2: east }] },
    {
      objectType: 'polygon',
      data: [
        { lat: north, lng },
        { lat, lng: east },
        { lat: south, lng: east },
        { lat: south, lng: west },
      ],
    },
  ])
}

/**
 * areaAround adds to both coordinates, so they have to be numbers.
 */
interface Venue {
  id: number
  name: string
  latitude: number
  longitude: number
}

/** Writes messages as the organisation's people would. */
export function writer(store: Store, org_id: number, chance: Chance) {
  // Without those who were added to measure with.
  const staff = store
    .all<{ id: number }>(
      "SELECT id FROM users WHERE org_id = ? AND active = 1 AND email NOT LIKE 'staff%' ORDER BY id",
      [org_id],
    )
    .map(({ id }) => id)
  // Only venues that have staff assigned to them.
  const venues = store.all<Venue>(
    'SELECT id, name, latitude, longitude FROM venues WHERE id IN (SELECT venue_id FROM staff_venues) AND org_id = ?',
    [org_id],
  )
  // The name goes into subjects, so offenders without a last name are left out. The limit makes
  // the same few turn up again and again.
  const offenders = store.all<{ id: number; name: string }>(
    `SELECT id, first_name || ' ' || last_name AS name FROM offenders WHERE org_id = ? AND last_name <> ''
     ORDER BY id LIMIT 5`,
    [org_id],
  )
  // Only vehicles linked to an incident come out of this join. Of several incidents the highest id
  // counts: with 4 and 9, an alert about the vehicle refers to 9.
  const vehicles = store.all<{ id: number; plate: string; colour: string; make: string; incident: number }>(
    `SELECT id, plate, colour, make, max(other_id) AS incident FROM vehicles
     JOIN record_links ON module = ? AND record_id = id AND other_module = ?
     WHERE org_id = ? AND plate_type = 1 GROUP BY id ORDER BY id LIMIT 20`,
    [modules.vehicle, modules.incidentReport, org_id],
  )

  const nextMail = chance.inTurn(mails)
  const nextNotice = chance.inTurn(notices)
  const nextRule = chance.inTurn(rules)
  const nextQuestion = chance.inTurn(questions)
  const nextRemark = chance.inTurn(remarks)

  /** What is sent along, by the title of a document. */
  const sentAlong = (title = '') => ({
    documents: store
      .all<{ id: number }>('SELECT id FROM resources WHERE org_id = ? AND title = ?', [org_id, title])
      .map(({ id }) => id),
  })

  // Given a string to look for, replace changes just the first match, so a text can name the venue
  // once. A text without {venue} comes back as it was.
  const about = (text: string, venue: Venue) => text.replace('{venue}', venue.name)

  /** Sends a message from anybody but the reader. */
  function send(message: Omit<NewMessage, 'org_id' | 'sender_id'>, to: number[], reader?: number): number {
    // With a reader given, the organisation needs a second active person, or there is nobody left
    // to draw from.
    const sender_id = chance.of(staff.filter((id) => id !== reader))
    return sendMessage(store, { org_id, sender_id, ...message }, to)
  }

  return {
    staff,

    // One venue serves the subject and the text, so that they agree. The reader is passed twice:
    // as the one addressed, and to be kept from being the sender.
    mail(date: string, reader: number): void {
      const [subject, text, title] = nextMail()
      const venue = chance.of(venues)
      const content = `<p>${about(text, venue)}</p>`
      const message = { date, subject: about(subject, venue), content, details: sentAlong(title) }
      send({ type: 'inmail', ...message }, [reader], reader)
    },

    /** Tells everybody of a person or a vehicle that was seen again. */
    alert(date: string, reader?: number): void {
      const venue = chance.of(venues)
      // Without vehicles this is 0, and the alert is about a person.
      const vehicle = vehicles.length && chance.below(3) === 0 ? chance.of(vehicles) : undefined
      const person = chance.of(offenders)
      // An alert about a vehicle has the incident as its record and reaches the vehicle itself
      // only by the link made below; one about a person has that person as both.
      const seen = vehicle
        ? {
            subject: `Look out for ${vehicle.plate}`,
            content: `<b>${vehicle.colour} ${vehicle.make}, ${vehicle.plate}</b>, was seen at ${venue.name}. Tell the control room if you see it.`,
            module: modules.incidentReport,
            record_id: vehicle.incident,
            about: [modules.vehicle, vehicle.id] as const,
            details: { icon: 'directions_car', color: '#a8480a' },
          }
        : {
            subject: `${person.name} is at ${venue.name}`,
            content: `<b>${person.name}</b> was seen at ${venue.name}. Keep your distance and call the control room.`,
            module: modules.offender,
            record_id: person.id,
            about: [modules.offender, person.id] as const,
            details: { icon: 'person_search', color: '#b20000' },
          }
      // There is no column for about, so it is taken out before the rest is stored. Within this
      // method the name hides the function that fills in venues.
      const { details: look, about, ...message } = seen
      // The details have no type here. With 'error' as their type, callOf would take an alert
      // about a vehicle's incident for the call for help that made it.
      const details = { ...look, venues: [venue.id], areas: [areaAround(venue, chance)] }
      const id = send({ type: 'alert', date, ...message, details }, staff, reader)
      // Links of alerts are kept under modules.comms, as those of remarks are, so look them up by
      // that and not through moduleOf.
      linkRecords(store, [modules.comms, id], about)
    },

    notice(date: string, reader?: number): void {
      const [subject, content, type] = nextNotice()
      send({ type: 'notification', date, subject, content, details: { type } }, staff, reader)
    },

    /** Something that has to be confirmed. */
    rule(date: string, reader: number): void {
      const [subject, text, title] = nextRule()
      const content = `<p>${text}</p>`
      const message = { date, subject, content, is_confirm_mandatory: 1, details: sentAlong(title) }
      send({ type: 'inmail', ...message }, [reader], reader)
    },

    /** Something to be answered with one of a few buttons. */
    question(date: string, reader: number): void {
      const [subject, text, answers, is_confirm_mandatory] = nextQuestion()
      const venue = chance.of(venues)
      const content = `<p>${about(text, venue)}</p>`
      // 'Not today' becomes { button_title: 'Not today' }; the title of the button chosen is what
      // a reader's copy keeps as its answer.
      const options = answers.map((button_title) => ({ button_title }))
      const details = { custom_data: { options } }
      const message = { date, subject: about(subject, venue), content, is_confirm_mandatory, details }
      send({ type: 'inmail', ...message }, [reader], reader)
    },

    /** Something about records that belong together. */
    remark(date: string, reader: number): void {
      const [subject, text] = nextRemark()
      // Stored first, since each link below needs its id.
      const id = send({ type: 'comms', date, subject, content: `<p>${text}</p>` }, [reader], reader)
      // Links one record drawn from the list, or none if the list is empty.
      const link = (module: number, records: { id: number }[]) => {
        if (records.length) linkRecords(store, [modules.comms, id], [module, chance.of(records).id])
      }
      // Two draws may hit the same offender; linkRecords ignores the repeated pair, and one link
      // remains.
      link(modules.offender, offenders)
      link(modules.offender, offenders)
      link(modules.vehicle, vehicles)
      link(
        modules.staff,
        staff.filter((one) => one !== reader).map((id) => ({ id })),
      )
      // Names of tables and columns cannot be bound as parameters, so they come from this fixed
      // list, while the owner is bound. People are chosen by organisation, tasks by whom they are
      // assigned to, from the five newest ids.
      for (const [module, table, whose] of [
        [modules.victimWitness, 'people', 'org_id'],
        [modules.taskCheckLists, 'tasks', 'assigned_to'],
      ] as const) {
        const owner = whose === 'org_id' ? org_id : reader
        link(
          module,
          store.all(`SELECT id FROM ${table} WHERE ${whose} = ? ORDER BY id DESC LIMIT 5`, [owner]),
        )
      }
      // The role leaves out mails that the reader sent, and the date those later than the remark,
      // so that it never refers to something still to come.
      const mail = `SELECT messages.id FROM messages JOIN message_copies ON message_id = messages.id
        WHERE user_id = ? AND type = 'inmail' AND role = 'to' AND date < ? ORDER BY date DESC LIMIT 3`
      link(modules.inMail, store.all(mail, [reader, date]))
    },
  }
}
