/*
 * Leads three addresses to two pages, both loaded when first visited. Depending on
 * hasSeveralDashboards(), the guards let a visitor in or send them on to the default dashboard.
 */
import type { RouteRecordRaw } from 'vue-router'
import { homePages } from '@/core/modules'
import { hasSeveralDashboards } from '@/shared/application/navigation/home'
import type { Needs } from '@/shared/application/navigation/router'
import { DEFAULT_KEY, dashboardAddress, NEW_TITLE, newAddress } from './addresses'
import { seesDashboards } from './rights'

/**
 * A function, so the rights are read when it is called, not when the module loads.
 */
const needs = (): Needs => [seesDashboards() ? homePages.widgets : 0, 'view']
const DashboardPage = () => import('./DashboardPage.vue')

export const routes: RouteRecordRaw[] = [
  {
    path: '/dashboard/6',
    component: DashboardPage,
    meta: { title: 'Dashboard', needs },
    // True lets the visitor in; an address redirects.
    beforeEnter: () => !hasSeveralDashboards() || dashboardAddress(DEFAULT_KEY),
  },
  {
    path: newAddress,
    component: () => import('./NewDashboardPage.vue'),
    meta: { title: NEW_TITLE, needs: [homePages.widgets, 'edit'] },
    beforeEnter: () => hasSeveralDashboards() || dashboardAddress(DEFAULT_KEY),
  },
  {
    path: '/multidashboard/6/:dashboardKey/:sharedBy?',
    component: DashboardPage,
    meta: { title: 'Dashboard', needs },
  },
]
