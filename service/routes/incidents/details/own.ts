/*
 * Builds the incident_details of an incident from its columns, its stored details and what is
 * looked up about its category, outcome, type and editor. Yes-or-no answers go out as 1 or 0.
 * Somebody who was only called to it gets just two of the stored details, and 0 for whether action
 * was taken.
 */
import { listOf } from '../../../../src/core/compare'
import { incidentStatus, incidentStatuses, priorities, severities } from '../../../data/fixed/choices'
import { categoryOf, mayEdit } from '../../../rights'
import { classification } from '../../configuration/classification'
import { recoveryOf } from '../../incidentChanges/recovery'
import { otherEditor } from '../../reports/editing'
import type { DetailPart, OpenedIncident } from '../details'

/** The incident's own fields. */
const own: DetailPart = (opened) => {
  const { store, user, incident, isCalled, origin } = opened
  const { outcome: outcomes, type: types } = classification(store, user)
  // An id that is not in the classification leaves this undefined, and the name becomes empty text
  // below; the type works alike.
  const outcome = outcomes.find(({ id_otc }) => id_otc === incident.outcome_id)
  const type = types.find(({ id_it }) => id_it === incident.type_id)
  const editor = otherEditor(store, user, incident.id)
  // Taken out by name so that the spread of the details below does not send them.
  const {
    user_movement: _way,
    signed_answers: _signed,
    ...details
  } = JSON.parse(incident.details) as Record<string, unknown>
  const { description, unknown_location_note } = details
  const bookmark = [user.id, incident.id]
  // The details are spread first, so a field set below overrides a stored detail of the same name.
  // hasAction is not even run for somebody who was only called.
  return {
    incident_details: {
      ...(isCalled ? { description, unknown_location_note } : details),
      inc_id: incident.id,
      reference_no: incident.reference,
      incident_title: incident.title,
      bookmark: store.count("bookmarks WHERE user_id = ? AND kind = 'incident' AND record_id = ?", bookmark),
      incident_category: categoryOf(store, user, incident.category_id)?.name ?? '',
      category_id: incident.category_id,
      Outcome: outcome?.name_otc ?? '',
      outcome_id: incident.outcome_id,
      Type: type?.name_it ?? '',
      type_id: incident.type_id,
      type_icon: type ? `${origin}/api/${type.app_icon_it}` : '',
      status: incident.status,
      // Lists call their group of drafts "Drafts".
      statusName:
        incident.status === incidentStatus.draft
          ? 'Draft'
          : incidentStatuses.find(({ id_it }) => id_it === incident.status)?.name_it,
      incident_priority: priorities[incident.priority as keyof typeof priorities] ?? '',
      severityName: severities[incident.severity as keyof typeof severities] ?? '',
      score: incident.score,
      is_editable: Number(mayEdit(store, user, incident)),
      only_read: Number(isCalled),
      edit_mode: Number(editor !== undefined),
      currently_editing_user: editor ?? '',
      date: incident.date,
      finish_date: incident.finish_date,
      created_time: incident.created,
      last_updated: incident.updated,
      tab_action_taken: Number(!isCalled && hasAction(opened)),
    },
  }
}
export default own

interface Dealt {
  offenderStatus?: unknown
  ban_for?: { id: number | string } | ''
  sanction?: unknown
  sentenced?: unknown
}

/** Whether anything was done about it: by the police, or towards an offender, also by asking for money. */
function hasAction({ store, user, incident, report }: OpenedIncident): boolean {
  const police = Object.entries(JSON.parse(incident.details) as Record<string, unknown>)
  const { offenderDetails, actionTaken } = (report.offender ?? {}) as Record<string, Dealt[] | '' | undefined>
  // One filled detail whose name starts with police_, responding_ or incharge_ is enough, as is
  // any one of the other tests. recoveryOf stands last, so it is asked only when nothing before it
  // was true.
  return (
    police.some(([name, value]) => value && /^(police|responding|incharge)_/.test(name)) ||
    !!actionTaken ||
    listOf(offenderDetails).some((one) => one?.offenderStatus || one?.sanction || one?.sentenced) ||
    recoveryOf(store, user, incident).length > 0
  )
}
