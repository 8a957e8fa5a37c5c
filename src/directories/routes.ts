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
    path: '/staff-directory',
    component: () => import('./StaffDirectoryPage.vue'),
    // What "/staff-directory?pane=add" would open lies elsewhere.
    meta: { needs: ({ query }) => (query.pane ? [0, 'view'] : ['staff', 'open']) },
  },
  {
    path: '/keyholders',
    component: () => import('./KeyholdersPage.vue'),
    meta: { needs: ['keyholder', 'view'] },
  },
  {
    path: '/PatientsMain',
    component: () => import('./PatientsPage.vue'),
    meta: { needs: ['patients_', 'view'] },
  },
  {
    // Older links name a pane in the query. Each is a screen below this address: whoever builds one adds its route.
    path: '/employmentMain',
    redirect({ query: { pane, ...query } }) {
      if (!pane) return sectionHome('employment')
      if (pane === 'staffDetail') {
        return { path: query.id ? address('/profile', String(query.id)) : '/myprofile', query: {} }
      }
      return { path: elsewhere.get(String(pane)) ?? address('/employmentMain', String(pane)), query }
    },
  },
]
