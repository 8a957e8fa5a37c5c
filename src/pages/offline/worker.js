// Keeps the pages in the browser, so that they open without a network. The build puts its own name and those of its
// files in front. A newer build waits until no page of the older one is open, and takes nothing from under its feet.

const NAME = `pages ${build}`
const PATIENCE = 1500
const pages = ['./', 'index.html', 'dashboard.html', 'appconfig.js', 'version']
const addresses = (paths) => new Set(paths.map((path) => new URL(path, self.registration.scope).pathname))

self.addEventListener('install', (event) => {
  event.waitUntil(caches.open(NAME).then((cache) => cache.addAll([...pages, ...built])))
})

self.addEventListener('activate', (event) => {
  const old = caches
    .keys()
    .then((names) => names.filter((name) => name.startsWith('pages ') && name !== NAME))
  const cleared = old.then((names) => Promise.all(names.map((name) => caches.delete(name))))
  event.waitUntil(cleared.then(() => self.clients.claim()))
})

self.addEventListener('fetch', (event) => {
  const { pathname, origin } = new URL(event.request.url)
  if (event.request.method !== 'GET' || origin !== self.location.origin) return
  if (addresses(built).has(pathname))
    event.respondWith(kept(event.request).then((page) => page ?? fetch(event.request)))
  else if (addresses(pages).has(pathname)) event.respondWith(fresh(event.request))
})

const kept = (request) => caches.match(request, { ignoreSearch: true })

/** Until when nobody waits, because the server has just taken too long. */
let hurry = 0

/** What the server has now, unless it takes too long or can't be reached. */
async function fresh(request) {
  const answer = fetch(request).then(keepSettings)
  const patience = Date.now() < hurry ? 0 : PATIENCE
  const waited = new Promise((resolve) => setTimeout(resolve, patience))
  const first = await Promise.race([answer, waited]).catch(() => undefined)
  if (!first) hurry = Date.now() + 10_000
  return first ?? (await kept(request)) ?? answer
}

/** They change without a new build. The pages themselves must stay as those of the kept files. */
async function keepSettings(answer) {
  if (answer.ok && answer.url.endsWith('appconfig.js')) {
    const cache = await caches.open(NAME)
    await cache.put(answer.url, answer.clone())
  }
  return answer
}
