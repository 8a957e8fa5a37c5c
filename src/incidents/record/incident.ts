import { isOn } from '@/core/compare'
import type { Id } from '@/core/ids'
import type { Loaded } from '@/core/loaded'
import { menus } from '@/core/menus'
import { modules } from '@/core/modules'
import { can } from '@/core/rights'
import type { IncidentDetailRecord } from '@/shared/registers/incidents/details'
import type { RecordNotes } from '@/shared/records/notes/recordNotes'
import { viewport } from '@/ui/viewport'
import type { Template } from './templates'

/** The incident that the page shows, for each of its panels. */
export interface OpenIncident {
  id: Id
  record: IncidentDetailRecord
  /** Its notes; one that is read or written opens above the page, whatever part of it is shown. */
  notes: RecordNotes
  /** The documents that can be made of it. */
  templates: Loaded<Template[]>
  /** Brings the page up to date after a change; nobody loses their place on it. Resolves with whether it is. */
  reload(): Promise<boolean>
}

/** Whether somebody can add a task here. For phones the menu says whether that is offered. */
export const mayAddTask = () =>
  can('taskCheckLists', 'add') &&
  (viewport.wide || isOn(menus.byRole.taskCheckLists?.display_in_incident_view))

/** Whether somebody may say which other incidents belong to it. */
export function mayLink({ incident_details: { is_editable, category_id } }: IncidentDetailRecord): boolean {
  return isOn(is_editable) && can([modules.incidentReport, category_id ?? 0], 'edit')
}
