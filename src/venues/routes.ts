/*
 * Opens the directory and the profile of venues as pages that load on demand; the profile's edit
 * pane asks for the right to edit instead of view.
 */
import type { RouteRecordRaw } from 'vue-router'
import { paneOf } from '@/shared/records/routes'
import { venueAddresses } from './addresses'

export const routes: RouteRecordRaw[] = [
  {
    path: venueAddresses.directory,
    component: () => import('./VenuesPage.vue'),
    meta: { needs: ['venuesManager', 'view'] },
  },
  {
    path: venueAddresses.profile,
    component: () => import('./VenuePage.vue'),
    meta: { needs: (to) => ['venuesManager', paneOf(to) === 'edit' ? 'edit' : 'view'] },
  },
]
