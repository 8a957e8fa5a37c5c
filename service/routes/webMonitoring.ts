/*
 * Keeps two things: links between incidents and the titles that are looked for in the web, and the
 * register of those titles, which a nested service offers under a base path of its own. A title is
 * stored as a type, a term and a JSON text with everything else. `columnsOf` checks and builds
 * these for both new and changed titles, and `listed` unfolds them again for the answer.
 * Statements here take the organisation from whoever is signed in, never from the input.
 */
import { modules } from '../../src/core/modules'
import { titleTypes } from '../../src/shared/registers/titles/title'
import { written } from '../clauses'
import { settings } from '../data/fixed/settings'
import { withChanges } from '../changes'
import { receiveForm } from '../receivedForms'
import { Refusal } from '../refusal'
import { incidentOf, mustSee } from '../rights'
import type { Service, With } from '../server'
import type { SignedIn } from '../sessions'
import type { Store } from '../store'
import { textOf } from '../texts'

/**
 * `record` is JSON text, so it has to be parsed before its fields can be used.
 */
interface StoredTitle {
  id: number
  type: number
  term: string
  record: string
}

type Input = Record<string, unknown>

/**
 * The routes that change links call this themselves; the nested service does it once, in a hook.
 */
function mustMonitor(user: SignedIn): void {
  if (!settings[user.organisation].remoteFlags.includes('web-monitoring')) {
    throw new Refusal(403, 'Your organisation does not monitor the web.')
  }
}

/** What incidents have to do with the titles that are looked for in the web. */
export default function routes(app: Service): void {
  const { store } = app
  const path = '/api/v1/incident/web-wendle-tags'
  // What is registered like this has a context of its own, so its parser and its hook do not reach
  // the routes below.
  void app.register(monitoringService)

  // Goes from what was sent to a number that a statement may use: the incident is looked up for
  // this user, then both the right to add and the sight of it are checked.
  function changedIncident(user: SignedIn, id: unknown) {
    const incident = incidentOf(store, user, id)
    user.must(modules.incidentReport, 'add')
    mustSee(store, user, incident)
    return incident.id
  }

  app.get<With<'id'>>(`${path}/:id`, async ({ user, params }) => {
    const incident = incidentOf(store, user, params.id)
    mustSee(store, user, incident)
    const linked = store.all<{ title_id: number }>(
      'SELECT title_id FROM incident_titles WHERE incident_id = ?',
      [incident.id],
    )
    return { tag_ids: linked.map(({ title_id }) => title_id) }
  })

  app.post(path, async (request) =>
    receiveForm(store, request, undefined, () => {
      const { user, input } = request
      mustMonitor(user)
      const incident = changedIncident(user, input.incident_id)
      // One title, a list or nothing at all will do: a single record becomes a list of one, and a
      // missing value an empty list. IGNORE passes over a row that breaks a uniqueness rule, so
      // the rest are still linked.
      for (const title of [input.tag_details ?? []].flat() as Input[]) {
        store.run('INSERT OR IGNORE INTO incident_titles (incident_id, title_id) VALUES (?, ?)', [
          incident,
          namedTitle(store, user, title),
        ])
      }
      return { msg: 'The titles are linked.' }
    }),
  )

  /** Without an incident they are unlinked from all. */
  app.delete(path, async ({ user, input }) => {
    mustMonitor(user)
    // Leaving out the incident reaches much further than naming one, so it takes the right to
    // delete.
    if (input.incident_id === undefined) user.must(modules.incidentReport, 'delete')
    const incident = input.incident_id === undefined ? null : changedIncident(user, input.incident_id)
    // With null for the incident, `ifnull(?, id)` compares each id with itself, so all incidents
    // of the organisation match. A single tag 7 is sent as `[7]`, which json_each turns into a
    // row; what is no number becomes null and matches nothing.
    store.run(
      `DELETE FROM incident_titles WHERE title_id IN (SELECT value FROM json_each(?))
         AND incident_id IN (SELECT id FROM incidents WHERE org_id = ? AND id = ifnull(?, id))`,
      [JSON.stringify([input.tag_ids ?? []].flat().map(Number)), user.organisation, incident],
    )
    return { msg: 'The titles are no longer linked.' }
  })
}

