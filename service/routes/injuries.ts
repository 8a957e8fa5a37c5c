import { same } from '../../src/core/compare'
import { modules } from '../../src/core/modules'
import type { StoredInjury } from '../../src/shared/questions/injuries/answers'
import { choiceNames, regionNames, textNames } from '../../src/shared/questions/injuries/names'
import { incidentStatus } from '../data/fixed/choices'
import { typeIds } from '../data/fixed/classification'
import { changedFields } from '../changes'
import { receiveForm } from '../receivedForms'
import { receivedAs } from '../receivedReports'
import { Refusal } from '../refusal'
import { incidentOf, mayEdit, mustEdit, mustSee, type StoredIncident } from '../rights'
import type { Service } from '../server'
import type { SignedIn } from '../sessions'
import { correctionOf } from './reports/corrections'
import { personIdsOf } from './reports/injuries'
import { withLinked } from './reports/named'
import { isOwnReport, mayWriteOn, withheldFrom } from './reports/withheld'

type Sent = Record<string, unknown>

/** What kind of incident may hurt somebody. */
const dangerous: number[] = [
  typeIds.theft,
  typeIds.antiSocialBehaviour,
  typeIds.disturbance,
  typeIds.injury,
  typeIds.slipOrFall,
]

/** How people were hurt, in incidents and in reports that are still being written. */
export default function routes(app: Service): void {
  const { store } = app

  app.post('/api/v1/get_injury_show', async ({ input }) => ({
    injury: dangerous.includes(Number(input.type_id)),
  }))

  app.post('/api/v1/get_injury_details', async ({ user, input }) => {
    const incident = incidentNamed(user, input.incdent_id)
    if (incident) {
      if (!writesOn(user, incident, input.incdent_id)) {
        mustSee(store, user, incident)
        // Whoever changes the report asks; others look from the person's record.
        if (!mayEdit(store, user, incident)) user.must(moduleOf(input.type_id), 'view')
      }
      mustKnow(user, incident, input.incdent_id, input.type_id)
    }
    const [table, owner] = keptFor(user, input, incident)
    const tests = Object.keys(owner).map((column) => `${column} = :${column}`)
    const row = store.one<{ answers: string }>(
      `SELECT answers FROM ${table} WHERE ${tests.join(' AND ')}`,
      owner,
    )
    return { data: row ? [JSON.parse(row.answers)] : [] }
  })

  app.post('/api/v1/addinjury', async (request) =>
    // One that comes late mustn't undo what was said since.
    receiveForm(store, request, undefined, () => {
      const { user, input } = request
      const incident = incidentNamed(user, input.incdent_id)
      if (incident) {
        if (!writesOn(user, incident, input.incdent_id)) mustEdit(store, user, incident)
        mustKnow(user, incident, input.incdent_id, input.offendar_id)
      }
      // A device that hasn't heard that the report arrived names it otherwise.
      const isChange =
        incident && incident.status !== incidentStatus.draft && same(incident.id, input.incdent_id)
      const correction = isChange ? correctionOf(store, user, incident.id) : undefined
      const [table, owner] = keptFor(user, { ...input, type_id: input.offendar_id }, incident)
      const names = Object.keys(owner)
      const known = store.one<{ answers: string }>(
        `SELECT answers FROM ${table} WHERE ${names.map((name) => `${name} = :${name}`).join(' AND ')}`,
        owner,
      )
      const before: StoredInjury = known ? JSON.parse(known.answers) : storedAnswers(blank)
      const changed = known ? changedFields(input) : input
      const said = { ...before, ...storedAnswers(changed), unanswered: unansweredIn(before, changed) }
      store.run(
        `INSERT OR REPLACE INTO ${table} (${names.join()}, answers) VALUES (${names.map((name) => `:${name}`).join()}, :answers)`,
        { ...owner, answers: JSON.stringify(said) },
      )
      correction?.()
      return { data: true }
    }),
  )

  const moduleOf = (person: unknown) =>
    store.count('people WHERE id = ?', [Number(person) || 0]) ? modules.victimWitness : modules.offender

  const writesOn = (user: SignedIn, incident: StoredIncident, sentAs: unknown) =>
    mayWriteOn(store, user, incident, sentAs, receivedAs(store, user, modules.incidentReport, String(sentAs)))

  /** Refuses what concerns people of whom somebody isn't told. A new report tells of those whom its writer put there. */
  function mustKnow(user: SignedIn, incident: StoredIncident, sentAs: unknown, named: unknown): void {
    const person = Number(named)
    if (person <= 0 && isOwnReport(user, incident, sentAs)) return
    const report = withLinked(store, incident.id, JSON.parse(incident.sent ?? '{}'))
    for (const [{ module }, theirs] of withheldFrom(store, user, incident, report).people) {
      if (personIdsOf(theirs).includes(person)) user.must(module, 'view')
    }
  }

  /** The incident of a number, or the one that a report became that the device still names by its own id. */
  function incidentNamed(user: SignedIn, sent: unknown): StoredIncident | undefined {
    const id = receivedAs(store, user, modules.incidentReport, String(sent))?.record_id ?? Number(sent)
    const known = store.count('incidents WHERE id = ?', [id || 0])
    return known ? incidentOf(store, user, id) : undefined
  }
}

function keptFor(user: SignedIn, { type_id, incdent_id }: Sent, incident?: StoredIncident) {
  const person_id = Number(type_id)
  if (type_id === undefined || !Number.isSafeInteger(person_id)) throw new Refusal(422, 'Nobody is named.')
  return incident
    ? (['incident_injuries', { incident_id: incident.id, person_id }] as const)
    : (['report_injuries', { user_id: user.id, temporary_id: String(incdent_id), person_id }] as const)
}

type Answer = [sent: string, stored: string, read: (value: unknown) => unknown]

const number = (value: unknown) => Number(value) || 0
const text = (value: unknown) => String(value ?? '')
const numbers = (value: unknown) => text(value).split(',').filter(Boolean).map(Number)

/** Each answer by the name under which it is sent, with the one under which it is handed out. */
const answers: Answer[] = [
  ...Object.entries(choiceNames).map(([sent, stored]): Answer => [sent, stored, number]),
  ...Object.entries(textNames).map(([sent, stored]): Answer => [sent, stored, text]),
  ...Object.entries(regionNames).flatMap(([region, places]): Answer[] => [
    [`option${region}`, `option_${region}`, number],
    [places, `options_${region}`, numbers],
    [`option_des${region}`, `details_${region}`, text],
  ]),
]
const blank = Object.fromEntries(answers.map(([sent]) => [sent, '']))

/** The answers that were sent, as they are kept. */
const storedAnswers = (input: Sent): Sent =>
  Object.fromEntries(
    answers.filter(([sent]) => sent in input).map(([sent, stored, read]) => [stored, read(input[sent])]),
  )

/** What a device changed was answered, unless it says otherwise: builds until 2.0 name no questions. */
function unansweredIn(before: StoredInjury, changed: Sent): string[] {
  const named = text(changed.unanswered).split(',')
  return answers
    .filter(([sent, stored]) =>
      sent in changed ? named.includes(sent) : before.unanswered?.includes(stored),
    )
    .map(([, stored]) => stored)
}
