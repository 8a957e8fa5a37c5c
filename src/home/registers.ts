import { constanObject } from '@/core/addresses'
import { friendlyTime } from '@/core/dates'
import type { Id } from '@/core/ids'
import { hasViewPermission } from '@/core/menus'
import type { ModuleRole } from '@/core/modules'
import type { AddForm } from '@/shared/application/navigation/modules'
import { canOpen } from '@/shared/application/navigation/router'
import { addFormOf, listOf, mayReport } from '@/shared/application/navigation/screens'
import * as offenders from '@/shared/registers/offenders/offender'
import * as vehicles from '@/shared/registers/vehicles/vehicle'
import type { counts } from './counts'

/** A record that was found by its name. */
export interface Found {
  id: Id
  title: string
  text: string
}

/** A kind of record that people look up, and have of their own. */
interface Kind {
  role: ModuleRole
  /** The lists of somebody's own records, by the type that they open with. */
  own: { type: string; title: string; count?: keyof typeof counts }[]
  /** What can be looked for. */
  names: string
  url: string
  found: (row: Record<string, string>) => Found
}

const line = (...words: (string | undefined)[]) => words.filter(Boolean).join(' ')

const person = (row: Record<string, string>): Found => ({
  id: row.id_usr,
  title: line(row.firstname_usr, row.middlename_usr, row.lastname_usr) || 'Unknown',
  text: `Last changed: ${friendlyTime(row.last_updated)}`,
})

const kinds: Kind[] = [
  {
    role: 'incidentReport',
    own: [
      { type: 'myincident', title: 'My incidents', count: 'my_incidents_count' },
      { type: 'mydraft', title: 'My drafts', count: 'draftCount' },
    ],
    names: 'Reference, type or venue',
    url: constanObject.INCIDENT_REPORT_LIST,
    found: ({ inc_id, reference, type, venue, date }) => ({
      id: inc_id,
      title: line(reference, type),
      text: [venue, date].filter(Boolean).join(' · '),
    }),
  },
  {
    role: 'offender',
    own: [{ type: 'my_offenders', title: 'My offenders' }],
    names: 'Name',
    url: constanObject.OFFENDERS_LIST_URL,
    found(row) {
      const { text, ...offender } = person(row)
      // Many have no name.
      return { ...offender, text: offenders.lookOf(row) || text }
    },
  },
  {
    role: 'vehicle',
    own: [{ type: 'my_vehicle', title: 'My vehicles' }],
    names: 'Plate, make or colour',
    url: constanObject.vechileSearch,
    found: (row) => ({
      id: row.id_vtk,
      title: row.licence_plate_vtk || 'Unknown plate',
      text: vehicles.lookOf(row),
    }),
  },
  {
    role: 'victimWitness',
    own: [
      { type: 'my_victim', title: 'My victims' },
      { type: 'my_witness', title: 'My witnesses' },
    ],
    names: 'Name',
    url: constanObject.VICTIME_LIST,
    found: person,
  },
]

/** A register that the user may look into. */
export interface Register extends Kind {
  /** The form for a new record, for those who may add any. */
  add?: AddForm
}

function addTo(role: ModuleRole): AddForm | undefined {
  if (role !== 'incidentReport') return addFormOf(role)
  return mayReport() ? { title: 'Add incident', path: '/createIncident' } : undefined
}

/** The registers that a section offers to look into; only the security section has some. */
export function registersOf(section: string): Register[] {
  if (section !== 'security') return []
  return kinds.flatMap((kind) => {
    return hasViewPermission(kind.role) && canOpen(listOf(kind.role)!)
      ? { ...kind, add: addTo(kind.role) }
      : []
  })
}
