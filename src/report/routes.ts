import type { RouteMeta, RouteRecordRaw } from 'vue-router'
import { modules } from '@/core/modules'
import { can, permission } from '@/core/rights'
import type { Needs } from '@/shared/application/navigation/router'

const component = () => import('./ReportPage.vue')

const add: Needs = ['incidentReport', 'add']

/** A category may have rights of its own. One that nobody knows presets nothing, so it forbids nothing. */
const needsOfCategory: RouteMeta['needs'] = ({ params }) => {
  const category = [modules.incidentReport, String(params.catId)] as const
  return can(...add) && permission(category) !== undefined ? [category, 'add'] : add
}

/** What somebody wrote before they lost the right stays theirs to read. */
const needsUnlessWritten: RouteMeta['needs'] = ({ query }) =>
  query.correct && !can(...add) ? undefined : add

const title = 'New report'

export const routes: RouteRecordRaw[] = [
  { path: '/createIncident', component, meta: { title, needs: needsUnlessWritten } },
  { path: '/createIncident/:catId', component, meta: { title, needs: needsOfCategory } },
  { path: '/createIncident/:catId/:outcomeId/:typeId', component, meta: { title, needs: needsOfCategory } },
  {
    path: '/incident/:incident_id/edit',
    component,
    meta: { title: 'Edit', needs: ['incidentReport', 'open'], tellsRefusal: true },
  },
]
