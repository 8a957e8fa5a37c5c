// Keeps the pages in the browser, so that they open without a network. The build puts its own name and those of its
// files in front. A newer build waits until no page of the older one is open, and takes nothing from under its feet.

const NAME = `pages ${build}`
const PATIENCE = 1500
const pages = ['./', 'index.html', 'dashboard.html', 'appconfig.js', 'version']
const addresses = (paths) => new Set(paths.map((path) => new URL(path, self.registration.scope).pathname))

self.addEventListener('install', (event) => {
  event.waitUntil(keepAll())
})

async function keepAll() {
  const cache = await caches.open(NAME)
  await cache.addAll([...pages, ...built])
  for (const path of [...pages, ...built]) await mustBeOurs(await cache.match(path))
}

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
  const isOther = isPage ? !(await answer.clone().text()).includes('appconfig.js') : answer.type === 'opaque'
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
