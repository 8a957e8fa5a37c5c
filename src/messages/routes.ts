import type { RouteRecordRaw } from 'vue-router'
import type { Needs } from '@/shared/application/navigation/router'
import { paneOf } from '@/shared/records/routes'
import { folderAt, moduleOf } from './folders'

/** One screen, whose folder stands in its address; flashes and comms have addresses of their own in the menu. */
export const routes: RouteRecordRaw[] = [
  {
    path: '/:centre(inboxView|alerts|comms)',
    component: () => import('./MessagesPage.vue'),
    meta: {
      needs: (to): Needs => (paneOf(to) === 'add' ? ['inMail', 'add'] : [moduleOf(folderAt(to)), 'view']),
    },
  },
]
