import { ref } from 'vue'
import {
  createMemoryHistory,
  createRouter,
  createWebHashHistory,
  isNavigationFailure,
  NavigationFailureType,
  type LocationQueryRaw,
  type RouteLocationNormalized,
  type RouteLocationResolved,
  type RouteParamsRaw,
} from 'vue-router'
import type { Action } from '@/core/permissions'
import { can, type Subject } from '@/core/rights'
import { leavePage } from '@/core/upToDate'

/** What the user must be allowed to do. */
export type Needs = readonly [subject: Subject, action: Action]

/** A screen above the one that is shown, or this one itself. */
export interface Step {
  title: string
  /** Where it leads; nowhere if there is nothing that the user may look at. */
  path?: string
}

declare module 'vue-router' {
  interface RouteMeta {
    /** Who may come here; the module named also decides the title, the breadcrumb and the mark in the menu. */
    needs?: Needs | ((to: RouteLocationNormalized | RouteLocationResolved) => Needs | undefined)
    /** What the screen is called where it isn't the module's list. */
    title?: string
    /** The way down to a screen that belongs to no module, itself being the last step. */
    trail?: (to: RouteLocationNormalized) => Step[]
    /** The screen itself tells those who may not come here; others are led home. Nothing offers it to them either way. */
    tellsRefusal?: boolean
  }
}

/** The main page's way from screen to screen. Its routes come from the features; see src/pages/router.ts. */
export const router = createRouter({
  history: globalThis.document ? createWebHashHistory() : createMemoryHistory(),
  routes: [],
  // Whoever goes back finds the page where they left it.
  scrollBehavior: (_to, _from, left) => (left ? { top: heldAt.get(opened.value) ?? left.top } : { top: 0 }),
})

/** Numbers screens in the order in which they opened; those of an earlier page have lower ones. */
let newest = Date.now()

/**
 * The screen that is shown. Whoever opens an address again gets a new one; whoever goes back gets the number of the
 * one they left.
 */
export const opened = ref(newest)

/** How many screens this page has shown since it was loaded. */
export let screensShown = 0

/** Somebody is on their way to another screen. */
let isLeaving = false
/** How often somebody has set out for another screen. */
let departures = 0

/** How far down a screen was that somebody left from a dialog, which lets the browser see it at its top. */
const heldAt = new Map<number, number>()

router.beforeEach((to, from) => {
  isLeaving = to.path !== from.path
  if (isAmended(to)) return
  departures++
  const { top = '' } = globalThis.document?.body.style ?? {}
  if (top) heldAt.set(opened.value, -parseFloat(top))
  else heldAt.delete(opened.value)
})
router.onError(() => (isLeaving = false))

/** The address that `amend` gives the open screen. */
let amended = ''

/** Whether the open screen only gets another address; nobody leaves it then. */
export const isAmended = ({ fullPath }: RouteLocationNormalized) => fullPath === amended

router.afterEach((to, _from, failure) => {
  isLeaving = false
  if (failure && !isNavigationFailure(failure, NavigationFailureType.duplicated)) return
  if (isAmended(to)) return
  leavePage()
  screensShown++
  // The browser keeps the number beside the address. An entry that was replaced still has that of the earlier screen.
  const left = globalThis.history?.state?.screen as number | undefined
  if (left && left !== opened.value) {
    opened.value = left
    return
  }
  opened.value = ++newest
  globalThis.history?.replaceState({ ...history.state, screen: newest }, '')
})

/**
 * Changes what the address says of the screen that is shown, which stays open: its query, or a part of its path. What
 * isn't named stays as it is.
 */
export async function amend(changes: LocationQueryRaw, params: RouteParamsRaw = {}): Promise<void> {
  // It would call them back.
  if (isLeaving) return
  const query = { ...router.currentRoute.value.query, ...changes }
  const address = (amended = router.resolve({ query, params }).fullPath)
  try {
    await router.replace({ query, params })
  } finally {
    // A later change may be on its way already.
    if (amended === address) amended = ''
  }
}

/**
 * For what leads on once an answer is there: tells then whether somebody is still where they were. Nobody is called back
 * from where they have gone meanwhile.
 */
export function staying(): () => boolean {
  const before = departures
  return () => departures === before
}

/** Whether the whole page is about to open anew at the screen that failed to open last. */
export let opensAnew = Promise.resolve(false)

/** What is done about a screen that failed to open; says whether the whole page opens there anew. */
export function onFailure(
  recover: (failure: unknown, to: RouteLocationNormalized) => Promise<boolean>,
): void {
  router.onError((failure, to) => void (opensAnew = recover(failure, to)))
}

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
