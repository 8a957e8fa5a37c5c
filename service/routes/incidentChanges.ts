/*
 * Registers the routes by which people change an incident from its own page: status, priority,
 * severity, endorsement, links and the state of a claim. A request first loads the incident and
 * checks the user's rights, then checks the chosen value, and then writes. The change and its
 * trail entry share a transaction, so neither is stored without the other. Choices, endorsements
 * and links that would repeat what is already there write nothing but are answered like the first
 * time, so a client may send them again.
 */
import { modules } from '../../src/core/modules'
import {
  endorsements,
  incidentStatus,
  incidentStatuses,
  priorities,
  SENT_BACK,
  severities,
} from '../data/fixed/choices'
import type { TrailKind } from '../data/incidentTrail'
import { linkRecords, unlinkRecords } from '../data/links'
import { receiveForm } from '../receivedForms'
import { Refusal } from '../refusal'
import { categoryOf, incidentOf, mustEdit, mustSee, type StoredIncident } from '../rights'
import type { Service, With } from '../server'
import type { SignedIn } from '../sessions'
import { sentTime } from '../times'
import { endorsementOf, mayEndorse, saidJustNow, tellReporter } from './incidentChanges/endorsement'
import { joinedIncidents } from './incidentChanges/links'
import { setRecoveryStatus } from './incidentChanges/recovery'
import { keepTrail } from './incidentChanges/trail'
import { otherEditor } from './reports/editing'

