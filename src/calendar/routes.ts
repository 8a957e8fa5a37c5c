/*
 * Puts the calendar page under its path, its code imported on demand.
 */
import type { RouteRecordRaw } from 'vue-router'

export const routes: RouteRecordRaw[] = [
  {
    path: '/workingHoursMain',
    component: () => import('./CalendarPage.vue'),
    meta: { needs: ['working_hours', 'view'] },
  },
]
