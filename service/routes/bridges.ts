/*
 * Serves the conference pages: tabs and lists, details, the choices for a form, booking and
 * answering. Reading goes straight to the helpers in bridges/bridge, while both writing routes run
 * inside receiveForm. Rights are checked with user.must, either in the route or by bridgeOf, which
 * also limits the search to the person's organisation.
 */
import { modules } from '../../src/core/modules'
import { invite } from '../data/bridges'
import { bridgeTemplates, commsTaskTypes } from '../data/fixed/choices'
import { firstVenue } from '../data/tasks'
import { receiveForm } from '../receivedForms'
import { nothingFound } from '../refusal'
import type { Service, With } from '../server'
import { bridgeDetail, bridgeList, bridgeOf, bridgeTabs, taskId } from './bridges/bridge'
import { answerBridge, bridgeColumns } from './bridges/receive'

/** Conferences by telephone: when they are, who takes part, and what came of them. */
export default function routes(app: Service): void {
  const { store } = app

  app.get('/api/v1/list_status_tcl', async ({ user }) => {
    user.must(modules.conferenceBridge, 'view')
    return { conference_bridge: bridgeTabs, conference_bridge_recipient: [] }
  })

  for (const path of ['list-conferencebridge', 'list-conferencebridge/:list']) {
    app.get<{ Params: { list?: string } }>(`/api/v1/${path}`, async (request, reply) => {
      request.user.must(modules.conferenceBridge, 'view')
      // A tab in the path wins over the type field. If type is sent several times, as in
      // type=3&type=2, the first one counts; without either, bridgeList applies no tab and
      // searches all conferences.
      const found = bridgeList(store, request, request.params.list ?? [request.input.type].flat()[0])
      return found.count ? found : reply.status(404).send(nothingFound)
    })
  }
  app.get('/api/v1/get-conferencebridge-count', async ({ user }) => {
    user.must(modules.conferenceBridge, 'view')
    return { count: store.count('bridges WHERE org_id = ?', [user.organisation]) }
  })

  // bridgeOf refuses with 404 or 403 before any detail is gathered.
  app.get<With<'id'>>('/api/v1/conferencebridge-detail/:id', async ({ user, params }) => ({
    data: bridgeDetail(store, user, bridgeOf(store, user, params.id)),
  }))

  app.get('/api/v1/GetTemplate', async () => ({
    data: bridgeTemplates.map(({ task_type, name }) => ({ task_type, name })),
  }))
  app.get('/api/v1/CommsTaskTypes', async () => ({ data: commsTaskTypes }))

  app.post('/api/v1/AddconferenceBridge', async (request) => {
    const { user, input } = request
    return receiveForm(store, request, 'bridges', (making) => {
      user.must(modules.conferenceBridge, 'add')
      const id = making.put(bridgeColumns(store, user, input), {
        org_id: user.organisation,
        created_by: user.id,
        venue_id: firstVenue(store, user.id),
      })
      // The invitation needs the id of the stored row, so it can only follow put. The client gets
      // the task number instead: id 12 is returned as 1000012.
      invite(store, id)
      return { msg: 'The conference has been booked.', data: taskId(id) }
    })
  })

  /** Whoever sees a conference may write down what came of it. */
  app.post<With<'id'>>('/api/v1/update-conferencebridge/:id', async (request) => {
    const { user, params, input } = request
    return receiveForm(store, request, 'bridges', (making) => {
      const bridge = bridgeOf(store, user, params.id)
      answerBridge(store, user, bridge, input)
      // Nothing is put here, so the record is named by hand.
      making.record = bridge.id
      // The conference is read again because the object loaded above still holds the old answers
      // and completion.
      return bridgeDetail(store, user, bridgeOf(store, user, bridge.id))
    })
  })
}
