import { ref } from 'vue'
import {
  createMemoryHistory,
  createRouter,
  createWebHashHistory,
  isNavigationFailure,
  NavigationFailureType,
  type RouteLocationNormalized,
  type RouteLocationResolved,
} from 'vue-router'
import type { Action } from '@/core/permissions'
import { can, type Subject } from '@/core/rights'

/** What the user must be allowed to do. */
export type Needs = readonly [subject: Subject, action: Action]

declare module 'vue-router' {
  interface RouteMeta {
    /** Who may come here; the module named also decides the title, the breadcrumb and the mark in the menu. */
    needs?: Needs | ((to: RouteLocationNormalized | RouteLocationResolved) => Needs | undefined)
    /** What the screen is called where it isn't the module's list. */
    title?: string
  }
}

/** The main page's way from screen to screen. Its routes come from the features; see src/pages/router.ts. */
export const router = createRouter({
  history: globalThis.document ? createWebHashHistory() : createMemoryHistory(),
  routes: [],
  // Whoever goes back finds the page where they left it.
  scrollBehavior: (_to, _from, left) => left ?? { top: 0 },
})

/** Grows with every screen that opens, so that an address opened again shows a new screen and not the old one. */
export const opened = ref(0)

router.afterEach((_to, _from, failure) => {
  if (!failure || isNavigationFailure(failure, NavigationFailureType.duplicated)) opened.value++
})

/** Shows the current screen anew. */
export async function reopen(): Promise<void> {
  await router.replace(router.currentRoute.value.fullPath)
}

export function needsOf(to: RouteLocationNormalized | RouteLocationResolved): Needs | undefined {
  const { needs } = to.meta
  return typeof needs === 'function' ? needs(to) : needs
}

export function isAllowed(to: RouteLocationNormalized | RouteLocationResolved): boolean {
  const needs = needsOf(to)
  return !needs || can(...needs)
}

/** Whether an address has a screen that the user may open: the test for everything that would lead there. */
export function canOpen(path: string): boolean {
  const to = router.resolve(path)
  return to.matched.some((record) => record.components) && isAllowed(to)
}
