import type { RouteRecordRaw } from 'vue-router'
import { sectionHome } from '@/shared/application/navigation/trail'

export const routes: RouteRecordRaw[] = [
  {
    path: '/rotaManagement',
    component: () => import('./RotaPage.vue'),
    // Whoever may open the rota plans it; it isn't there to be read.
    meta: { needs: ['rota_management', 'edit'] },
  },
  {
    path: '/employmentMain',
    redirect: ({ query }) =>
      query.pane === 'rotaManagement' ? { path: '/rotaManagement', query: {} } : sectionHome('employment'),
  },
]
