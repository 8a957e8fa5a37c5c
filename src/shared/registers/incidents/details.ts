import type { Id } from '@/core/ids'
import type { IncidentTask } from '@/shared/records/tasks/tasks'
import type { ChangeSince } from '@/shared/records/trail/trail'
import type { StoredInjury } from '@/shared/questions/injuries/answers'
import type { Grid } from '@/shared/questions/question'

type Flag = Id | boolean
/** What the server has no value for it leaves out, or says so in words: see `entered`. */
type Text = string | number | null

/** The incident's own fields; odd names and spellings are the server's. */
export interface IncidentDetails {
  inc_id: Id
  reference_no?: string
  incident_title?: string
  bookmark?: Flag

  incident_category?: string
  category_id?: Id | null
  Outcome?: string
  outcome_id?: Id | null
  Type?: string
  type_id?: Id | null
  type_icon?: string
  /** Preferred to the picture. */
  font_type_icon?: string

  status?: Id
  statusName?: string
  incident_priority?: string
  severityName?: string
  score?: Id | null
  is_editable?: Flag
  /** This person was only called to it: they read what it is and where, and add nothing. */
  only_read?: Flag
  /** Somebody else is changing it just now. */
  edit_mode?: Flag
  currently_editing_user?: string

  date?: string
  finish_date?: string | null
  created_time?: string
  last_updated?: string

  reporter?: Id
  reported_by?: string
  reported_pin?: Text
  reported_level?: Text
  reported_telephone?: Text
  reported_mobile?: Text
  reported_email?: Text

  /** 1002 and 5 are unknown, 1000 and 3 a point of interest. */
  location_type?: Id
  latitude?: Id | null
  longitude?: Id | null
  /** How far from the venue somebody called for help, and in which direction: "640 m south-west". */
  way_from_venue?: string
  name?: string
  venue?: string
  venue_code?: Text
  venue_site_number?: Text
  venue_telephone_number?: Text
  /** Site code and site number for phones, where an organisation has others there. */
  Tolvar_site_code?: Text
  Corvel_site_code?: Text
  venue_description?: Text
  address?: Text
  address2?: Text
  address3?: Text
  county?: Text
  postcode?: Text
  Region?: Text
  Country?: Text
  Region_head?: Text
  unknown_location_note?: Text

  police_log_number?: Text
  police_crime_reference_number?: Text
  responding_officer_name?: Text
  responding_officer_collar_number?: Text
  responding_officer_email?: Text
  responding_officer_telephone?: Text
  /** Missing in earlier records, which have one force for both officers. */
  responding_police_force?: Text
  incharge_officername?: Text
  incharge_collar_number?: Text
  incharge_police_force?: Text
  incharge_email?: Text
  incharge_telephone?: Text

  description?: string | null
  /** 0 hides what was done about it. */
  tab_action_taken?: Flag
  digital_signature?: string | null
  is_digital_signature?: Flag
  signature_time?: string
  /** Colleagues may have signed anew; without it, it was whoever reported. */
  signed_by?: string
  /** Who has changed since what was signed. */
  changed_since?: ChangeSince[]
}

/** A value that a status restriction names, and what it is compared with: access level, category, outcome or type. */
export interface StatusRestriction {
  inc_status_validate_type: string
  inc_status_validate_values: Id
}

export interface IncidentStatus {
  id_it: Id
  name_it?: string
  name?: string
  validate_status_restriction?: StatusRestriction[]
  [member: string]: unknown
}

export interface EndorsementButton {
  button_name: string
  selected_name: string
  class?: string
  value: Id
  /** The kind of note that belongs to it; 0 for none. */
  type?: Id
  mandatory?: Flag
}

/** A question with its answers, or a group of them under a title. */
export interface AnsweredQuestion {
  question_id: Id
  question?: string
  question_type?: Id
  group?: boolean
  group_id?: Id
  group_title?: string
  score?: Id | null
  multi?: AnswerFile[]
  answer?: string | AnswerRow[]
}

export interface AnswerRow {
  question: string
  question_type: Id
  answer?: unknown
  score?: Id | null
  multi?: AnswerFile[]
  grid?: Grid | null
  fieldSortIndex?: Id | null
  question_array_index?: Id | null
  /** Of a signature: who has changed since what else was answered there. */
  changed_since?: ChangeSince[]
}

export interface AnswerFile {
  icon?: string
  url: string
  file_name?: string
}

export interface IncidentOffender {
  ofndr_id: Id
  name?: string
  firstname_usr?: string | null
  middlename_usr?: string | null
  lastname_usr?: string | null
  offender_category?: string
  fk_offender_status?: string
  is_currently_banned?: Flag
  offenders_ban_from_date?: string | null
  gender?: string
  police_action_taken?: string | null
  sentenced?: Flag
  term_year?: Id
  term_month?: Id
  term_days?: Id
  result_action_taken?: string | null
  address_usr?: Text
  address_2_usr?: Text
  address_3_usr?: Text
  postcode_usr?: Text
  dob_usr?: Text
  telephone_usr?: Text
  clothing_usr?: Text
  time_added?: Text
}

