import type { RouteRecordRaw } from 'vue-router'

export const routes: RouteRecordRaw[] = [
  // Whether an organisation has it is known only after the page is there, which says so itself.
  {
    path: '/webMonitoring',
    component: () => import('./MonitoringPage.vue'),
    meta: { title: 'Web Monitoring' },
  },
]
