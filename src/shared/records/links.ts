/*
 * Turns the rows in which a record's details name other records into one common shape, with
 * module, id and title, that screens can show and open. Incidents pass through one shared function
 * whether they become a link or a plain list item, so both word an incident by the same rules. The
 * differing field names of the rows end here.
 */
import { address, constanObject } from '@/core/addresses'
import { wholeTime } from '@/core/dates'
import type { Id } from '@/core/ids'
import { modules } from '@/core/modules'
import type { Tone } from '@/ui/tones'
import { entered, fullName, joined, type LinkedRecord } from './record'

/** Records of other modules as the details of one list them. */
export interface LinkedIncident {
  id?: Id
  linked_inc?: Id
  reference?: string
  /** What its writer called it; some have none. */
  title?: string | null
  type?: string | null
  outcome?: string | null
  date?: string
  venue?: string
  status?: string
}
/** An incident by the names that the list of them has for its fields. */
export interface ListedIncident extends Omit<LinkedIncident, 'venue'> {
  category?: string | null
  /**
   * One name or several: incidentItem flattens both forms, drops blanks and joins the rest with
   * commas.
   */
  venues?: string | string[] | null
  reportedBy?: string | null
}
export interface LinkedPerson {
  id: Id
  firstname_usr?: string | null
  middlename_usr?: string | null
  lastname_usr?: string | null
  clothing_usr?: string | null
}
export interface LinkedVehicle {
  id?: Id
  id_vtk?: Id
  licence_plate_vtk?: string | null
  colour?: string | null
  make_vtk?: string | null
  model_vtk?: string | null
}

/** The colours of an incident's status. */
export const statusTones: Record<string, Tone | undefined> = {
  Open: 'accent',
  'In review': 'info',
  Closed: 'success',
}

/** What happened first, then which one it is. */
function told(
  { title, type, outcome, reference, date }: LinkedIncident,
  category?: unknown,
  ...more: unknown[]
) {
  // An incident without a title of its own is headed by this. The text then leaves it out through
  // name && what, so that it isn't said twice.
  const what = joined(' · ', type, outcome)
  const name = entered(title)
  return {
    title: name ?? (what || joined('', reference) || 'Incident'),
    text: joined(' · ', name && what, reference, category, wholeTime(date), ...more),
  }
}

/** An incident in a list. */
export const incidentItem = ({ category, venues, reportedBy, ...incident }: ListedIncident) => ({
  ...told(incident, category, [venues].flat().filter(Boolean).join(', '), reportedBy),
  state: incident.status,
})

/**
 * A linked_inc that is missing or 0 falls through to id: 0 and 12 give 12.
 */
export const incidentLink = (incident: LinkedIncident): LinkedRecord => ({
  module: modules.incidentReport,
  id: incident.linked_inc || incident.id || '',
  ...told(incident, undefined, incident.venue),
  state: incident.status,
  tone: statusTones[incident.status ?? ''],
})

export const offenderLink = ({
  id,
  firstname_usr,
  middlename_usr,
  lastname_usr,
  clothing_usr,
}: LinkedPerson): LinkedRecord => {
  const title = fullName(firstname_usr, middlename_usr, lastname_usr)
  // Called without names, fullName gives what stands for a nameless person. Only a title equal to
  // that brings the clothing into the text.
  return {
    module: modules.offender,
    id,
    title,
    text: title === fullName() ? entered(clothing_usr) : undefined,
    picture: address(constanObject.offenderImageBaseUrl, id, 1),
    isPerson: true,
  }
}

export const staffLink = (id: Id, title: string): LinkedRecord => ({
  module: modules.staff,
  id,
  title,
  picture: address(constanObject.GetStaffImage, id, 1),
  isPerson: true,
})

/**
 * As with incidents, id_vtk goes before id, and 0 counts as missing.
 */
export const vehicleLink = (vehicle: LinkedVehicle): LinkedRecord => ({
  module: modules.vehicle,
  id: vehicle.id_vtk || vehicle.id || '',
  title: entered(vehicle.licence_plate_vtk) ?? 'Unknown',
  text: joined(', ', vehicle.colour, vehicle.make_vtk, vehicle.model_vtk),
})
