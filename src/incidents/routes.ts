/*
 * Gives the addresses of incidents their pages and the rights these need. For the two lists needs
 * is a function, so mayList is asked when somebody goes there and not when the routes are set up.
 */
import type { RouteRecordRaw } from 'vue-router'
import { modules } from '@/core/modules'
import type { Needs } from '@/shared/application/navigation/router'
import { mayList } from './category'

const NOBODY: Needs = [0, 'view']
const component = () => import('./IncidentsPage.vue')

export const routes: RouteRecordRaw[] = [
  {
    path: '/incidentView',
    component,
    meta: { needs: () => (mayList() ? ['incidentReport', 'view'] : NOBODY) },
  },
  {
    // Menus may add the category's name.
    path: '/incidentView/:id/:name?',
    component,
    meta: {
      // The category in the address becomes part of the right asked for.
      needs: ({ params: { id } }) =>
        mayList(String(id)) ? [[modules.incidentReport, String(id)], 'view'] : NOBODY,
    },
  },
  {
    path: '/incident/:incident_id/detail',
    component: () => import('./record/IncidentPage.vue'),
    meta: { needs: ['incidentReport', 'view'], tellsRefusal: true },
  },
]

export const records = { [modules.incidentReport]: () => import('./record/linked') }
