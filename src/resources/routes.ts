/*
 * Makes one route per resource kind; all load the same page on demand and differ by the kind
 * passed in.
 */
import type { RouteRecordRaw } from 'vue-router'
import { placeOf } from '@/shared/application/navigation/modules'
import { documents, faqs, links, news, videos } from './kinds'

export const routes: RouteRecordRaw[] = [documents, faqs, links, news, videos].map((kind) => ({
  path: placeOf(kind.role)!.list,
  component: () => import('./ResourcesPage.vue'),
  props: { kind },
  meta: { needs: [kind.role, 'view'] },
}))