/** What people change about an incident on its own page, and who did so. */
export default function routes(app: Service): void {
  const { store } = app

  // Loads an incident for reading. Missing rights end the request by throwing, so callers can use
  // the result without checking it.
  function seen(user: SignedIn, id: unknown): StoredIncident {
    const incident = incidentOf(store, user, id)
    mustSee(store, user, incident)
    return incident
  }

  // Changes nothing itself: it loads an incident that the user is about to change and throws
  // unless they may edit it.
  function changed(user: SignedIn, id: unknown): StoredIncident {
    const incident = incidentOf(store, user, id)
    mustEdit(store, user, incident)
    return incident
  }

  /** Changes something about an incident together with what the trail says of it. */
  function change(
    user: SignedIn,
    { id }: StoredIncident,
    kind: TrailKind,
    value: number,
    columns: Record<string, unknown> = {},
  ): void {
    // The time of the update is set after the given columns, so none of them can override it.
    // Without columns, as for an endorsement, that time is all that changes in the incident's row.
    store.transaction(() => {
      store.update('incidents', id, { ...columns, updated: sentTime(new Date()) })
      keepTrail(store, user, id, kind, value)
    })
  }

  /** Changes one choice of a submitted incident, if it is one that its category offers. */
  function choose(
    user: SignedIn,
    id: unknown,
    column: 'status' | 'priority' | 'severity',
    value: unknown,
  ): { Success: string } {
    const incident = changed(user, id)
    if (incident.status === incidentStatus.draft) {
      throw new Refusal(409, 'This report has not been submitted yet.')
    }
    const category = categoryOf(store, user, incident.category_id)
    // A category without priorities or severities offers an empty list, so any value for them is
    // refused with 422. Draft is left out, so a submitted report can't be turned back into one.
    // Object keys are strings and are made numbers to match the converted input.
    const offered = {
      status: incidentStatuses.map(({ id_it }) => id_it).filter((status) => status !== incidentStatus.draft),
      priority: category?.priority ? Object.keys(priorities).map(Number) : [],
      severity: category?.severity ? Object.keys(severities).map(Number) : [],
    }
    // Forms send "2" as well as 2, and both become 2. Text that is no number becomes NaN, which
    // isn't offered.
    const chosen = Number(value)
    if (!offered[column].includes(chosen)) throw new Refusal(422, `This ${column} can't be chosen here.`)
    // Whoever sends the same again, having heard no answer, leaves no second mark.
    if (incident[column] !== chosen) change(user, incident, column, chosen, { [column]: chosen })
    return { Success: `The ${column} has been changed.` }
  }

  // Takes the status from id_it, while the route after it reads the field status; both end in the
  // same choice.
  app.post<With<'id'>>('/api/v1/IncidentReportStatusUpdate/:id', async (request) => {
    const { user, params, input } = request
    return receiveForm(store, request, undefined, () => choose(user, params.id, 'status', input.id_it))
  })
  app.post<With<'id'>>('/api/v1/updateIncidentStatus/:id', async ({ user, params, input }) =>
    choose(user, params.id, 'status', input.status),
  )
  app.post('/api/v1/updatePriority', async ({ user, input }) =>
    choose(user, input.inc_id, 'priority', input.priority_id),
  )
  app.post('/api/v1/updateSeverity', async ({ user, input }) =>
    choose(user, input.inc_id, 'severity', input.severity_id),
  )

  app.post<With<'id'>>('/api/v1/updateIncidentEndorseStatus/:id', async (request) =>
    receiveForm(store, request, undefined, () => {
      const { user, params, input } = request
      // Being allowed to see the incident comes first; endorsing it needs further rights.
      const incident = seen(user, params.id)
      if (!mayEndorse(store, user, incident))
        throw new Refusal(403, 'You are not allowed to endorse this incident.')
      const chosen = endorsements.find(({ value }) => value === Number(input.status))
      if (!chosen) throw new Refusal(422, "This can't be chosen here.")
      // The question has to come before the change, which itself adds the newest endorsement. The
      // message to the reporter sits inside too, so a repeated press doesn't send it twice.
      if (!saidJustNow(store, user, incident, chosen.value)) {
        change(user, incident, 'endorsement', chosen.value)
        if (chosen.value === SENT_BACK) tellReporter(store, user, incident)
      }
      // Read from the store after the change, so the answer names the endorsement that now stands
      // last.
      return { success: endorsementOf(store, user, incident).endrose_current_status_message }
    }),
  )

  // Looks from the first incident to the second; both callers pass the one being edited first.
  const areLinked = (one: StoredIncident, other: StoredIncident) =>
    store.count('record_links WHERE module = ? AND record_id = ? AND other_module = ? AND other_id = ?', [
      modules.incidentReport,
      one.id,
      modules.incidentReport,
      other.id,
    ]) > 0

  app.post<With<'id'>>('/api/v1/LinkIncidents/:id', async ({ user, params, input }) => {
    // Editing rights are needed for the incident in the address, while seeing the other is enough,
    // although both trails receive an entry.
    const incident = changed(user, params.id)
    const other = seen(user, input.link_inc_id)
    // Compares the loaded ids, so "5" and 5 in the request count as the same incident.
    if (other.id === incident.id) throw new Refusal(422, "An incident can't be linked with itself.")
    if (!areLinked(incident, other)) {
      store.transaction(() => {
        linkRecords(store, [modules.incidentReport, incident.id], [modules.incidentReport, other.id])
        keepTrail(store, user, incident.id, 'link', other.id)
        keepTrail(store, user, other.id, 'link', incident.id)
      })
    }
    // The list is cut down to the incident just linked, leaving out earlier links.
    const linked = joinedIncidents(store, user, incident.id)
    return { data: { linked_incident: linked.filter(({ linked_inc }) => linked_inc === other.id) } }
  })

  app.delete<With<'id' | 'other'>>('/api/v2/incidents/link/:id/:other', async ({ user, params }) => {
    const incident = changed(user, params.id)
    const other = seen(user, params.other)
    // Without a link nothing is written, and the answer is the same as after removing one.
    if (areLinked(incident, other)) {
      store.transaction(() => {
        unlinkRecords(store, [modules.incidentReport, incident.id], [modules.incidentReport, other.id])
        keepTrail(store, user, incident.id, 'unlink', other.id)
        keepTrail(store, user, other.id, 'unlink', incident.id)
      })
    }
    return { data: { unlinked_inc: other.id } }
  })

  app.patch<With<'id'>>('/api/v2/incident/:id', async ({ user, params, input }) => {
    const incident = changed(user, params.id)
    // The claim concerns an offender, so editing the incident isn't enough: the user must also be
    // allowed to view offenders.
    user.must(modules.offender, 'view')
    // It stands in the report, which whoever has that open would save without it.
    const editor = otherEditor(store, user, incident.id)
    if (editor) throw new Refusal(409, `${editor} is editing this report.`)
    store.transaction(() => setRecoveryStatus(store, user, incident, input.offenderId, input.CRStatusId))
    return { data: true }
  })
}
