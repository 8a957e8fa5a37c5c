import type { Id } from '@/core/ids'

/** What a shift and a default shift have in common. Times come as "08:00:00". */
interface Duty {
  id_ssi: Id
  shift_staff_id: Id
  /** A day and a time: "04/01/2027 08:00:00". */
  shift_start_date_time_ssi: string
  shift_end_date_time_ssi: string
  shift_start_time_ssi: string
  shift_end_time_ssi: string
  /** In minutes, as somebody typed it. */
  shift_break_time_ssi?: string
  shift_notes_ssi?: string
  shift_location_ssi?: Id | null
  shift_venue_area_ssi?: Id | null
  shift_job_role_ssi?: Id | null
}

/** One shift of one member of staff. */
export interface RotaShift extends Duty {
  week_no_ssi: Id
  eventColor1?: string
}

/** A shift that somebody usually has on a weekday. */
export interface RotaDefaultShift extends Duty {
  /** "Monday" to "Sunday" */
  day_name_dssi: string
}

/** What one member of staff has on one day. */
export interface RotaDay {
  shift_info: RotaShift[]
  working_hours: { working_hour_start: string; working_hour_end: string; eventColour?: string }[]
  holiday: {
    holiday_start_date: string
    holiday_end_date: string
    eventColor1?: string
    eventColor2?: string
  }[]
  absence: {
    absence_start_date: string
    absence_end_date: string
    eventColor1?: string
    eventColor2?: string
  }[]
}

/** Days by member of staff, and then by date. */
export type StaffDays = Record<string, Record<string, RotaDay>>

export interface RotaStaff {
  id_usr: Id
  firstname_usr: string
  lastname_usr: string
  job_profile?: string
  /** Where they work, as far as the person may know. */
  venue_name?: string | null
  /** Address of a picture. */
  profile_icon?: string
}

export interface JobRole {
  id_rlp: Id
  title_rlp: string
}

export interface RotaArea {
  id_vna: Id
  title_vna: string
}
