/*
 * Routes for the equipment list, record and form, whose page is imported on demand.
 */
import type { RouteRecordRaw } from 'vue-router'
import { registerRoute } from '@/shared/records/routes'

export const routes: RouteRecordRaw[] = [
  registerRoute('Equipment', ['list', 'record', 'add'], () => import('./EquipmentPage.vue')),
]
