/*
 * Registers a single GET route that looks up the record named by module and id for the signed-in
 * user, demands the right to view tasks and returns the linked tasks.
 */
import { modules } from '../../src/core/modules'
import type { Service, With } from '../server'
import { recordOf } from './comms/records'
import { linkedTasks } from './records/tasks'

/** What records of several modules have in common. */
export default function routes(app: Service): void {
  const { store } = app

  app.get<With<'module' | 'id'>>('/api/v1/list-tasks-checklists/:module/:id', async ({ user, params }) => {
    const subject = recordOf(store, user, params.module, params.id)
    user.must(modules.taskCheckLists, 'view')
    return { data: linkedTasks(store, user, subject) }
  })
}
