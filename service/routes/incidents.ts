/*
 * Registers the routes for lists of incidents: the list paged by rows, the advanced search, the
 * classic list in two forms, and the choices by which columns are filtered. The rows of the lists
 * come from incidentPage, searchIncidents and classicPage; the routes add what belongs to the
 * answer, such as full addresses of icons and the start of the next page.
 */
import { incidentStatuses, priorities, productKinds, severities } from '../data/fixed/choices'
import { Refusal } from '../refusal'
import { visibleVenues } from '../rights'
import { originOf, type Service, type With } from '../server'
import type { SignedIn } from '../sessions'
import { classicPage } from './incidents/classicList'
import { incidentPage } from './incidents/list'
import { searchIncidents } from './incidents/search'

interface Value {
  id: number | string
  label: string
}

/** Lists of incidents, and by what their columns are filtered. */
export default function routes(app: Service): void {
  const { store } = app

  app.get('/api/v2/incidents', async (request) => {
    const { user, input } = request
    const page = incidentPage(store, user, input)
    // A start that is missing or no number counts as 0. Of 250 rows, start 100 with 100 rows gives
    // 200 as the next page; start 200 with 50 rows reaches 250 and gives null.
    const end = (Number(input.start) || 0) + page.count
    const data = page.data.map((row) => ({
      ...row,
      type_icon: row.type_icon && `${originOf(request)}/api/${row.type_icon}`,
    }))
    return { ...page, data, nextPage: end < page.totalRowCount ? end : null }
  })

  app.post('/api/v1/elasticSearch', async ({ user, input }) => searchIncidents(store, user, input))

  app.get('/api/v1/ListIncidentReport', async (request) => {
    const found = classicPage(store, request)
    // An empty list is answered with 404 here, while the route by category gives it back as it is.
    if (!found.count) throw new Refusal(404, 'No incident fits this.')
    return found
  })
  app.post<With<'category'>>('/api/v1/ListIncidentReport/category/:category', async (request) =>
    classicPage(store, request, request.params.category),
  )
  app.get('/api/v1/ListIncidentReportStatuses', async () => incidentStatuses)

  // Table and name go into the SQL as they stand, so they have to be constants of this code and
  // never input. The organisation is bound as a value.
  const listed =
    (table: string, name = 'name') =>
    (user: SignedIn) =>
      store.all<Value>(`SELECT id, ${name} AS label FROM ${table} WHERE org_id = ? ORDER BY label, id`, [
        user.organisation,
      ])
  const texts = (map: Record<string, string>) => () =>
    Object.entries(map).map(([id, label]) => ({ id: Number(id), label }))

  const values: Record<string, (user: SignedIn) => Value[]> = {
    category: listed('categories'),
    outcome: listed('outcomes'),
    type: listed('types'),
    status: () => incidentStatuses.map(({ id_it, name_it }) => ({ id: id_it, label: name_it })),
    priority: texts(priorities),
    severity: texts(severities),
    item: texts(productKinds),
    reportedBy: listed('users', "first_name || ' ' || last_name"),
    // Limited to the venues that this user may see, where the other tables are listed for the
    // whole organisation.
    venues(user) {
      const { sql, values } = visibleVenues(store, user)
      return store.all<Value>(`SELECT id, name AS label FROM venues WHERE ${sql} ORDER BY name, id`, values)
    },
  }
  // A key becomes part of the address, so renaming one moves its route.
  for (const [column, list] of Object.entries(values)) {
    app.get(`/api/v2/incidents/${column}`, async ({ user }) => ({ data: list(user) }))
  }
}
