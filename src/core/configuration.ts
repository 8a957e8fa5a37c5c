import { getMany } from 'idb-keyval'
import { shallowReactive } from 'vue'
import type { Id } from './ids'
import { cacheTables, dataBaseObj, type CacheTable } from './tables'

/** A permission (1 to 4, 6 or 7), choice or flag as the server sends it, now a number and now a text. */
export type Code = number | string

export interface UserRecord {
  app_access_restrictions_user: Record<string, Code>
  user_config?: {
    idle_time_out?: Code
    time_out?: Code
    idle_time_out_period?: Code
    id_ulv?: Code
    view_other_recent_logins?: Code
    restrict_accessto_venues?: Code
    geo_location_tracking?: Code
  }
  venues_assigned?: Id[]
  /** Which telephone numbers of colleagues are shown: "1" work mobile, "2" personal mobile, "3" home, "4" extension. */
  display_phone_numbers_staff?: Code[]
  /** What may come of a call to a keyholder. */
  key_holders_phone_call_outcomes?: Record<string, string>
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
  /** Of tasks: phones offer to add one at an incident. */
  display_in_incident_view?: Code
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
  /** 1 where a category of incidents is rated so. */
  priority?: Code
  severity?: Code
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

/** What the organisation says about something that it names; odd spellings are the server's. */
export interface FieldLabel {
  lable_name?: string
  /** The name of a field of a venue; its label may say more. */
  display_name?: string
  /** 1 where an answer is mandatory. */
  required_information?: Code
  question_hint?: string
  /** 1 where profiles show the field that it names. */
  show_profile?: Code
}

export type LabelTexts = Record<string, Record<string, FieldLabel>>

/** The documents that decide what the pages show; the others are typed where they are used. */
interface Documents {
  userInfo: UserRecord
  appMenuConfig: MenuConfiguration
  FeatureFlag: { flag: string; value: unknown }[]
  agGridConfig: { aggrid_configuration?: Code; aggrid_configuration_incident_list?: Code }
  AllFieldLabels: LabelTexts
  ListIncidentReportFieldLabels: { data: Record<string, FieldLabel> }
}

/** Documents that grow with the organisation, or that one screen alone wants: read when somebody needs them. */
const readLater = [
  'listVenues',
  'ownVenues',
  'listSwasArea',
  'countryStateVenuZoneCity',
  'linkedStaffList',
  'keyholders',
  'dynamicQuestion',
  'incidentColumnInfo',
  'elasticSearchConfig',
  'elasticSearchTaskConfig',
] as const satisfies CacheTable[]

type HeldTable = Exclude<CacheTable, (typeof readLater)[number]>

const held = cacheTables.filter((name): name is HeldTable => !readLater.some((later) => later === name))

/**
 * What the server said about this user's organisation, kept on the device and read at once by every screen. Pages
 * load it before they show anything.
 */
class Configuration {
  private readonly documents = shallowReactive<Partial<Record<HeldTable, unknown>>>({})

  async load(): Promise<void> {
    const tables = await getMany<{ items: unknown[] } | undefined>([...held])
    held.forEach((name, index) => (this.documents[name] = tables[index]?.items[0]))
  }

  /** A document, or nothing while the device has none: `get('userInfo')`, `get<SosSettings>('sosSettings')`. */
  get<Name extends keyof Documents>(name: Name): Documents[Name] | undefined
  get<Document>(name: HeldTable): Document | undefined
  get(name: HeldTable): unknown {
    return this.documents[name]
  }

  /** Replaces documents on the device, all or none, and for every screen that shows them. */
  async replace(documents: Partial<Record<CacheTable, unknown>>): Promise<void> {
    await dataBaseObj.replaceDocuments(documents)
    this.show(documents)
  }

  /** Gives documents to the screens of this page alone. */
  show(documents: Partial<Record<CacheTable, unknown>>): void {
    for (const name of held) if (name in documents) this.documents[name] = documents[name]
  }

  /** Forgets every document, here and on the device, but nothing that waits to be sent. */
  async clear(): Promise<void> {
    await dataBaseObj.clearAllTableData()
    for (const name of held) delete this.documents[name]
  }
}

export const configuration = new Configuration()
