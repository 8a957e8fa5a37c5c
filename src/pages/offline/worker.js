// Keeps the pages in the browser, so that they open without a network. The build puts its own name and those of its
// files in front. A newer build waits until no page of the older one is open, and takes nothing from under its feet.

const NAME = `pages ${build}`
const PATIENCE = 3000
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

/** What the server has now, unless it takes too long or can't be reached. */
async function fresh(request) {
  const answer = fetch(request)
  const waited = new Promise((resolve) => setTimeout(resolve, PATIENCE))
  const first = await Promise.race([answer, waited]).catch(() => undefined)
  return first ?? (await kept(request)) ?? answer
}
