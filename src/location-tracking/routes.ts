/*
 * Leads to the map page, loaded when visited, for those with the right to view it.
 */
import type { RouteRecordRaw } from 'vue-router'
import { homePages } from '@/core/modules'

export const routes: RouteRecordRaw[] = [
  {
    path: '/locationTracking',
    component: () => import('./LocationPage.vue'),
    meta: { title: 'Location Tracking', needs: [homePages.locationTracking, 'view'] },
  },
]
