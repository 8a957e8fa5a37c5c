import { modules } from '../../src/core/modules'
import { joined, withWords } from '../clauses'
import { incidentStatus } from '../data/fixed/choices'
import { Refusal } from '../refusal'
import { visibleIncidents } from '../rights'
import type { Service } from '../server'
import type { SignedIn } from '../sessions'

/** A register, as far as the homes look into it. */
interface Register {
  module: number
  table: string
  /** Which of the table's rows belong to it. */
  part?: string
  /** The fields of a row. */
  select: string
  /** Where a name is looked for. */
  names: string[]
  /** What somebody is told who found nothing. */
  none: string
}

const person = 'id AS id_usr, first_name AS firstname_usr, last_name AS lastname_usr, updated AS last_updated'

const registers: Record<string, Register> = {
  ListOffenders: {
    module: modules.offender,
    table: 'offenders',
    select: `${person}, middle_name AS middlename_usr`,
    names: ['first_name', 'middle_name', 'last_name'],
    none: 'No offender has this name.',
  },
}

const PAGE = 20

/** What the homes tell of the registers: how many records there are, and those that fit a name. */
export default function routes(app: Service): void {
  const { store } = app

  /** Somebody's own reports: the drafts, or all others. */
  function ownReports(user: SignedIn, drafts: '=' | '<>'): number {
    const { sql, values } = visibleIncidents(store, user)
    const own = `incidents WHERE reporter_id = ? AND status ${drafts} ${incidentStatus.draft}`
    return store.count(`${own} AND ${sql}`, [user.id, ...values])
  }
  app.get('/api/v1/MyIncidentsCount', async ({ user }, reply) =>
    reply.type('application/json').send(String(ownReports(user, '<>'))),
  )
  app.get('/api/v1/MyDraftIncidentsCount', async ({ user }) => ({ count: ownReports(user, '=') }))

  for (const [path, { module, table, part = '1', select, names, none }] of Object.entries(registers)) {
    app.get(`/api/v1/${path}`, async ({ user, input }) => {
      user.must(module, 'view')
      const own = { sql: `org_id = ? AND ${part}`, values: [user.organisation] }
      const { sql, values } = joined([own, withWords(input.search?.name, names)], ' AND ')
      const total = store.count(`${table} WHERE ${sql}`, values)
      if (!total && input.search?.name) throw new Refusal(404, none)
      const rows = `SELECT ${select} FROM ${table} WHERE ${sql} ORDER BY updated DESC, id LIMIT ${PAGE}`
      return { data: store.all(rows, values), total }
    })
  }
}
