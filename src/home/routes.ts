import type { RouteRecordRaw } from 'vue-router'
import { homePages } from '@/core/modules'
import { sectionHome } from '@/shared/application/navigation/trail'
// Nearly everybody begins here, and would wait for it once more after everything else has come.
import HomePage from './HomePage.vue'

/** Addresses under which other systems and old links know the homes of the sections. */
const sectionAddresses = {
  '/security/:page?': 'security',
  '/commsTasks/:page?': 'commsTask',
  '/resource': 'resources',
  '/resources': 'resources',
  '/reporting': 'reporting',
  '/employmentHome': 'employment',
}

export const routes: RouteRecordRaw[] = [
  { path: '/dashboard', component: HomePage, meta: { title: 'Home' } },
  {
    path: '/dashboard/1',
    component: HomePage,
    meta: { title: 'Home', needs: [homePages.dashboard, 'view'] },
  },
  { path: '/dashboard/:modid(0+)/:id', redirect: '/dashboard' },
  { path: '/dashboard/:modid/:id', component: HomePage, meta: { title: 'Home' } },
  ...Object.entries(sectionAddresses).map(([path, section]) => ({ path, redirect: sectionHome(section) })),
]
