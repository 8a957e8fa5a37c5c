import type { RouteRecordRaw } from 'vue-router'
import { homePages } from '@/core/modules'
import type { Needs } from '@/shared/application/navigation/router'
import { seesDashboards } from './rights'

const needs = (): Needs => [seesDashboards() ? homePages.widgets : 0, 'view']
const DashboardPage = () => import('./DashboardPage.vue')

export const routes: RouteRecordRaw[] = [
  { path: '/dashboard/6', component: DashboardPage, meta: { title: 'Dashboard', needs } },
  {
    path: '/multidashboard/new',
    component: () => import('./NewDashboardPage.vue'),
    meta: { title: 'New dashboard', needs: [homePages.widgets, 'add'] },
  },
  {
    path: '/multidashboard/6/:dashboardKey/:sharedBy?',
    component: DashboardPage,
    meta: { title: 'Dashboard', needs },
  },
]
