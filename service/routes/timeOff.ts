/*
 * Registers the routes for listing, creating, changing and deleting time off. Holidays and
 * absences get the same set of routes from one loop, while deletion is shared by both. Changes and
 * deletions first go through requestOf, which finds the request and checks the right to it, and
 * then through mustBeSeen, which stops somebody from acting on an outdated view. requestColumns
 * checks the content before anything is stored.
 */
import { modules } from '../../src/core/modules'
import { statuses, type Kind } from '../../src/shared/time/timeOff/statuses'
import { timeOffTypes, type StoredTimeOff } from '../data/timeOff'
import { receiveForm } from '../receivedForms'
import { Refusal } from '../refusal'
import type { Service, With } from '../server'
import type { SignedIn } from '../sessions'
import { listedRequest, mayOpen, mustBeSeen, stateOf, type ListedTimeOff } from './timeOff/handOut'
import { requestColumns } from './timeOff/receive'

const kinds: Kind[] = ['holiday', 'absence']
/**
 * These are parts of the paths that clients call, so the capital letter in one of them matters.
 */
const typePaths = { holiday: 'holiday_type', absence: 'Absence_type' }

/** Requests of time off: the holidays and absences that staff ask for and managers decide about. */
export default function routes(app: Service): void {
  const { store } = app

  for (const kind of kinds) {
    app.post(`/api/v1/${typePaths[kind]}`, async () => ({
      data: Object.entries(timeOffTypes[kind]).map(([id, type_name]) => ({ id_sat: Number(id), type_name })),
    }))

    app.post(`/api/v1/status_Data_${kind}/:status`, async ({ user, input, params }) => {
      user.must(modules[kind], 'view')
      // Without a usable userid the person's own requests are listed. Details and decisions of
      // others are held back later, row by row, in requestFields.
      const requests = store.all<ListedTimeOff>(
        `SELECT time_off.*, first_name, last_name, category_id FROM time_off JOIN users ON users.id = user_id
         WHERE user_id = ? AND kind = ? AND time_off.org_id = ? ORDER BY first_day DESC, time_off.id DESC`,
        [Number(input.userid) || user.id, kind, user.organisation],
      )
      // A name that isn't a status of this kind has no code, and as no request has an undefined
      // status the list is empty instead of failing.
      const named = (name: string) => {
        const code = statuses[kind].find((status) => status.name === name)?.code
        return name === 'All' ? requests : requests.filter(({ status }) => status === code)
      }
      const { status } = params as { status: string }
      // Each tab is counted over all requests, not over the chosen tab: with 3 requests of which 2
      // share a status, "All" says 3 and that status 2, whichever is open.
      const tabs = ['All', ...statuses[kind].map(({ name }) => name)]
      return {
        data: named(status).map((request) => listedRequest(user, request)),
        sta: Object.fromEntries(tabs.map((name) => [name, named(name).length])),
      }
    })

    app.post(`/api/v1/create_${kind}`, async (request) =>
      receiveForm(store, request, 'time_off', (making) => {
        const { user, input } = request
        user.must(modules[kind], 'edit')
        // An explicit id comes first; otherwise making may know a request from an earlier sending
        // of this form.
        const known = input.update_id ?? making.known
        const before = known ? requestOf(user, known, kind) : undefined
        // Whoever changed it without hearing an answer has seen it otherwise.
        const isOwnChange = before && making.saidBefore.state === stateOf(before)
        // Skipped when the request is still as this form left it, since the person's "seen" is
        // then older than their own change.
        if (before && !isOwnChange) mustBeSeen(user, before, input.seen)
        const columns = requestColumns(store, user, kind, input, before)
        // Keeps the state that the request will have after the change, so that the next sending of
        // this form is recognised as the person's own.
        if (before) making.said.state = stateOf({ ...before, ...columns })
        // Just an update_id leads to a change. A request known through making alone goes to put
        // again, though its columns were worked out against the earlier state.
        const id = input.update_id
          ? making.change(before!.id, columns)
          : making.put(columns, { org_id: user.organisation, kind })
        return { data: { id } }
      }),
    )
  }

  app.post<With<'id'>>('/api/v1/delete_hol_ab/:id', async ({ user, params, input }) => {
    // No kind is given, so the one route deletes holidays and absences alike.
    const request = requestOf(user, params.id)
    mustBeSeen(user, request, input.seen)
    store.run('DELETE FROM time_off WHERE id = ?', [request.id])
    return { data: true }
  })

  /** A request that the person may open, and so change or delete. */
  function requestOf(user: SignedIn, id: unknown, kind?: Kind): StoredTimeOff {
    // An id that is no number becomes 0. A request of the other kind gets the same 404 as a
    // missing one, so a holiday can't be changed through the absence route.
    const request = store.one<StoredTimeOff>('SELECT * FROM time_off WHERE id = ? AND org_id = ?', [
      Number(id) || 0,
      user.organisation,
    ])
    if (!request || (kind && request.kind !== kind)) throw new Refusal(404, 'This request no longer exists.')
    if (!mayOpen(user, request)) throw new Refusal(403, 'You are not allowed to change this request.')
    return request
  }
}
