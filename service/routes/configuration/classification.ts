import { categoriesOf, outcomesOf, typesOf } from '../../data/categories'
import { categoryPermission } from '../../rights'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'

/** Categories, outcomes and types with what this person may do with each category. */
export const classification = (store: Store, user: SignedIn) => ({
  category: categoriesOf(store, user.organisation).map((category) => ({
    ...category,
    access_permission: categoryPermission(user, category.pk_incident_category),
  })),
  outcome: outcomesOf(store, user.organisation),
  type: typesOf(store, user.organisation),
})
