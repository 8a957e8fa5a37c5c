import type { Component } from 'vue'
import type { RouteLocationNormalized, RouteLocationRaw, RouteRecordRaw } from 'vue-router'
import { countPageView } from '@/core/analytics'
import { menus } from '@/core/menus'
import { hostReachable } from '@/core/network'
import { inTime } from '@/core/patience'
import { spinner } from '@/core/spinner'
import { isWriting } from '@/core/writing'
import { resolveHome } from '@/shared/application/navigation/home'
import '@/shared/application/navigation/returnPaths'
import { isAllowed, onFailure, router, screensShown } from '@/shared/application/navigation/router'
import { titleOf } from '@/shared/application/navigation/trail'
import { outbox } from '@/shared/device/outbox/outbox'
import { recordScreens } from '@/shared/records/linked'
import { bring, MissingPart } from '@/ui/bring'
import { tell, tellFailure } from '@/ui/notices'

interface Feature {
  routes: RouteRecordRaw[]
  /** How its records are shown above other screens. */
  records?: typeof recordScreens
}

declare module 'vue-router' {
  interface RouteMeta {
    /** Brings the code of the screen. */
    load?: () => Promise<unknown>
  }
}

const FINISH =
  'This screen has to be fetched anew. Please finish what is being written or sent, then open it again.'

const features = import.meta.glob<Feature>('../*/routes.ts', { eager: true })

/** The code of most screens comes when somebody first opens them. */
function brought(route: RouteRecordRaw): RouteRecordRaw {
  const { component: load } = route
  if (typeof load !== 'function') return route
  let coming: Promise<Component> | undefined
  // On iPhones a script that is asked for again while it comes is taken for there too early, and nothing opens.
  const fetch = () => (coming ??= (load as () => Promise<Component>)().finally(() => (coming = undefined)))
  return { ...route, component: () => bring(fetch), meta: { ...route.meta, load: fetch } }
}

for (const { routes, records } of Object.values(features)) {
  for (const route of routes) router.addRoute(brought(route))
  Object.assign(recordScreens, records)
}
router.addRoute({ path: '/:anything(.*)*', redirect: '/dashboard' })

router.beforeEach((to) => {
  const { section } = to.query
  const isClosed = typeof section === 'string' && !menus.bySection[section]?.shown
  if ((!isAllowed(to) && !to.meta.tellsRefusal) || isClosed) return instead(to, '/dashboard')
  const isBare = to.path === '/dashboard' && !section
  const home = isBare ? resolveHome() : to.path
  return home === to.path || instead(to, home)
})

/** An address that somebody typed is replaced, so that the way back doesn't lead to it again. */
function instead(to: RouteLocationNormalized, path: string): RouteLocationRaw {
  const isTyped = router.options.history.location === (to.redirectedFrom ?? to).fullPath
  return isTyped ? { path, replace: true } : path
}

router.afterEach((to, _from, failure) => {
  if (failure) return
  document.title = [titleOf(to), APP_CONFIG.title].filter(Boolean).join(' · ')
  countPageView(to.path)
})

/** For how many milliseconds a press waits to hear what can be done about a screen that failed. */
const MOST = 5000

let wanted: RouteLocationNormalized | undefined
router.beforeEach((to) => void (wanted = to))

/**
 * Whoever leaves the application open for days asks for files that a newer build no longer has, and some browsers never
 * ask again for one that the network didn't bring. Both come when the page opens anew: once for each press, since a page
 * that has just opened and lacks something would open for ever.
 */
onFailure(async (failure, to) => {
  const [isReached, isOld] = await Promise.all([inTime(hostReachable(), MOST), isReplaced()])
  const isMissing = failure instanceof MissingPart && screensShown > 0 && !!isReached
  const isBusy = isWriting() || spinner.works.length > 0 || outbox.state.sending
  const opens = isOld || (isMissing && !isBusy)
  // By now they may be on their way elsewhere.
  if (wanted !== to) return false
  if (opens) {
    router.options.history.push(to.fullPath, { pressed: true })
    location.reload()
  } else if (isMissing) tell(FINISH, 'failure')
  else tellFailure(failure)
  return opens
})

/** Whether the server has another build by now than this page is of. */
async function isReplaced(): Promise<boolean> {
  const script = document.querySelector('script[type=module]')!.getAttribute('src')!
  const page = await fetch(location.pathname, { cache: 'no-store', signal: AbortSignal.timeout(MOST) })
    .then((answer) => answer.text())
    .catch(() => '')
  return page.includes('appconfig.js') && !page.includes(script)
}

export { router }
