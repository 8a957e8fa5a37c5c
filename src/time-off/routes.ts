/*
 * Two addresses open one page, loaded on demand; `kind` tells them apart, and each needs its own
 * right.
 */
import type { RouteRecordRaw } from 'vue-router'

const component = () => import('./TimeOffPage.vue')

export const routes: RouteRecordRaw[] = [
  { path: '/holidayMain', component, props: { kind: 'holiday' }, meta: { needs: ['holiday', 'view'] } },
  { path: '/absenceMain', component, props: { kind: 'absence' }, meta: { needs: ['absence', 'view'] } },
]
