/*
 * Registers the offender list, record, add and edit screens under one page, and imports page and
 * record module on demand.
 */
import type { RouteRecordRaw } from 'vue-router'
import { modules } from '@/core/modules'
import { registerRoute } from '@/shared/records/routes'

export const routes: RouteRecordRaw[] = [
  registerRoute('offender', ['list', 'record', 'add', 'edit'], () => import('./OffendersPage.vue')),
]

export const records = { [modules.offender]: () => import('@/shared/registers/offenders/record') }