/** A title by its number; one that was only just made may come without. */
function namedTitle(store: Store, user: SignedIn, { id, type, searchTerm }: Input): number {
  // The condition and its values are chosen by the same test and must stay in step: one value for
  // an id, two for a term with its type. Among equal terms the highest id wins.
  const found = store.one<{ id: number }>(
    `SELECT id FROM monitored_titles WHERE org_id = ? AND ${id ? 'id = ?' : 'term = ? AND type = ?'}
     ORDER BY id DESC`,
    [user.organisation, ...(id ? [Number(id)] : [textOf(searchTerm), Number(type)])],
  )
  if (!found) throw new Refusal(422, `Nobody looks for “${String(searchTerm)}” any longer.`)
  return found.id
}

/** The web-monitoring service, which has nothing to do with the main one but its users. */
async function monitoringService(app: Service): Promise<void> {
  const { store } = app
  const base = '/monitoring'
  // It gets JSON, whatever its type says.
  const form = 'application/x-www-form-urlencoded'
  // Fastify refuses a second parser for a type that already has one, so the inherited one goes
  // first.
  app.removeContentTypeParser(form)
  app.addContentTypeParser(form, { parseAs: 'string' }, app.getDefaultJsonParser('error', 'error'))
  app.addHook('preHandler', async ({ user }) => mustMonitor(user))

  app.get(`${base}/getSearchTerm`, async ({ user, input }) => {
    // The whole list is page 0, which a missing page counts as too; page 1 and later are empty, so
    // that whoever pages on comes to an end.
    if (Number(input.page)) return []
    const { sql, values } = written('term', String(input.search ?? ''))
    return store
      .all<StoredTitle>(`SELECT * FROM monitored_titles WHERE org_id = ? AND ${sql} ORDER BY term, id`, [
        user.organisation,
        ...values,
      ])
      .map(listed)
  })

  app.put(`${base}/create`, async (request) =>
    receiveForm(store, request, 'monitored_titles', (making) => {
      const { user, input } = request
      user.must(modules.incidentReport, 'add')
      return { id: making.put(columnsOf(input), { org_id: user.organisation }) }
    }),
  )

  app.post(`${base}/update`, async (request) =>
    receiveForm(store, request, 'monitored_titles', (making) => {
      const { user, input } = request
      user.must(modules.incidentReport, 'edit')
      const title = store.one<StoredTitle>('SELECT * FROM monitored_titles WHERE id = ? AND org_id = ?', [
        Number(input.id) || 0,
        user.organisation,
      ])
      if (!title) throw new Refusal(404, 'This title no longer exists.')
      const { id, type, term: searchTerm, record } = title
      // Brings the stored title into the shape of a form, with `term` as `searchTerm`, so that
      // `columnsOf` checks the merged result just as it checks a new title.
      const now = { type, searchTerm, ...(JSON.parse(record) as Input) }
      return { id: making.change(id, columnsOf(withChanges(now, input))) }
    }),
  )

  app.delete(`${base}/delete`, async ({ user, input }) => {
    user.must(modules.incidentReport, 'delete')
    store.run('DELETE FROM monitored_titles WHERE id = ? AND org_id = ?', [
      Number(input.id) || 0,
      user.organisation,
    ])
    return {}
  })
}

/**
 * `useRegex` leaves the record and goes out as text within `metaData`.
 */
function listed({ id, type, term, record }: StoredTitle) {
  const { useRegex, ...others } = JSON.parse(record) as Input
  return { id, type, searchTerm: term, ...others, metaData: { useRegex: String(useRegex) } }
}

/**
 * The type must equal a known id strictly, without conversion. Missing texts are kept as empty
 * ones, and only the boolean true turns `useRegex` on.
 */
function columnsOf(input: Input) {
  const { type, searchTerm, useRegex } = input
  const term = textOf(searchTerm)
  if (!term || !titleTypes.some(({ id }) => id === type)) {
    throw new Refusal(422, 'A title needs a text and a type.')
  }
  const text = (name: string) => String(input[name] ?? '')
  return {
    type,
    term,
    record: {
      owner: text('owner'),
      sourceUrl: text('sourceUrl'),
      priorityTerms: text('priorityTerms'),
      keyTerms: text('keyTerms'),
      blockedTerms: text('blockedTerms'),
      useRegex: useRegex === true,
    },
  }
}
