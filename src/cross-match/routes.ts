import type { RouteRecordRaw } from 'vue-router'
import { isOn } from '@/core/compare'
import { serverFlag } from '@/core/features'
import { homePages } from '@/core/modules'
import { can } from '@/core/rights'

/** It belongs to the dashboards, which nobody sees who has only limited access. */
const isOffered = () =>
  !!APP_CONFIG.graphqlServiceURL &&
  isOn(serverFlag('cross-match-dashboard')) &&
  can(homePages.widgets, 'open')

export const routes: RouteRecordRaw[] = [
  {
    path: '/cross-match-dashboard',
    component: () => import('./CrossMatchPage.vue'),
    meta: { title: 'Cross Match', needs: () => [isOffered() ? homePages.widgets : 0, 'view'] },
  },
]
