/*
 * Hands out the columns to search by and keeps each person's searches, sorted by module. A search
 * is stored as two JSON texts, checked by `filterOf` on making and on changing. Changing, removing
 * and reapplying go through `own` first, which finds a filter only for the person who keeps it.
 */
import { receiveForm } from '../receivedForms'
import { Refusal } from '../refusal'
import type { Service, With } from '../server'
import type { SignedIn } from '../sessions'
import { textOf } from '../texts'
import { searchColumns } from './incidents/searchColumns'

/** What people put searches together from, and the searches that they keep. Nobody sees those of others. */
export default function routes(app: Service): void {
  const { store } = app

  app.get('/api/v1/elasticSearchConfig', async ({ user }) => ({ data: searchColumns(store, user) }))

  app.get<With<'module'>>('/api/v1/listFilters/:module', async ({ user, params }) => ({
    data: store.all(
      `SELECT id, name, query, module AS type FROM saved_filters WHERE user_id = ? AND module = ?
       ORDER BY name COLLATE NOCASE, id`,
      [user.id, Number(params.module) || 0],
    ),
  }))

  app.post('/api/v1/saveFilter', async (request) =>
    receiveForm(store, request, 'saved_filters', (making) => {
      const { user, input } = request
      // A missing or unreadable type becomes NaN and is refused just like 0.
      const module = Number(input.type)
      if (!module) throw new Refusal(422, 'It is not said what this searches.')
      return { data: { id: making.put({ ...filterOf(input), module }, { user_id: user.id }) } }
    }),
  )

  app.put('/api/v1/saveFilter', async ({ user, input }) => {
    // The update goes by id alone, so `own` has to come before it. The module stays as it was,
    // whatever type is sent along.
    const { id } = own(user, input.filter_id)
    store.update('saved_filters', id, filterOf(input))
    return { data: { id } }
  })

  app.post('/api/v1/removeFilter', async ({ user, input }) => {
    const { id } = own(user, input.id)
    store.run('DELETE FROM saved_filters WHERE id = ?', [id])
    return { data: { id } }
  })

  /** Clients expect the two forms under each other's names. */
  app.get<With<'module' | 'id'>>('/api/v1/reApplyFilter/:module/:id', async ({ user, params }) => {
    const { query, data } = own(user, params.id)
    return { data: { query: JSON.parse(data), data: JSON.parse(query) } }
  })

  function own(user: SignedIn, id: unknown) {
    const filter = store.one<{ id: number; query: string; data: string }>(
      'SELECT id, query, data FROM saved_filters WHERE id = ? AND user_id = ?',
      [Number(id) || 0, user.id],
    )
    // A filter of somebody else gets the same 404 as one that never was, so the answer doesn't
    // tell that it exists.
    if (!filter) throw new Refusal(404, 'This filter no longer exists.')
    return filter
  }
}

function filterOf({ name, query, data }: Record<string, unknown>) {
  const title = textOf(name)
  if (!title) throw new Refusal(422, 'Please add title')
  return { name: title, query: documentOf(query), data: documentOf(data) }
}

/** A document that came as JSON text, or as itself. */
function documentOf(value: unknown): string {
  try {
    const document: unknown = typeof value === 'string' ? JSON.parse(value) : value
    // Arrays pass as well. Text such as "5" or "null" parses but is no document, so it ends in the
    // same refusal as broken JSON.
    if (typeof document === 'object' && document) return JSON.stringify(document)
  } catch {
    // Refused below.
  }
  throw new Refusal(422, 'The search could not be read.')
}
