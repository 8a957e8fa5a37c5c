/*
 * Tells which of status, priority and severity can be changed on the incident's page, with the
 * lists to choose from.
 */
import { incidentStatus, priorities, severities } from '../../../data/fixed/choices'
import { categoryOf, mayEdit } from '../../../rights'
import { changeable } from '../../incidentChanges/record'
import type { DetailPart } from '../details'

const named = (texts: Record<string, string>) =>
  Object.entries(texts).map(([id, name]) => ({ id: Number(id), name }))

/** What this person may change about it in place. */
const choices: DetailPart = ({ store, user, incident, origin }) => {
  const category = categoryOf(store, user, incident.category_id)
  // A draft turns all three flags off. Priority and severity also need a 1 in the category, so an
  // incident without a known category offers neither.
  const submitted = mayEdit(store, user, incident) && incident.status !== incidentStatus.draft
  return {
    ...changeable(store, user, incident, origin),
    status_edit: submitted,
    priority_edit: submitted && category?.priority === 1,
    priority_list: named(priorities),
    severity_edit: submitted && category?.severity === 1,
    severity_list: named(severities),
  }
}
export default choices
