import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { modules, type ModuleRole } from '@/core/modules'
import { can } from '@/core/rights'
import { formOf, listAddress } from './modules'
import { openRecord } from './openRecord'
import { router } from './router'

const to = (path: string) => async () => void (await router.push(path))

/** A list that those who may only add don't see. With a type it shows a part of itself, such as "my_offenders". */
const list = (role: ModuleRole) => async (type?: string) => {
  if (can(role, 'view')) await router.push(listAddress(role, { type }))
}
const add = (role: ModuleRole) => to(formOf(role)!.path)

/** Which of the two lists of people somebody looked at last; their screen stores that until they sign out. */
const lastingLists = ['moveToVictimList', 'moveToWitnessList']

const staff = list('staff')
const profile = list('profile')
const venues = list('venuesManager')
const keyholders = list('keyholder')

/** Words that open something else than the form for reports. */
const kinds: Record<string, string> = {
  appointment: '/createAppointment',
  Patients: '/PatientsMain',
  absence: '/absenceMain',
  holiday: '/holidayMain',
  Calendar: '/workingHoursMain',
}

/**
 * The ways into every module's screens, for whatever is no plain link. A screen with several panes finds the one that
 * is meant as `pane` in its route's query; without it, it shows its list. All ways are here, also for screens that come
 * later.
 */
export const globalNavigations = {
  staffDirectory: staff,
  employmentStaffDirectory: staff,
  showStaffDirectory: staff,
  showStaff: profile,
  employmentStaffProfile: profile,
  addStaff: add('staff'),
  venueDirectory: venues,
  employmentVenueDirectory: venues,
  keyholderDirectory: keyholders,
  employmentKeyholderDirectory: keyholders,
  employmentRotaManagement: list('rota_management'),
  emploumentHome: to('/employmentHome'),

  offenderListView: list('offender'),
  viewVehicle: list('vehicle'),
  /** What somebody looked at last there goes before what the caller wants. */
  viewVictimWitness: (type?: string) =>
    list('victimWitness')(lastingLists.includes(keys.get('listType')) ? undefined : type),
  viewEquipments: list('Equipment'),
  addNewOffender: add('offender'),
  addNewVehicle: add('vehicle'),
  addNewVictimWitness: add('victimWitness'),
  addNewtaskAndCheckList: add('taskCheckLists'),

  viewCommsTask: list('inMail'),
  viewCommsTaskAiert: to('/inboxView?type=alert'),
  viewCommsTaskNotification: list('alertNotification'),
  viewCommsTaskComms: list('comms'),
  viewCommsTaskChecklist: list('taskCheckLists'),
  viewConferenceBridge: list('conferenceBridge'),
  viewCommsTaskHome: to('/commsTasks'),

  /** The form for a new report, or what one of the words of `kinds` names. */
  async addIncidentMainCtrl(catId?: Id, linkedIncidentId?: Id, outcome?: Id, type?: Id): Promise<void> {
    const preset = catId && catId !== 'incident' ? [catId, ...(outcome && type ? [outcome, type] : [])] : []
    const path = kinds[catId!] ?? ['/createIncident', ...preset.map(encodeURIComponent)].join('/')
    await router.push({ path, query: { linked_incident_id: linkedIncidentId } })
  },

  async viewIncidentdetail(report?: { inc_id: Id }): Promise<void> {
    await openRecord(modules.incidentReport, report?.inc_id)
  },

  /** The reports of a category, for those who may do more than add to it. */
  async checkPermissionRedirecTo(category: Id, entry: { access_permission: Id }): Promise<void> {
    if (!same(entry.access_permission, 6)) await router.push(`/incidentView/${encodeURIComponent(category)}`)
  },
}