/** Somebody to whom it happened, or who saw it; each kind has its own id. */
export interface IncidentPerson {
  id_victim?: Id
  id_wit?: Id
  Name?: string
  p_tel?: Text
  p_phone?: Text
  p_email?: Text
}

export interface IncidentVehicle {
  id_vtk: Id
  licence_plate_vtk?: Text
  plate_type?: Text
  colour_vtk?: Text
  make_vtk?: Text
  model_vtk?: Text
  incident_linked?: Id
  offender_linked?: Id
}

/** An incident that somebody linked to this one. */
export interface JoinedIncident {
  inc_id?: Id
  linked_inc?: Id
  reference_no?: string
  category?: string
  outcome?: string | null
  type?: string
  status?: string
  date?: string
  latitude?: Id | null
  longitude?: Id | null
  name?: string
  title?: string
}

/** An incident near in place and time. */
export interface NearIncident {
  inc_id: Id
  ref?: string
  title?: string | null
  incident_category?: string
  Type?: string
  Outcome?: string
  statusName?: string
  created_time?: string
  distance?: string
  linked: Flag
}

export interface IncidentGoods {
  products?: {
    product_type?: string
    product_brand?: string
    product_code?: string
    product_name?: string
    product_size?: string
    unit_value?: Id
    quantity?: Id
    recovered_qty?: Id
    damaged_qty?: Id
  }[]
  recovered_products_quantity?: Id
  recovered_products_value?: Id
  damaged_products_quantity?: Id
  damaged_products_value?: Id
  total_products_quantity?: Id
  total_products_value?: Id
}

/** A number of a keyholder, and what came of calling it. */
export interface CalledNumber {
  number?: string | null
  call_log_outcome?: string | null
  call_log_datetime?: string | null
  call_log_note?: string | null
}

export interface CalledKeyholder {
  user_id?: Id
  user_name?: string
  job_profile?: string
  personal_mobile?: CalledNumber
  work_mobile?: CalledNumber
  home_phone?: CalledNumber
  work_extension?: CalledNumber
}

export interface IncidentFile {
  incident_file_id: Id
  type: string
  icon?: string
  file_name: string
  url: string
}

export interface CivilRecovery {
  ofndr_id: Id
  civil_recovery_value?: Id
  civil_recovery_product_stock_value?: Id
  civil_recovery_status?: string
  civil_recovery_status_id?: Id | null
  civil_recovery_status_updated?: string
  civil_recovery_number?: string
  civil_recovery_note?: string
  civil_recovery_enforcement?: unknown
}

/** A venue of an incident that happened at several. */
export interface IncidentVenue {
  id: Id
  name: string
  postcode?: string | null
  venue_code?: string | null
  site_number?: string | null
  latitude?: Id | null
  longitude?: Id | null
}

/** What belongs to an incident from the library. */
export interface LinkedResource {
  id?: Id
  title?: string
  /** The answer to a question. */
  detail?: string
  icon?: string
  url?: string
  file_dwn?: string
  bookmark?: Id
  label?: string
  date?: string
  date_label?: string
  size?: string
  size_label?: string
  title_lks?: string
  image_lks?: string
  url_lks?: string
  dateadded_lks?: string
}

/** All that the server tells about one incident. */
export interface IncidentDetailRecord {
  incident_details: IncidentDetails
  /** The incidents before and after it; 0 is none. */
  link?: { previous?: Id; next?: Id }

  status_edit?: boolean
  status_list?: IncidentStatus[]
  priority_edit?: boolean
  priority_list?: { id: Id; name: string }[]
  severity_edit?: boolean
  severity_list?: { id: Id; name: string }[]
  endrose_feature?: boolean
  endrose_status?: EndorsementButton[]
  endrose_current_status_message?: string

  dyn_question_answer?: AnsweredQuestion[]
  dyn_question_answer_group?: boolean
  linked_offenders?: IncidentOffender[]
  linked_victim?: IncidentPerson[]
  linked_witness?: IncidentPerson[]
  injury?: (StoredInjury & { Name?: string })[]
  linked_vehicles?: IncidentVehicle[]
  linked_incident?: JoinedIncident[]
  possible_linked_incidents?: { after?: NearIncident[]; before?: NearIncident[] }
  linked_locations?: unknown[]
  linked_products?: IncidentGoods
  linked_equipment_incident?: {
    status_vtk?: string
    asset_no_vtk?: string
    equipment_quantity?: Id
    equipment_sub_total?: Id
  }[]
  linked_events?: { title_cal: string }[]
  linked_tasks?: IncidentTask[]
  linked_documents_?: LinkedResource[]
  linked_faqs_?: LinkedResource[]
  linked_video_?: LinkedResource[]
  linked_usefulllinks_?: LinkedResource[]
  keyholder?: CalledKeyholder[]
  incident_files?: IncidentFile[]
  Civil_recovery_offenders?: CivilRecovery[]
  multiple_location?: IncidentVenue[]
  /** Where the reporter went while they wrote. */
  user_movement?: { lat: Id; lng: Id }[]
}
