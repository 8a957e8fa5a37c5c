/*
 * Ties vehicles to the router and to their module's record, importing page and record only when
 * they are called for.
 */
import type { RouteRecordRaw } from 'vue-router'
import { modules } from '@/core/modules'
import { registerRoute } from '@/shared/records/routes'

export const routes: RouteRecordRaw[] = [
  registerRoute('vehicle', ['list', 'record', 'add', 'edit'], () => import('./VehiclesPage.vue')),
]

export const records = { [modules.vehicle]: () => import('@/shared/registers/vehicles/record') }
