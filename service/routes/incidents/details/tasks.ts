import { seesTasksOfIncidents, tasksOfIncident } from '../../records/tasks'
import type { DetailPart } from '../details'

/** What is to be done about it. */
const tasks: DetailPart = ({ store, user, incident }) => ({
  linked_tasks: seesTasksOfIncidents(user) ? tasksOfIncident(store, user, incident.id) : [],
})
export default tasks
