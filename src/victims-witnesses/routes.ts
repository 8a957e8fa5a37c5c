/*
 * Gives the router the pages of the register, with a redirect for an older spelling, and each
 * kind's record definition under its module.
 */
import type { RouteRecordRaw } from 'vue-router'
import { personKinds, type PersonKind } from '@/shared/registers/victimsWitnesses/person'
import { registerRoute } from '@/shared/records/routes'

export const routes: RouteRecordRaw[] = [
  registerRoute('victimWitness', ['list', 'record', 'add', 'edit'], () => import('./PeoplePage.vue')),
  // Spelt so in older links.
  { path: '/victimewitness', redirect: '/securityVictimwitness' },
]

/**
 * The import stands inside the function, so the record code loads when it is called.
 */
const recordOf = (kind: PersonKind) => async () => ({
  default: (await import('@/shared/registers/victimsWitnesses/record')).personRecord(kind),
})
export const records = {
  [personKinds.victim.module]: recordOf('victim'),
  [personKinds.witness.module]: recordOf('witness'),
}
