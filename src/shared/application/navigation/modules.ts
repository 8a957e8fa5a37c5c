import { address } from '@/core/addresses'
import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { modules, type ModuleRole, type sections } from '@/core/modules'
import type { SymbolName } from '@/elements/shell/symbols'

export type Section = keyof typeof sections

/** A form for a new record. */
export interface AddForm {
  title: string
  path: string
}

/** Where people meet a module. Menus, homes, search, notifications and links all lead by this. */
interface ModulePlace {
  section: Section
  list: string
  icon: SymbolName
  /** What its menu entry is found by. */
  actionId: string
  /** Where a record opens, with ":id" in the place of its id; the list's own address names it otherwise. */
  record?: string
  /** What the form for a new record is called; `pane=add` of the list's address unless it lies elsewhere. */
  add?: string | AddForm
}

/** In the order of the menu. */
const places: Partial<Record<ModuleRole, ModulePlace>> = {
  incidentReport: {
    section: 'security',
    list: '/incidentView',
    icon: 'flag',
    actionId: 'sideMenuItemIncidentAllView',
    record: '/incident/:id/detail',
  },
  offender: {
    section: 'security',
    list: '/offenderView',
    icon: 'person_search',
    actionId: 'sideMenuItemOffender',
    add: 'Add offender',
  },
  vehicle: {
    section: 'security',
    list: '/vehicle',
    icon: 'directions_car',
    actionId: 'sideMenuItemVehicle',
    add: 'Add vehicle',
  },
  victimWitness: {
    section: 'security',
    list: '/securityVictimwitness',
    icon: 'recent_actors',
    actionId: 'sideMenuItemVictimWitness',
    add: 'Add victim or witness',
  },

  inMail: {
    section: 'commsTask',
    list: '/inboxView',
    icon: 'mail',
    actionId: 'sideMenuItemInMail',
    record: '/inboxView?type=inbox&id=:id',
    add: 'New message',
  },
  alertNotification: {
    section: 'commsTask',
    list: '/alerts',
    icon: 'campaign',
    actionId: 'sideMenuItemAlertNotification',
    record: '/inboxView?type=alert&id=:id',
  },
  comms: {
    section: 'commsTask',
    list: '/comms',
    icon: 'comment',
    actionId: 'sideMenuItemComms',
    record: '/inboxView?type=comms&id=:id',
  },
  taskCheckLists: {
    section: 'commsTask',
    list: '/taskAndCheckList',
    icon: 'task_alt',
    actionId: 'sideMenuItemTaskChecklist',
    record: '/taskAndCheckList/view/:id',
    add: { title: 'Add task', path: '/taskAndCheckList/add' },
  },
  conferenceBridge: {
    section: 'commsTask',
    list: '/conferenceBridge',
    icon: 'mic',
    actionId: 'sideMenuItemConferenceBridge',
    add: 'Book conference',
  },

  documentsLibrary: {
    section: 'resources',
    list: '/docs',
    icon: 'description',
    actionId: 'sideMenuResourceDoc',
  },
  linksManager: { section: 'resources', list: '/links', icon: 'link', actionId: 'sideMenuResourceLink' },
  videoGalleryManager: {
    section: 'resources',
    list: '/vids',
    icon: 'smart_display',
    actionId: 'sideMenuResourceVids',
  },
  faqManager: { section: 'resources', list: '/faqs', icon: 'help', actionId: 'sideMenuResourceFaq' },
  newsManager: { section: 'resources', list: '/news', icon: 'newspaper', actionId: 'sideMenuResourceNews' },

  profile: {
    section: 'employment',
    list: '/myprofile',
    icon: 'person',
    actionId: 'sideMenuItemMyProfile',
  },
  staff: {
    section: 'employment',
    list: '/staff-directory',
    icon: 'groups',
    actionId: 'sideMenuItemStaff',
    record: '/profile/:id',
    add: { title: 'Add staff', path: '/employmentMain/addStaff' },
  },
  working_hours: {
    section: 'employment',
    list: '/workingHoursMain',
    icon: 'calendar_month',
    actionId: 'sideMenuItemWorkingHour',
  },
  absence: {
    section: 'employment',
    list: '/absenceMain',
    icon: 'medical_services',
    actionId: 'sideMenuItemAbsence',
  },
  holiday: { section: 'employment', list: '/holidayMain', icon: 'flight', actionId: 'sideMenuItemHoliday' },
  rota_management: {
    section: 'employment',
    list: '/rotaManagement',
    icon: 'schedule',
    actionId: 'sideMenuItemRotaManagement',
  },
  Equipment: {
    section: 'employment',
    list: '/Equipment',
    icon: 'inventory_2',
    actionId: 'sideMenuItemEquipment',
    add: 'Add equipment',
  },
  venuesManager: {
    section: 'employment',
    list: '/employmentMain/venueDirectory',
    icon: 'location_on',
    actionId: 'sideMenuItemVenuesManager',
    record: '/employmentMain/venueDetail?id=:id',
  },
  keyholder: {
    section: 'employment',
    list: '/keyholders',
    icon: 'key',
    actionId: 'sideMenuItemKeyholder',
  },
}

/** What has a number of its own within a module, or beside it. */
const kinds: Record<string, string> = {
  '257w': '/securityVictimwitness?type=witness&id=:id',
  36: '/inboxView?type=notification&id=:id',
  // Whoever searches for somebody or some place wants to call or find it: a card in the list, not the whole profile.
  '145c': '/staff-directory?id=:id',
  '33c': '/employmentMain/venueDirectory?id=:id',
}

export const rolesIn = (section: string): ModuleRole[] =>
  (Object.keys(places) as ModuleRole[]).filter((role) => places[role]!.section === section)

export const placeOf = (role: ModuleRole): ModulePlace | undefined => places[role]

export function formOf(role: ModuleRole): AddForm | undefined {
  const { list, add } = places[role] ?? {}
  return typeof add === 'string' ? { title: add, path: address(list!, { pane: 'add' }) } : add
}

/** The role of a module that is named by its number; a number with a letter is a kind of record within it. */
export const roleOf = (moduleId: Id): ModuleRole | undefined =>
  (Object.keys(modules) as ModuleRole[]).find((role) => same(modules[role], parseInt(String(moduleId), 10)))

/** What a list shows of its module; all of it, unless said otherwise. */
export interface ListPart {
  /** Such as "my_vehicle". */
  type?: string
  /** Only the records of one colleague or venue. */
  staff?: Id
  venue?: Id
}

export function listAddress(role: ModuleRole, part: ListPart = {}): string {
  return address(places[role]!.list, { ...part })
}

/** Where an incident is changed, or a draft gone on with. */
export const incidentFormAddress = (id: Id) => address('/incident', id, 'edit')

/** Where a record opens, named by the number of its module. */
export function recordAddress(moduleId: Id, id: Id): string | undefined {
  const role = roleOf(moduleId)
  const place = role && places[role]
  const path = kinds[moduleId] ?? place?.record
  if (path) return path.replace(':id', encodeURIComponent(id))
  return place && address(place.list, { id })
}
