import type { RouteRecordRaw } from 'vue-router'
import { homePages } from '@/core/modules'
import { can } from '@/core/rights'
import type { Needs } from '@/shared/application/navigation/router'
// In some organisations everybody begins here, and would wait for it once more after everything else has come.
import ActivityWallPage from './ActivityWallPage.vue'

/** The home pages that stand on the activity wall; one of them is enough to see it. */
const onWall = [homePages.activityWall, homePages.activityCalendar, homePages.locationActivity]

export const routes: RouteRecordRaw[] = [
  {
    path: '/dashboard/2',
    component: ActivityWallPage,
    meta: {
      title: 'Activity Wall',
      needs: (): Needs => [onWall.find((page) => can(page, 'view')) ?? homePages.activityWall, 'view'],
    },
  },
  {
    path: '/dashboard/3',
    component: () => import('./MyActivityPage.vue'),
    meta: { title: 'My Activity Wall', needs: [homePages.myActivityWall, 'view'] },
  },
]
