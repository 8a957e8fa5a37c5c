import { modules } from '../../src/core/modules'
import type { SignedIn } from '../sessions'
import type { Store } from '../store'

export interface CategoryRecord {
  pk_incident_category: number
  name: string
  outcomeId: number[]
  icon: string
  priority: number
  severity: number
  restrict_to_users: number
  read_only: number
}

interface OutcomeRecord {
  id_otc: number
  name_otc: string
  typeId: number[]
}

interface TypeRecord {
  id_it: number
  name_it: string
  app_icon_it: string
  catId: number[]
}

/** What somebody may do with reports of a category: its own code, or else that of all incident reports. */
export function categoryPermission(permissions: Record<string, number>, category: number | string): number {
  return permissions[`${modules.incidentReport}.${category}`] ?? permissions[modules.incidentReport] ?? 4
}

function records<Row>(store: Store, table: string, organisation: number): Row[] {
  return store
    .all<{ record: string }>(`SELECT record FROM ${table} WHERE org_id = ? ORDER BY id`, [organisation])
    .map(({ record }) => JSON.parse(record) as Row)
}

export const categoriesOf = (store: Store, organisation: number) =>
  records<CategoryRecord>(store, 'categories', organisation)

/** Categories, outcomes and types with what this person may do with each category. */
export function classification(store: Store, user: SignedIn) {
  return {
    category: categoriesOf(store, user.organisation).map((category) => ({
      ...category,
      access_permission: categoryPermission(user.permissions, category.pk_incident_category),
    })),
    outcome: records<OutcomeRecord>(store, 'outcomes', user.organisation),
    type: records<TypeRecord>(store, 'types', user.organisation),
  }
}
