import type { Code } from '@/core/configuration'
import type { Id } from '@/core/ids'
import type { Questions } from '@/shared/questions/question'
import type { VenueArea } from '@/shared/device/lists/venueAreas'
import type { EnforcementCharge } from './parts/offenders'
import type { PoliceForce } from './parts/police'

export type FieldId = number
export type FieldsetId = string

/** What the organisation says about one field of the form. */
export interface FieldRecord {
  required?: Id | null
  question_hint?: string | null
  fk_fieldset_id?: Id
  [member: string]: unknown
}

export interface FieldsetRecord {
  config: {
    type: 'static' | 'dynamic'
    fieldset_name?: string
    pk_incident_report_fieldset: Id
    [member: string]: unknown
  }
  grp_title?: string
  /** Field ids in order, 0 where a new page begins; in a "dynamic" fieldset the ids of questions. */
  field_sequence?: Id[]
  fields?: Record<string, FieldRecord>
}

export interface TabRecord {
  config: { pk_incident_report_tabs: Id; name?: string; [member: string]: unknown }
  fieldset_sequence?: Id[]
  fieldset?: Record<string, FieldsetRecord>
}

/** What one outcome with one type hides, shows and offers. */
export interface OutcomeTypeLink {
  outcome_id: Id
  type_id: Id
  /** The fieldsets that it hides. */
  fieldset_id?: Id[]
  /** Signature and comment pages are passed over unless their field is named here. */
  fields_to_show?: Id[]
  load_stock_value?: Id | null
  load_stock_default_value?: Id | null
  restrict_location?: Id
  restrict_location_data?: Id[]
  offender_fields?: { ban?: Id; sanctioned?: Id }
}

/** The organisation's incident form, as the server describes it. */
export interface IncidentConfiguration {
  incident_tabs?: { incident_report_tabs_sequence?: Id[] } & Record<string, TabRecord | Id[]>
  outcome_type_link?: OutcomeTypeLink[]
  /** In miles. */
  venue_radius?: Id
  /** People may move on without valid answers; everything is checked when they submit. */
  skip_validation?: unknown
  enable_incident_sub_type?: unknown
  restrictOutcode?: unknown
  CivilRecoveryRange?: { v_from: Id; v_to: Id; civil_recovery: Id }[]
  CivilRecoveryStatus?: { id_it: Id; [name: string]: unknown }[]
  police_action_taken_list?: unknown[]
  police_action_sentenced_check?: unknown
  offender_ban_list?: Record<string, string>
  offender_status?: Record<string, { id_it: Id; name_it: string; civil_recovery_it: unknown }>
  offendersStatusCheck?: unknown
  sanctioned_list?: unknown[]
  [member: string]: unknown
}

export interface CategoryRecord {
  pk_incident_category: number
  name: string
  outcomeId: Id[]
  /** Fields that a report started in this category leaves out. */
  hideFields?: Id[]
  draft_option?: Id
  access_permission?: Code
  read_only?: Id
  read_only_access_level?: Id[]
  [member: string]: unknown
}

export interface OutcomeRecord {
  id_otc: number
  typeId: Id[]
  name_otc?: string
  description_otc?: string | null
  [member: string]: unknown
}

export interface TypeRecord {
  id_it: number
  name_it: string
  catId: Id[]
  description_it?: string | null
  app_icon_it?: string
  font_type_icon?: string
  swas_area_check?: Id
  assigned_swas?: string[]
  assigned_sectors_check?: Id
  assigned_sectors?: string[]
  assigned_levels_check?: Id
  assigned_levels?: string[]
  user_location_tracking?: Id[]
  [member: string]: unknown
}

/** How incidents are classified: outcomes belong to categories, types to outcomes. */
export interface CategoryOutcomeTypeList {
  category: CategoryRecord[]
  outcome: OutcomeRecord[]
  type: TypeRecord[]
}

export interface CivilRecoveryConfiguration {
  advancedCivilRecoveryForm?: boolean
  civilRecoveryAllowedBasedOnAccessLevel?: number[] | null
  requiredDataForCivilRecoveryFormList?: string[] | null
  allowEarlyReductionForPayment?: unknown
  defaultReductionValue?: Id
  defaultReductionValueAllowOverride?: unknown
  /** What every claim starts with. */
  civilEnforcementList?: EnforcementCharge[]
}

/** All that the form needs to know of the organisation and the person. */
export interface FormConfiguration {
  incident: IncidentConfiguration
  classification: CategoryOutcomeTypeList
  questions: Questions
  /** Which fields of a product line must be filled in. */
  productFields: string[]
  civilRecovery?: CivilRecoveryConfiguration
  /** The areas within venues; `areasOf` finds those of one. */
  areas: VenueArea[]
  /** Those that the organisation deals with. */
  policeForces?: PoliceForce[]
  /** Whether the organisation uses civil recovery at all. */
  hasCivilRecovery: boolean
  /** The venues that have keyholders; nothing while that is not known. */
  venuesWithKeyholders?: string[]
  accessLevel: number
}
