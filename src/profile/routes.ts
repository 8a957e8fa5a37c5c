import type { RouteLocationNormalized, RouteLocationResolved, RouteRecordRaw } from 'vue-router'
import { same } from '@/core/compare'
import { keys } from '@/core/keys'
import { can } from '@/core/rights'
import type { Needs } from '@/shared/application/navigation/router'

type To = RouteLocationNormalized | RouteLocationResolved

/** People see themselves by the right to their profile; others are the staff directory's. */
function needsToSee({ params: { profileId } }: To): Needs {
  return same(profileId, keys.get('userId')) && can('profile') ? ['profile', 'view'] : ['staff', 'view']
}

const page = () => import('./ProfilePage.vue')

export const routes: RouteRecordRaw[] = [
  { path: '/profile/:profileId(\\d+)', component: page, meta: { needs: needsToSee } },
  { path: '/myprofile', component: page, meta: { needs: ['profile', 'view'] } },
]
