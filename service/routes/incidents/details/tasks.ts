import { modules } from '../../../../src/core/modules'
import { tasksOfIncident } from '../../records/tasks'
import type { DetailPart } from '../details'

/** What is to be done about it. */
const tasks: DetailPart = ({ store, user, incident }) => ({
  linked_tasks: user.may(modules.taskCheckLists, 'view') ? tasksOfIncident(store, user, incident.id) : [],
})
export default tasks
