/*
 * Describes the parts of an incident's page in three lists, and picks from a list those worth
 * showing. The lists are functions, so labels are read anew whenever one is called. Each section
 * tells by count or shown what it has in the incident; shownOf asks these, drops what is empty or
 * too wide, and puts the rest in order. Where a section has both, shown decides and count only
 * gives the number beside the name.
 */
import type { Component } from 'vue'
import { isOn, listOf, same } from '@/core/compare'
import { remoteFlag } from '@/core/features'
import { label } from '@/core/labels'
import { can, permission } from '@/core/rights'
import { tellsAction } from '@/shared/registers/incidents/told/police'
import { entered } from '@/shared/records/record'
import { later } from '@/ui/later'
import SkeletonLines from '@/ui/SkeletonLines.vue'
import { answersOf } from '@/shared/registers/incidents/told/answers'
import { mayLink, type OpenIncident } from './incident'
import IncidentEquipment from './IncidentEquipment.vue'
import IncidentEvents from './IncidentEvents.vue'
import IncidentNotes from './IncidentNotes.vue'
import IncidentOverview from './IncidentOverview.vue'
import IncidentPeople from './IncidentPeople.vue'
import IncidentTasks from './IncidentTasks.vue'
import IncidentTrail from './IncidentTrail.vue'
import IncidentVehicles from './IncidentVehicles.vue'
import { countPeople } from './people'
import { words } from './texts'

/** A part of the page that is one of several in its place. */
export interface IncidentSection {
  /**
   * Also the key by which firstOnPhones finds a section, so renaming one there and not here would
   * move it to the end on phones.
   */
  name: string
  label: string
  /** Gets the incident as its one property. */
  view: Component
  /** How many records it shows, which stands beside its name. */
  count?: (incident: OpenIncident) => number
  /** Whether there is anything to show; by its number unless said otherwise. */
  shown?: (incident: OpenIncident) => boolean
  /** Phones go without it. */
  wide?: boolean
  /** It needs all the width, so the location gives way. */
  full?: boolean
  padded?: boolean
}

/**
 * Holds the one load, whether under way or done; it is undefined before the first and after a
 * failed one.
 */
let maps: Promise<{ default: Component }> | undefined
/** Asked for once: some browsers give nothing to whoever asks again while it comes. */
export const loadMaps = () =>
  (maps ??= import('./IncidentMaps.vue').catch((failure) => {
    // A failed promise kept here would be handed to whoever asks later. Cleared, the next call
    // imports again, while the throw still tells those who wait now.
    maps = undefined
    throw failure
  }))

/**
 * The import is passed on as a function, so writing down a list of sections doesn't start it.
 */
const part = (load: () => Promise<{ default: Component }>) => later(load, SkeletonLines)

/** What happened, as one would tell it. */
export const told = (): IncidentSection[] => [
  { name: 'details', label: label('incident', 2677, 'Details'), view: IncidentOverview },
  {
    name: 'happened',
    label: `${label('incident', 2729, 'What happened')}?`,
    view: part(() => import('./IncidentHappened.vue')),
    // The timetable is asked for by itself because answersOf keeps it out of the groups. Any one
    // of the three is enough, so goods alone show this section without a single answer.
    shown({ record }) {
      const { groups, timetable } = answersOf(record)
      return groups.length > 0 || !!timetable || listOf(record.linked_products?.products).length > 0
    },
  },
  {
    name: 'keyholders',
    label: 'Keyholders',
    view: part(() => import('./IncidentKeyholders.vue')),
    // There is no shown here, so a count of 0 hides the section.
    count: ({ record }) => listOf(record.keyholder).length,
    wide: true,
    full: true,
  },
  {
    name: 'involved',
    label: `${label('incident', 2730, 'Who was involved')}?`,
    view: IncidentPeople,
    count: ({ record }) => countPeople(record),
  },
  {
    name: 'injuries',
    label: label('incident', 2737, 'Injuries'),
    view: part(() => import('./IncidentInjuries.vue')),
    count: ({ record }) => listOf(record.injury).length,
    wide: true,
  },
  {
    name: 'action',
    label: `${label('incident', 2731, 'What was done')}?`,
    view: part(() => import('./IncidentAction.vue')),
    // Without a count no number stands beside the name, and tellsAction alone decides.
    shown: ({ record }) => tellsAction(record, words),
    full: true,
  },
  {
    name: 'files',
    label: label('incident', 2732, 'Files'),
    view: part(() => import('./IncidentFiles.vue')),
    count: ({ record }) => listOf(record.incident_files).length,
    // A signature isn't counted as a file: with no files but a signature the section shows without
    // a number. The signature has to be switched on and hold more than blanks.
    shown: ({ record: { incident_files, incident_details: details } }) =>
      listOf(incident_files).length > 0 ||
      (isOn(details.is_digital_signature) && !!entered(details.digital_signature)?.trim()),
  },
  {
    name: 'possible',
    label: label('incident', 2758, 'May belong together'),
    view: part(() => import('./panels/PossibleIncidentsPanel.vue')),
    padded: true,
    full: true,
    // Both directions in time count together: two after and one before give 3. Without any such
    // incidents it is 0, and the section goes.
    count: ({ record: { possible_linked_incidents: near } }) =>
      listOf(near?.after).length + listOf(near?.before).length,
  },
]

