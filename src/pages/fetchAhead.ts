import { router } from './router'

/** In milliseconds. A home has its own requests first. */
const REST = 1500
/** How many pages each home brings: phones are slow to read what they may not need. */
const MOST = 2

/**
 * Brings the code of the pages that people open next from a home, its main action and what follows first, while the
 * home rests.
 */
export function fetchAhead(): void {
  let rest: ReturnType<typeof setTimeout>
  const wait = () => {
    clearTimeout(rest)
    if (router.currentRoute.value.path.startsWith('/dashboard')) rest = setTimeout(fetchNext, REST)
  }
  router.afterEach(wait)
  wait()
}

async function fetchNext(): Promise<void> {
  const links = ['a.main-action', 'main a'].flatMap((link) => [
    ...document.querySelectorAll<HTMLAnchorElement>(`${link}[href^="#/"]`),
  ])
  const pages = new Set(links.map(({ hash }) => router.resolve(hash.slice(1)).matched.at(-1)?.meta.load))
  // What can't come now comes when somebody opens it.
  for (const load of [...pages].filter(Boolean).slice(0, MOST)) await load!().catch(() => {})
}
