/*
 * Builds the menus that a person sees, from fixed names, the organisation's settings and the
 * person's rights. Modules come first, because sections count the accessible modules and pages
 * within them to decide whether they are open. Home pages and incident categories are made
 * separately, each with the person's right. Modules that the organisation lacks are left out, both
 * from the entries and from the list of what is installed.
 */
import { modules, sections } from '../../../src/core/modules'
import { categoriesOf } from '../../data/categories'
import { NO_ACCESS } from '../../data/fixed/levels'
import { homePageNames, moduleNames, sectionNames } from '../../data/fixed/menu'
import { GUIDES } from '../../data/fixed/sectionPages'
import { pagesOf } from '../sectionPages/pages'
import { settings } from '../../data/fixed/settings'
import { categoryPermission } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'

const CIVIL_RECOVERY = 260

/** Columns of product lines that must be filled in. */
const mandatory = {
  Where: 1,
  Brand: 1,
  Barcode: 0,
  ProductName: 1,
  UnitValue: 1,
  ProductSize: 0,
  Qty: 1,
  RecoveredYes: 1,
}

/** What somebody finds in the menus, each entry with their right to it. */
export function menuConfiguration(store: Store, user: SignedIn) {
  const { missing, home } = settings[user.organisation]
  // Needed twice, as a menu of its own and as the basis of the sections, so it is built before the
  // result.
  const module_menue = moduleEntries(user, missing)
  return {
    activity_wall: 1,
    section_menue: sectionEntries(module_menue),
    dash_menue: dashboards(user, home),
    module_menue,
    pseudo_modules: { [modules.incidentReport]: incidentCategories(store, user) },
    ...installed(missing),
    Product_setting: ['1'],
    Equipment_setting: ['1', '2'],
    config_mandatory_fields_inci_prod: '1',
    ...Object.fromEntries(
      Object.entries(mandatory).map(([column, on]) => [
        `config_mandatory_fields_inci_prod_${column}`,
        String(on),
      ]),
    ),
    ismanage: Number(user.may(modules.staff, 'edit')),
    // 0 lets people choose about which kinds of incidents they hear.
    Advanced_Notification_Area: 0,
    Advanced_Notification_Area_option: ['0', '1', '2'],
  }
}

type ModuleEntry = ReturnType<typeof moduleEntry>

/**
 * The defaults suit an ordinary module; pages pass their own page_id.
 */
function moduleEntry(name: string, section: number, access_permission: number, hint = '', page_id = 0) {
  return {
    name,
    section_menu_link: section,
    access_permission,
    hint,
    module_link_count: 0,
    has_child: 0,
    page_id,
    page_icon: '',
    hide_on_dashboard: 0,
  }
}

function moduleEntries(user: SignedIn, missing: number[]): Record<string, ModuleEntry> {
  // Modules and pages share this one map by id, so a page with the id of a module would replace
  // it.
  const entries: Record<string, ModuleEntry> = {}
  for (const [section, names] of Object.entries(moduleNames)) {
    for (const [id, [name, hint]] of Object.entries(names)) {
      // Ids are object keys and therefore text, while missing holds numbers.
      if (missing.includes(Number(id))) continue
      // All messages in one place are there for whoever has messages.
      const module = Number(id) === modules.messages ? modules.inMail : Number(id)
      // A module for which the person has no recorded right is still listed, with NO_ACCESS;
      // hiding it is left to the receiver.
      entries[id] = moduleEntry(name, Number(section), user.permissions[module] ?? NO_ACCESS, hint)
    }
  }
  // Both modules have to be among the entries by now, since Object.assign throws on an undefined
  // target; neither may be listed as missing.
  Object.assign(entries[modules.alertNotification], { alert: 1, notification: 1 })
  Object.assign(entries[modules.taskCheckLists], { display_in_incident_view: 1, display_in_task_module: 1 })
  // What else a page brings is spread last and so overrides the defaults of moduleEntry, for
  // example its icon. This has to happen before sections are counted, as pages count too.
  for (const { page_id, name, section_menu_link, access_permission, hint, ...page } of pagesOf(user))
    entries[page_id] = { ...moduleEntry(name, section_menu_link, access_permission, hint, page_id), ...page }
  return entries
}

function sectionEntries(entries: Record<string, ModuleEntry>) {
  return Object.fromEntries(
    Object.entries(sectionNames).map(([id, name], orderby) => {
      // Compares numbers, because the section's id is a text key here and a number in the entries.
      const within = Object.values(entries).filter((entry) => entry.section_menu_link === Number(id))
      // Of three entries with one at NO_ACCESS, two count, and the section's right becomes '1'.
      // With none left it becomes NO_ACCESS as text.
      const module_count = within.filter((entry) => entry.access_permission !== NO_ACCESS).length
      // The dashboard section stays open even when nothing in it is accessible.
      const always = Number(id) === sections.dashboard
      const pages = Number(id) === GUIDES ? '1' : '0'
      return [
        id,
        {
          name,
          access_permission: always || module_count ? '1' : String(NO_ACCESS),
          module_count,
          pages,
          page_icon: '',
          orderby,
        },
      ]
    }),
  )
}

/**
 * The default is the page whose id equals the organisation's home, so at most one has it. It is
 * set without regard to the person's right to that page.
 */
const dashboards = (user: SignedIn, home: number) =>
  Object.fromEntries(
    Object.entries(homePageNames).map(([id, name]) => [
      id,
      {
        name,
        default: Number(id) === home,
        access_permission: String(user.permissions[id]),
        module_count: 0,
      },
    ]),
  )

/**
 * Keyed by category id and placed by the caller under the module for incident reports. The right
 * is the person's own, whereas restrict_to_users and read_only are the category's.
 */
function incidentCategories(store: Store, user: SignedIn) {
  return Object.fromEntries(
    categoriesOf(store, user.organisation).map((category) => [
      category.pk_incident_category,
      {
        name: category.name,
        section_menu_link: sections.security,
        access_permission: categoryPermission(user, category.pk_incident_category),
        restrict_to_users: category.restrict_to_users,
        read_only: category.read_only,
        hint: '',
        app_icon_ref: category.icon,
        module_link_count: 0,
        priority: category.priority,
        severity: category.severity,
      },
    ]),
  )
}

/** What the organisation has and how it calls it. */
function installed(missing: number[]) {
  // Drops the grouping by section, which leaves pairs of id and [name, hint].
  const names = Object.values(moduleNames).flatMap((names) => Object.entries(names))
  // Civil recovery is added by hand in the same shape, so it can be listed as missing like the
  // others. The person's rights play no part here.
  const all = [...names, [String(CIVIL_RECOVERY), ['Civil recovery', '']] as const].filter(
    ([id]) => !missing.includes(Number(id)),
  )
  // The same modules twice: as a map by text id, and as a list with numeric ids. Both names in the
  // list are equal, since no renaming is kept here.
  return {
    module_custom_name: Object.fromEntries(
      all.map(([id, [name, tip]]) => [id, { name, adlist_area: '', tip }]),
    ),
    modules_installed: all.map(([id, [name, mod_tip]]) => ({
      mod_id: Number(id),
      original_name: name,
      new_name: name,
      mod_tip,
    })),
  }
}