/** On phones what people on their way there need comes first. */
const firstOnPhones = ['happened', 'involved', 'action', 'files']
/**
 * Sections not named there share the place after the last, 4: 'files' has 3, so 'details' comes
 * behind it.
 */
const placeOnPhones = ({ name }: { name: string }) =>
  firstOnPhones.includes(name) ? firstOnPhones.indexOf(name) : firstOnPhones.length

/** The sections that have something to show, with how much that is. */
export function shownOf(sections: IncidentSection[], incident: OpenIncident, wide: boolean) {
  // The order of steps matters. Width comes first, so nothing is counted for a section that a
  // phone leaves out. Then the count function gives way to its number, and the filter needs a real
  // 0 to drop a section: one without count has undefined, which isn't 0, and stays. Only after
  // that does 0 become undefined, so that a section kept by shown has no zero beside its name.
  const all = sections
    .filter((section) => wide || !section.wide)
    .map((section) => ({ ...section, count: section.count?.(incident) }))
    .filter((section) => section.shown?.(incident) ?? section.count !== 0)
    .map((section) => ({ ...section, count: section.count || undefined }))
  // The sort is stable, so sections with the same place keep the order of their list; toSorted
  // works on a copy.
  return wide ? all : all.toSorted((a, b) => placeOnPhones(a) - placeOnPhones(b))
}

/** What goes on about it. */
export const accompanying = (): IncidentSection[] => [
  {
    name: 'notes',
    label: label('incident', 2077, 'Notes'),
    view: IncidentNotes,
    // Notes that haven't arrived count as 0, which hides nothing by itself, since shown is asked
    // instead.
    count: ({ notes }) => notes.list.value?.length ?? 0,
    // Without a button above the page they begin here.
    shown: ({ notes: { mayRead, list } }) =>
      mayRead && (!!list.value?.length || list.state === 'failed' || !remoteFlag('incident-detail-add-note')),
  },
  {
    name: 'tasks',
    label: label('incident', 3610, 'Tasks'),
    view: IncidentTasks,
    count: ({ record }) => listOf(record.linked_tasks).length,
    // Rights alone decide: with one of them the section stands even without tasks, and without
    // both it is gone even if tasks are linked.
    shown: () => can('taskCheckLists') || can('taskCheckLists', 'add'),
  },
  {
    name: 'trail',
    label: label('incident', 2798, 'Audit trail'),
    view: IncidentTrail,
    padded: true,
    // Also people who see no notes may know who changed what.
    shown: () => [1, 2, 3, 4, 6].some((code) => same(code, permission('comms'))),
  },
]

/** Other records that belong to it. */
export const linked = (): IncidentSection[] => [
  {
    name: 'people',
    label: label('incident', 2760, 'People'),
    view: IncidentPeople,
    count: ({ record }) => countPeople(record),
  },
  {
    name: 'vehicles',
    label: label('incident', 2769, 'Vehicles'),
    view: IncidentVehicles,
    // Whoever lacks the right gets 0, and as there is no shown, that removes the section however
    // many vehicles are linked.
    count: ({ record }) => (can('vehicle') ? listOf(record.linked_vehicles).length : 0),
  },
  {
    name: 'places',
    label: label('app_common', 3172, 'Places'),
    view: part(loadMaps),
  },
  {
    name: 'goods',
    label: label('incident', 2756, 'Goods'),
    view: part(() => import('./IncidentGoods.vue')),
    padded: true,
    count: ({ record }) => listOf(record.linked_products?.products).length,
  },
  {
    name: 'equipment',
    label: label('incident', 2784, 'Equipment'),
    view: IncidentEquipment,
    count: ({ record }) => listOf(record.linked_equipment_incident).length,
  },
  {
    name: 'events',
    label: label('incident', 2781, 'Calendar'),
    view: IncidentEvents,
    count: ({ record }) => listOf(record.linked_events).length,
  },
  {
    name: 'incidents',
    label: label('incident', 2499, 'Incidents'),
    view: part(() => import('./panels/LinkedIncidentsPanel.vue')),
    padded: true,
    // With mayLink a count of 0 doesn't hide the section; it then shows without a number.
    count: ({ record }) => listOf(record.linked_incident).length,
    // Here people link the first.
    shown: ({ record }) => mayLink(record) || !!record.linked_incident?.length,
  },
  {
    name: 'titles',
    label: 'Linked Titles',
    view: part(() => import('@/shared/registers/titles/LinkedTitles.vue')),
    padded: true,
    // All three have to hold, and whether any titles are linked plays no part.
    shown: ({ record: { incident_details } }) =>
      remoteFlag('web-monitoring') && can('incidentReport', 'add') && !isOn(incident_details.only_read),
  },
  {
    name: 'resources',
    label: 'Help and documents',
    view: part(() => import('./panels/ResourcesPanel.vue')),
    padded: true,
    wide: true,
    // One entry in any of the four lists is enough. They aren't added up, so no number stands
    // beside the name.
    shown: ({ record }) =>
      [record.linked_documents_, record.linked_faqs_, record.linked_usefulllinks_, record.linked_video_].some(
        (list) => listOf(list).length,
      ),
  },
  {
    name: 'export',
    label: label('app_common', 3573, 'Export'),
    view: part(() => import('./panels/PdfPanel.vue')),
    padded: true,
    wide: true,
    // A failed load keeps the section in place; a list that is empty or hasn't come leaves it out.
    shown: ({ templates }) => templates.state === 'failed' || !!templates.value?.length,
  },
]
