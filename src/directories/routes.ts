import type { RouteRecordRaw } from 'vue-router'
import { address } from '@/core/addresses'
import { sectionHome } from '@/shared/application/navigation/trail'

/** Panes of the employment page whose screens have addresses of their own elsewhere. */
const elsewhere = new Map([
  ['staffDirectory', '/staff-directory'],
  ['keyholderDirectory', '/keyholders'],
  ['PatientsDirectory', '/PatientsMain'],
  ['rotaManagement', '/rotaManagement'],
])

export const routes: RouteRecordRaw[] = [
  {
    // Older links name a pane in the query. Each is a screen below this address: whoever builds one adds its route.
    path: '/employmentMain',
    redirect({ query: { pane, ...query } }) {
      if (!pane) return sectionHome('employment')
      if (pane === 'staffDetail') return query.id ? address('/profile', String(query.id)) : '/myprofile'
      return { path: elsewhere.get(String(pane)) ?? address('/employmentMain', String(pane)), query }
    },
  },
]
