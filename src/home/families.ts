/*
 * Describes four registers as data and works out which of them somebody may use. Each entry names
 * its own lists and an address, and holds a function that turns a raw row into a Found. familiesOf
 * copies the entries for the security section and keeps the list address and the add form only
 * where both the right and the router allow them, so the table itself never changes.
 */
import { constanObject } from '@/core/addresses'
import { friendlyTime } from '@/core/dates'
import type { ModuleRole } from '@/core/modules'
import { can } from '@/core/rights'
import { canOpen } from '@/shared/navigation/router'
import { listOf } from '@/shared/navigation/screens'
import type { counts } from './counts'

/** A record that was found by its name. */
export interface Found {
  id: number | string
  title: string
  text: string
}

interface Kind {
  role: ModuleRole
  /** The lists of somebody's own records, by the type that they open with. */
  own: { type: string; title: string; count?: keyof typeof counts }[]
  add?: { title: string; path: string }
  /** What can be looked for. */
  names: string
  url: string
  found: (row: Record<string, string>) => Found
}

/**
 * Leaves out missing and empty words, so no double spaces arise: 'Ann', '' and 'Lee' give 'Ann
 * Lee'. With no words at all it gives '', which lets a caller fall back with ||.
 */
const line = (...words: (string | undefined)[]) => words.filter(Boolean).join(' ')

const person = (row: Record<string, string>): Found => ({
  id: row.id_usr!,
  title: line(row.firstname_usr, row.middlename_usr, row.lastname_usr) || 'Unknown',
  text: `Last changed: ${friendlyTime(row.last_updated)}`,
})

/** The registers of the security section. */
const kinds: Kind[] = [
  {
    role: 'incidentReport',
    own: [
      { type: 'myincident', title: 'My incidents', count: 'my_incidents_count' },
      { type: 'mydraft', title: 'My drafts', count: 'draftCount' },
    ],
    names: 'Reference, type or venue',
    url: constanObject.INCIDENT_REPORT_LIST,
    // A row without a venue shows its date alone, with no dot before it.
    found: ({ inc_id, reference, type, venue, date }) => ({
      id: inc_id!,
      title: line(reference, type),
      text: [venue, date].filter(Boolean).join(' · '),
    }),
  },
  {
    role: 'offender',
    own: [{ type: 'my_offenders', title: 'My offenders' }],
    add: { title: 'Add offender', path: '/offenderView?pane=add' },
    names: 'Name',
    url: constanObject.OFFENDERS_LIST_URL,
    found: person,
  },
  {
    role: 'vehicle',
    own: [{ type: 'my_vehicle', title: 'My vehicles' }],
    add: { title: 'Add vehicle', path: '/vehicle?pane=add' },
    names: 'Plate, make or colour',
    url: constanObject.vechileSearch,
    found: ({ id_vtk, licence_plate_vtk, colour_vtk, make_vtk, model_vtk }) => ({
      id: id_vtk!,
      title: licence_plate_vtk || 'Unknown plate',
      text: line(colour_vtk, make_vtk, model_vtk),
    }),
  },
  {
    role: 'victimWitness',
    own: [
      { type: 'my_victim', title: 'My victims' },
      { type: 'my_witness', title: 'My witnesses' },
    ],
    add: { title: 'Add victim or witness', path: '/securityVictimwitness?pane=add' },
    names: 'Name',
    url: constanObject.VICTIME_LIST,
    found: person,
  },
]

/** A register as far as the user may do something with it. */
export interface Family extends Kind {
  /**
   * Undefined for somebody who may add records here but not look at them.
   */
  list?: string
}

/**
 * The rights to view and to add are weighed separately, and one is enough to keep a register. One
 * without an add form, such as incidentReport, goes as soon as its list may not be opened.
 */
export function familiesOf(section: string): Family[] {
  if (section !== 'security') return []
  return kinds
    .map(({ add, ...kind }) => {
      // The ! relies on a list address for each role in kinds; a new kind needs one too.
      const list = listOf(kind.role)!
      return {
        ...kind,
        list: can(kind.role, 'view') && canOpen(list) ? list : undefined,
        add: add && can(kind.role, 'add') && canOpen(add.path) ? add : undefined,
      }
    })
    .filter(({ list, add }) => list || add)
}
