import { modules } from '../../../../src/core/modules'
import { linkedTasks } from '../../records/tasks'
import type { DetailPart } from '../details'

/** What is to be done about it. */
const tasks: DetailPart = ({ store, user, incident }) => ({
  linked_tasks: user.may(modules.taskCheckLists, 'view')
    ? linkedTasks(store, user, { module: modules.incidentReport, record: incident.id })
    : [],
})
export default tasks
