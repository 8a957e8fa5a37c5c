/*
 * Registers the conference routes, whose page is imported on demand.
 */
import { registerRoute } from '@/shared/records/routes'

export const routes = [
  registerRoute('conferenceBridge', ['list', 'record', 'add'], () => import('./BridgesPage.vue')),
]
