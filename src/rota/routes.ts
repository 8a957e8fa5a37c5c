import type { RouteRecordRaw } from 'vue-router'

export const routes: RouteRecordRaw[] = [
  {
    path: '/rotaManagement',
    component: () => import('./RotaPage.vue'),
    // Whoever may open the rota plans it; it isn't there to be read.
    meta: { needs: ['rota_management', 'edit'] },
  },
]
