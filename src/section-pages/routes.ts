import type { RouteLocationNormalized, RouteLocationResolved, RouteRecordRaw } from 'vue-router'
import { pageOf, trailOfPage } from './pages'

type Address = RouteLocationNormalized | RouteLocationResolved

export const routes: RouteRecordRaw[] = [
  {
    path: '/dynamicDashboard/:id/:sectionId',
    component: () => import('./SectionPage.vue'),
    props: true,
    meta: {
      // The server knows of pages that stand in no menu, and who may read them.
      needs: ({ params }: Address) => {
        const page = pageOf(params.id as string)
        return page && [page.id, 'view']
      },
      trail: ({ params }) => trailOfPage(params.id as string),
    },
  },
]
