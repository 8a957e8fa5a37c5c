// Keeps the pages in the browser, so that they open without a network. The build puts its own name and those of its
// files in front. A newer build takes over as soon as it is complete, also from windows that are never closed.

const NAME = `pages ${build}`
const PATIENCE = 1500
const files = new URL('assets/', self.location).href
const pages = ['./', 'index.html', 'dashboard.html', 'auth.html', 'appconfig.js', 'version']
const addresses = new Set(pages.map((path) => new URL(path, self.location).pathname))

self.addEventListener('install', (event) => {
  event.waitUntil(keepAll().then(() => self.skipWaiting()))
})

async function keepAll() {
  const cache = await caches.open(NAME)
  const keep = async (path) => {
    const answer = await mustBeOurs(await fetch(path))
    if (!answer.ok) throw new Error(`${answer.url} is missing.`)
    // A copy, since browsers show no page that was redirected.
    await cache.put(path, new Response(answer.body, { headers: answer.headers }))
  }
  await Promise.all([...pages, ...built].map(keep))
}

self.addEventListener('activate', (event) => {
  event.waitUntil(forgetOldBuilds().then(() => self.clients.claim()))
})

/** Open windows may still load files of the build before this one. */
async function forgetOldBuilds() {
  const others = (await caches.keys()).filter((name) => name.startsWith('pages ') && name !== NAME)
  await Promise.all(others.slice(0, -1).map((name) => caches.delete(name)))
}

self.addEventListener('fetch', (event) => {
  const { method, url } = event.request
  const { pathname, origin } = new URL(url)
  if (method !== 'GET' || origin !== self.location.origin) return
  if (url.startsWith(files))
    event.respondWith(kept(event.request).then((file) => file ?? fetch(event.request)))
  else if (addresses.has(pathname)) event.respondWith(fresh(event.request))
})

async function kept(request) {
  const cache = await caches.open(NAME)
  const byPath = { ignoreSearch: true, ignoreVary: true }
  return (await cache.match(request, byPath)) ?? caches.match(request, byPath)
}

/** Until when nobody waits, because the server has just taken too long. */
let hurry = 0

/** What the server has now, unless it takes too long, fails or can't be reached. */
async function fresh(request) {
  const sent = fetch(request)
  const answer = sent.then(mustBeOurs).then(keepSettings)
  const patience = Date.now() < hurry ? 0 : PATIENCE
  const waited = new Promise((resolve) => setTimeout(resolve, patience))
  const first = await Promise.race([answer, waited]).catch(() => undefined)
  if (!first) hurry = Date.now() + 10_000
  return first ?? (await kept(request)) ?? answer.catch(() => sent)
}

/** A failing server answers with a page of its own, and so does a network that wants to be signed in to first. */
async function mustBeOurs(answer) {
  const isPage = answer.headers.get('content-type')?.includes('html')
  const isOther = isPage
    ? /\.(js|css|woff2)$/.test(answer.url) || !(await answer.clone().text()).includes('appconfig.js')
    : answer.type === 'opaque'
  if (answer.status >= 500 || isOther) throw new Error(`${answer.url} is not the application's.`)
  return answer
}

/** They change without a new build. The pages themselves must stay as those of the kept files. */
async function keepSettings(answer) {
  if (answer.ok && answer.url.endsWith('appconfig.js')) {
    const cache = await caches.open(NAME)
    await cache.put(answer.url, answer.clone())
  }
  return answer
}
