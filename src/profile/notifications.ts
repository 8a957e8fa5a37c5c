/*
 * Turns the flat fields of a staff detail into what a profile shows about notifications.
 * `methodsOf` walks a table of field names, keeps the ways that the organisation offers and sorts
 * them by priority. `topicsOf` joins the person's chosen ids with the categories, outcomes and
 * types in the stored configuration. Neither changes the detail.
 */
import { isOn, listOf, same } from '@/core/compare'
import { configuration, type MenuConfiguration } from '@/core/configuration'
import type { Id } from '@/core/ids'
import { label } from '@/core/labels'
import type { StaffDetail } from '@/shared/directory/staffDetail'

export interface Method {
  id: number
  priority: number
  method: string
  deliverTo: string
  active: boolean
}

type Field = keyof StaffDetail & string

/** The ways to reach somebody: what offers each, where it goes, and what switches it on. */
const methods: [id: number, offered: Field, to: Field | undefined, on: Field][] = [
  [1, 'Push_Notification', undefined, 'conf_push_noti'],
  [2, 'in_app_message', undefined, 'conf_inmail'],
  [3, 'email', 'email_usr', 'conf_primary_mail'],
  [4, 'messaging', 'mobile_usr', 'conf_mob'],
  [6, 'phone_mobile', 'p_mob_usr', 'conf_personal_mob'],
  [7, 'telephone', 'telephone_usr', 'conf_tele'],
  [8, 'personal_phone', 'p_tph_usr', 'conf_personal_ph'],
]

/** How somebody is notified, by what the organisation offers, the first choice first. */
export function methodsOf(staff: StaffDetail): Method[] {
  // A priority that is missing, zero or no number falls back to the id, so with push at 3 and none
  // for in-app messages, the latter come first with 2. Equal priorities keep the order of the
  // table.
  return methods
    .filter(([, offered]) => isOn(staff[offered]))
    .map(([id, offered, to, on]) => ({
      id,
      priority: Number(staff[`${on}_priority`]) || id,
      method: String(staff[`${offered.toLowerCase()}_display_name`] ?? ''),
      deliverTo: to ? String(staff[to] ?? '') : 'App',
      active: isOn(staff[on]),
    }))
    .sort((one, other) => one.priority - other.priority)
}

export const hasOrder = (staff: StaffDetail) => isOn(staff.notification_method_priority_ordering)

/** Kinds of incidents about which somebody wants to hear. */
export interface Topic {
  label: string
  /** The names of those that they chose. */
  chosen: string[]
}

interface Classes {
  category?: Record<string, Id>[]
  outcome?: Record<string, Id>[]
  type?: Record<string, Id>[]
}

/**
 * In each row: the option that switches it on, the list in the configuration with its key and name
 * fields, the person's own list with its key, then the number and usual text of the label.
 */
const topics = [
  ['0', 'category', 'pk_incident_category', 'name', 'staff_cat', 'cat_id', 2135, 'Categories'],
  ['1', 'outcome', 'id_otc', 'name_otc', 'staff_outcome', 'outcome_id', 2136, 'Outcomes'],
  ['2', 'type', 'id_it', 'name_it', 'staff_type', 'type_id', 2137, 'Types'],
] as const

/** Nothing where the organisation doesn't notify by kinds of incidents. */
export function topicsOf(staff: StaffDetail): Topic[] {
  const { Advanced_Notification_Area: area, Advanced_Notification_Area_option: options } =
    configuration.get('appMenuConfig') ?? ({} as Partial<MenuConfiguration>)
  if (!same(area, 0)) return []
  const classes = configuration.get<Classes>('reportCategories') ?? {}
  return topics
    .filter(([option]) => listOf(options as Id[]).some((one) => same(one, option)))
    .map(([, list, key, name, own, ownKey, id, usual]) => {
      const wanted = listOf(staff[own] as Record<string, Id>[])
      // Names come from the configuration and in its order; a chosen id that it doesn't have is
      // left out.
      const chosen = listOf(classes[list]).filter((one) =>
        wanted.some((entry) => same(entry[ownKey], one[key])),
      )
      return { label: label('staff', id, usual), chosen: chosen.map((one) => String(one[name])) }
    })
}
