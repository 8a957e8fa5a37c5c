import type { Component } from 'vue'
import type { RouteLocationNormalized, RouteLocationRaw, RouteRecordRaw } from 'vue-router'
import { countPageView } from '@/core/analytics'
import { menus } from '@/core/menus'
import { resolveHome } from '@/shared/application/navigation/home'
import '@/shared/application/navigation/returnPaths'
import { isAllowed, router } from '@/shared/application/navigation/router'
import { titleOf } from '@/shared/application/navigation/trail'
import { recordScreens } from '@/shared/records/linked'
import { bring } from '@/ui/later'
import { tellFailure } from '@/ui/notices'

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

const features = import.meta.glob<Feature>('../*/routes.ts', { eager: true })

/** The code of most screens comes when somebody first opens them. */
function brought(route: RouteRecordRaw): RouteRecordRaw {
  const { component: load } = route
  if (typeof load !== 'function') return route
  const fetch = load as () => Promise<Component>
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

// Whoever leaves the application open for days asks for files that a newer build no longer has.
router.onError(async (failure, to) => {
  if (!(await isReplaced())) return tellFailure(failure)
  router.options.history.push(to.fullPath)
  location.reload()
})

/** Whether the server has another build by now than this page is of. */
async function isReplaced(): Promise<boolean> {
  const script = document.querySelector('script[type=module]')!.getAttribute('src')!
  const page = await fetch(location.pathname, { cache: 'no-store', signal: AbortSignal.timeout(5000) })
    .then((answer) => answer.text())
    .catch(() => '')
  return page.includes('appconfig.js') && !page.includes(script)
}

export { router }
