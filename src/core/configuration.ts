import { getMany } from 'idb-keyval'
import { shallowReactive } from 'vue'
import { dataBaseObj, type CacheTable } from './tables'

/** A permission as the server sends it: 1 to 4, 6 or 7, as number or text. */
export type Code = number | string

export interface UserRecord {
  app_access_restrictions_user: Record<string, Code>
  user_config: {
    idle_time_out?: Code
    time_out?: Code
    idle_time_out_period?: Code
    id_ulv?: Code
    view_other_recent_logins?: Code
    restrict_accessto_venues?: Code
    geo_location_tracking?: Code
  }
  venues_assigned?: (number | string)[]
}

export interface SectionEntry {
  name: string
  access_permission: Code
  module_count?: Code
  pages?: Code
  page_icon?: string
  orderby?: Code
}

export interface DashboardEntry {
  name: string
  default?: boolean | Code
  access_permission: Code
}

export interface ModuleEntry {
  name: string
  /** The section it belongs to. */
  section_menu_link: Code
  access_permission: Code
  hint?: string
  has_child?: Code
  page_id?: Code
  page_icon?: string
  hide_on_dashboard?: Code
}

/** A part of a module with rights of its own, such as a category of incidents. */
export interface SubModuleEntry {
  name: string
  section_menu_link?: Code
  access_permission: Code
  hint?: string
  app_icon_ref?: string
}

export interface MenuConfiguration {
  section_menue: Record<string, SectionEntry>
  dash_menue: Record<string, DashboardEntry>
  module_menue: Record<string, ModuleEntry>
  pseudo_modules: Record<string, Record<string, SubModuleEntry>>
  module_custom_name?: Record<string, string>
  modules_installed?: Record<string, unknown>
  [setting: string]: unknown
}

export type LabelTexts = Record<string, Record<string, { lable_name?: string }>>

/** The documents that decide what the pages show; the others are typed where they are used. */
interface Documents {
  userInfo: UserRecord
  appMenuConfig: MenuConfiguration
  FeatureFlag: { flag: string; value: unknown }[]
  agGridConfig: { aggrid_configuration?: Code; aggrid_configuration_incident_list?: Code }
  AllFieldLabels: LabelTexts
  ListIncidentReportFieldLabels: { data: Record<string, { lable_name?: string }> }
}

type Document<Name extends CacheTable> = Name extends keyof Documents ? Documents[Name] : unknown

/** Documents that grow with the organisation: read when somebody needs them, never before the page opens. */
const large: CacheTable[] = [
  'listVenues',
  'listSwasArea',
  'countryStateVenuZoneCity',
  'linkedStaffList',
  'keyholders',
  'dynamicQuestion',
]

const small = [
  'userInfo',
  'appMenuConfig',
  'FeatureFlag',
  'agGridConfig',
  'AllFieldLabels',
  'ListIncidentReportFieldLabels',
  'incidentConfig',
  'reportCategories',
  'DropdownLists',
  'sosSettings',
  'QuickAddSet',
  'quickADD',
  'locationComments',
  'markers',
  'advanceFilter',
  'INCIDENT_FILTERS',
  'documentCategories',
  'faqCategories',
  'linkCategories',
  'newsCategories',
  'videoCategories',
  'staffCategorys',
  'staffAccessLevel',
  'victimWitnessCatagory',
  'venueSectors',
  'venueCategories',
] as const satisfies CacheTable[]

/**
 * What the server said about this user's organisation, kept on the device and read at once by every screen. Pages
 * load it before they show anything.
 */
class Configuration {
  private readonly documents = shallowReactive<Partial<Record<CacheTable, unknown>>>({})

  async load(): Promise<void> {
    const tables = await getMany<{ items: unknown[] } | undefined>([...small])
    small.forEach((name, index) => (this.documents[name] = tables[index]?.items[0]))
  }

  get<Name extends (typeof small)[number], Type = Document<Name>>(name: Name): Type | undefined {
    return this.documents[name] as Type | undefined
  }

  /** Replaces documents on the device, all or none, and for every screen that shows them. */
  async replace(documents: Partial<Record<CacheTable, unknown>>): Promise<void> {
    await dataBaseObj.replaceTables(
      Object.fromEntries(
        Object.entries(documents).map(([name, value]) => [name, name === 'dynamicQuestion' ? value : [value]]),
      ) as Partial<Record<CacheTable, unknown[]>>,
    )
    for (const [name, value] of Object.entries(documents) as [CacheTable, unknown][]) {
      if (!large.includes(name)) this.documents[name] = value
    }
  }

  /** Forgets every document, here and on the device, but nothing that waits to be sent. */
  async clear(): Promise<void> {
    await dataBaseObj.clearAllTableData()
    for (const name of small) delete this.documents[name]
  }
}

export const configuration = new Configuration()
