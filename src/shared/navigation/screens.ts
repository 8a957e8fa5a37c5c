import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { hasViewPermission, menus, moduleName } from '@/core/menus'
import { sections, type ModuleRole } from '@/core/modules'
import { can } from '@/core/rights'
import { canOpen } from './router'

type Section = keyof typeof sections

/** A screen that the user may open, as menus and homes offer it. */
export interface OpenScreen {
  /** What the menu entry is found by. */
  actionId: string
  role?: ModuleRole
  /** The organisation's own name for it. */
  title: string
  icon: string
  path: string
  /** What it is for, in the organisation's words. */
  hint?: string
}

/** A form for a new record. */
export interface AddForm {
  title: string
  path: string
}

type Place = [role: ModuleRole, path: string, icon: string, actionId: string]

/** What the sections hold, in the order of the menu. */
const places: Partial<Record<Section, Place[]>> = {
  security: [
    ['incidentReport', '/incidentView', 'flag', 'sideMenuItemIncidentAllView'],
    ['offender', '/offenderView', 'person_search', 'sideMenuItemOffender'],
    ['vehicle', '/vehicle', 'directions_car', 'sideMenuItemVehicle'],
    ['victimWitness', '/securityVictimwitness', 'recent_actors', 'sideMenuItemVictimWitness'],
  ],
  commsTask: [
    ['inMail', '/inboxView', 'mail', 'sideMenuItemInMail'],
    ['alertNotification', '/alerts', 'campaign', 'sideMenuItemAlertNotification'],
    ['comms', '/comms', 'comment', 'sideMenuItemComms'],
    ['taskCheckLists', '/taskAndCheckList', 'task_alt', 'sideMenuItemTaskChecklist'],
    ['conferenceBridge', '/conferenceBridge', 'mic', 'sideMenuItemConferenceBridge'],
  ],
  resources: [
    ['documentsLibrary', '/docs', 'description', 'sideMenuResourceDoc'],
    ['linksManager', '/links', 'link', 'sideMenuResourceLink'],
    ['videoGalleryManager', '/vids', 'smart_display', 'sideMenuResourceVids'],
    ['faqManager', '/faqs', 'help', 'sideMenuResourceFaq'],
    ['newsManager', '/news', 'newspaper', 'sideMenuResourceNews'],
  ],
  employment: [
    ['profile', '/myprofile', 'person', 'sideMenuItemMyProfile'],
    ['staff', '/staff-directory', 'groups', 'sideMenuItemStaff'],
    ['working_hours', '/workingHoursMain', 'calendar_month', 'sideMenuItemWorkingHour'],
    ['absence', '/absenceMain', 'medical_services', 'sideMenuItemAbsence'],
    ['holiday', '/holidayMain', 'flight', 'sideMenuItemHoliday'],
    ['rota_management', '/rotaManagement', 'schedule', 'sideMenuItemRotaManagement'],
    ['Equipment', '/Equipment', 'inventory_2', 'sideMenuItemEquipment'],
    ['venuesManager', '/employmentMain?pane=venueDirectory', 'location_on', 'sideMenuItemVenuesManager'],
    ['keyholder', '/employmentMain?pane=keyholderDirectory', 'key', 'sideMenuItemKeyholder'],
  ],
}

const forms: Partial<Record<ModuleRole, AddForm>> = {
  offender: { title: 'Add offender', path: '/offenderView?pane=add' },
  vehicle: { title: 'Add vehicle', path: '/vehicle?pane=add' },
  victimWitness: { title: 'Add victim or witness', path: '/securityVictimwitness?pane=add' },
  taskCheckLists: { title: 'Add task', path: '/taskAndCheckList/add' },
  staff: { title: 'Add staff', path: '/staff-directory?pane=add' },
}

/** The form for a new record of a module, as far as the user may fill it in. */
export function addFormOf(role: ModuleRole): AddForm | undefined {
  const form = forms[role]
  return form && menus.byRole[role] && can(role, 'add') && canOpen(form.path) ? form : undefined
}

/** Whether the user may report incidents of some category. */
export const mayReport = () => menus.hasAddAccess && canOpen('/createIncident')

/** Where a module's list opens. */
export function listOf(role: ModuleRole): string | undefined {
  return Object.values(places)
    .flat()
    .find(([known]) => known === role)?.[1]
}

/** The sections in the order in which people find them; those of the organisation's own pages come last. */
const looks: [Section, icon: string, actionId: string][] = [
  ['security', 'shield', 'sideMenuSecurity'],
  ['commsTask', 'forum', 'sideMenuCommsTask'],
  ['resources', 'menu_book', 'sideMenuResource'],
  ['employment', 'badge', 'sideMenuEmployment'],
  ['reporting', 'bar_chart', 'sideMenuReporting'],
]

/** A section with the screens that the user may open there. */
export interface OpenSection {
  /** Its name in addresses, or its number. */
  key: string
  title: string
  icon: string
  actionId: string
  screens: OpenScreen[]
}

/** The sections in which the user finds something. */
export function openSections(): OpenSection[] {
  const own = Object.keys(menus.bySection).filter((key) => !(key in sections))
  return [...looks, ...own.map((key) => [key, 'article', `sideMenuSection${key}`])].flatMap(
    ([key, icon, actionId]) => {
      const entry = menus.bySection[key]
      const screens = entry?.shown ? screensOf(key) : []
      if (!entry || !screens.length) return []
      return [{ key, title: entry.name, icon: entry.page_icon || icon, actionId, screens }]
    },
  )
}

/** The screens of a section that exist and that the user may open, the organisation's own pages last. */
function screensOf(section: string): OpenScreen[] {
  const screens = (places[section as Section] ?? []).flatMap(([role, path, icon, actionId]): OpenScreen[] => {
    const { name, hint, page_icon } = menus.byRole[role] ?? {}
    const screen = { actionId, role, title: name ?? '', icon: page_icon || icon, path, hint }
    const offered = hasViewPermission(role) && canOpen(path) ? [screen] : []
    if (role === 'incidentReport') return [...offered, ...incidentCategories()]
    // Whoever may only add to a module finds its form in place of its list.
    const form = can(role, 'view') ? undefined : addFormOf(role)
    return form ? [{ ...screen, ...form }] : offered
  })
  const id = sections[section as Section] ?? section
  return [...screens, ...ownPages(id)]
}

function incidentCategories(): OpenScreen[] {
  return menus.incidentCategories
    .filter((category) => [1, 3].some((code) => same(code, category.access_permission)))
    .map(({ id, name, hint, app_icon_ref }) => ({
      actionId: `sideMenuItemIncidentView${id}`,
      title: name,
      icon: app_icon_ref || 'flag',
      path: `/incidentView/${encodeURIComponent(id)}`,
      hint: hint || moduleName('incidentReport'),
    }))
    .filter(({ path }) => canOpen(path))
}

function ownPages(section: Id): OpenScreen[] {
  return menus.dynamicPages
    .filter((page) => page.shown && same(page.section_menu_link, section))
    .map((page) => ({
      actionId: `sideMenuItemPage${page.id}`,
      title: page.name,
      icon: page.page_icon || 'article',
      path: `/dynamicDashboard/${encodeURIComponent(page.page_id!)}/${same(page.has_child, 1) ? 1 : 0}`,
      hint: page.hint,
    }))
    .filter(({ path }) => canOpen(path))
}
