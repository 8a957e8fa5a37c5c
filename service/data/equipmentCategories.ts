import type { Store } from '../store'
import { categories } from './equipment'

export const after = ['equipment']
/** Nothing can be added to a register that has no categories. */
export const always = true

export function firstData(store: Store): void {
  const without = store.all<{ org_id: number }>(
    'SELECT id AS org_id FROM organisations WHERE id NOT IN (SELECT org_id FROM equipment_categories)',
  )
  for (const { org_id } of without)
    for (const [name] of categories) store.insert('equipment_categories', { org_id, name })
}
