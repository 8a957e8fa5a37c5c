import { constanObject } from '@/core/addresses'
import { configuration } from '@/core/configuration'
import type { Id } from '@/core/ids'
import type { RowPage } from '@/core/loaded'
import { webRequestObject } from '@/core/requests'
import { among, mergeHvl, type HVLConditionList } from '@/shared/search/conditions/conditions'
import { linkedStaffList } from '@/shared/device/lists/lists'
import { once } from '@/shared/device/lists/once'
import { listed, listedById, type ListRequest } from './listed'

/** Somebody as the service's staff list has them. */
export interface StaffRow {
  staff_id: Id
  staff_name?: string | null
  email?: string | null
  active?: Id
  level?: Id
  keyholder?: Id
  user_reference?: string
  is_online?: Id
  home_number?: string
  personal_mobile?: string
  work_mobile?: string
  work_extension?: string
  organisation_id?: Id
  organisation_name?: string
  region_id?: Id
  region_name?: string
  job_profile?: string
  /** All of them, joined by commas. */
  venue_name?: string | null
}

/** Somebody as screens and pickers know them. */
export type StaffRecord = ReturnType<typeof reFormatStaffs>

export function reFormatStaffs(row: StaffRow) {
  const { staff_id } = row
  const staff_name = row.staff_name ?? ''
  const email = row.email ?? ''
  const [firstname_usr = '', lastname_usr = ''] = staff_name.split(' ')
  return {
    id: staff_id,
    key: staff_id,
    value: staff_id,
    id_usr: staff_id,
    name: staff_name,
    caption: staff_name,
    firstname_usr,
    lastname_usr,
    email_usr: email,
    email_label: `${staff_name} <${email}>`,
    active_usr: row.active,
    level_ulv: row.level,
    user_reference: row.user_reference,
    is_online: row.is_online,
    keyholder: row.keyholder,
    home_number: row.home_number,
    personal_mobile: row.personal_mobile,
    mobile_usr: row.work_mobile,
    work_mobile: row.work_mobile,
    work_ext_usr: row.work_extension,
    work_extension: row.work_extension,
    organisation_id: row.organisation_id,
    organisation_name: row.organisation_name,
    region_id: row.region_id,
    region_name: row.region_name,
    job_profile: row.job_profile,
    venue_name: row.venue_name,
    E_pin_usr: '',
    postcode_usr: '',
    telephone_usr: '',
  }
}

/** What somebody does and where, which tells them from others of their name. */
export const workOf = ({ job_profile, venue_name }: Pick<StaffRow, 'job_profile' | 'venue_name'>) =>
  [job_profile, venue_name].filter(Boolean).join(' · ')

const staff = { url: constanObject.GET_LIST_STAFF, stored: storedStaff }

const named = (text: string): HVLConditionList =>
  text ? [{ key: 'staff_name', value: text, op: 'contains' }] : []

const stillHere: HVLConditionList = [{ key: 'active', op: '=', value: '1' }]

interface StaffRequest extends ListRequest {
  /** Also those who have left: filters find what they did. */
  everybody?: boolean
}

/** Staff for pickers and forms. */
export const staffUtilService = {
  /** A page of staff whose name contains the text. */
  async search(text: string, { everybody, ...request }: StaffRequest = {}): Promise<RowPage<StaffRecord>> {
    const conditions = mergeHvl(request.conditions, everybody ? [] : stillHere, named(text)).hvl
    return formatted(await listed(staff, { ...request, conditions }))
  },

  async getStaffsById(ids?: Id[], { limit = 1000, ...request }: ListRequest = {}): Promise<StaffRecord[]> {
    return listedById(ids ?? [], async (portion) => {
      const found = await listed(staff, { ...request, limit, conditions: [among('staff_id', portion)] })
      return formatted(found).rows
    })
  },

  getAssignedStaffIds(): Id[] {
    const user = configuration.get('userInfo') as { staffs_assigned?: Id[] } | undefined
    return user?.staffs_assigned ?? []
  },
}

/** Of reporters, people choose among those assigned to them, if there are any. */
export function myStaff(): HVLConditionList {
  const assigned = staffUtilService.getAssignedStaffIds()
  return assigned.length ? [among('staff_id', assigned)] : []
}

export interface AccessLevel {
  id_ulv: Id
  level_ulv: string
  /** Whether its people may open dashboards, where the service tells. */
  dashboards?: boolean
}

/** Staff as the service has them, for choosing whom to share with or to give a task to. */
export const staffService = {
  getStaffAccessLevels: once(async () => {
    const url = constanObject.GET_STAFF_ACCESS_LEVEL
    return (await webRequestObject.postRequest<{ data: AccessLevel[] }>('GET', url, null, 101)).data
  }),

  /** The first active staff whose name contains the text. */
  async getStaffMembers(text: string, signal?: AbortSignal): Promise<StaffRow[]> {
    const conditions = mergeHvl(named(text), stillHere).hvl
    return (await listed(staff, { conditions, requestType: 102, signal })).rows
  },

  async getStaffMembersSelected(ids: Id[], signal?: AbortSignal): Promise<StaffRow[]> {
    if (!ids.length) return []
    const request = { limit: ids.length, conditions: [among('staff_id', ids)] }
    return (await listed(staff, { ...request, requestType: 103, signal })).rows
  },
}

function formatted({ rows, total }: RowPage<StaffRow>): RowPage<StaffRecord> {
  return { rows: rows.map(reFormatStaffs), total }
}

async function storedStaff(): Promise<StaffRow[]> {
  return ((await linkedStaffList.stored()) ?? []).map((known) => ({
    staff_id: known.id_usr,
    staff_name: `${known.firstname_usr} ${known.lastname_usr}`.trim(),
    active: 1,
    job_profile: known.job_usr,
  }))
}
