import type { Id } from '@/core/ids'
import { listAddress, recordAddress, roleOf } from './modules'
import { canOpen, router } from './router'

/** Whether a record can be offered as a link. */
export function canOpenRecord(moduleId: Id, id: Id): boolean {
  const address = id && recordAddress(moduleId, id)
  return !!address && canOpen(address)
}

interface Opening {
  replace?: boolean
  /** What the record's way back calls the screen that names it, where that isn't the screen's title. */
  from?: string
}

/** The title of the screen from which somebody opens a record; nothing for the list to which everybody gets back. */
function screenOutside(moduleId: Id): string | undefined {
  const role = roleOf(moduleId)
  const list = role && router.resolve(listAddress(role)).path
  return list && router.currentRoute.value.path.startsWith(list)
    ? undefined
    : globalThis.document?.title.replace(` · ${APP_CONFIG.title}`, '')
}

/**
 * Opens a record wherever it is named: in a message, a deep link, a search result or another record. Its way back leads
 * there, and says so.
 */
export async function openRecord(
  moduleId: Id,
  id: Id | undefined,
  { replace, from = replace ? undefined : screenOutside(moduleId) }: Opening = {},
): Promise<void> {
  const address = id && recordAddress(moduleId, id)
  if (!address) return
  const { path, query } = router.resolve(address)
  await router.push({ path, query, replace, state: { from } })
}

/** Where somebody was who followed a link to the record that is shown. */
export function cameFrom(): { path: string; title: string } | undefined {
  const { back, from } = router.options.history.state
  return back && from ? { path: String(back), title: String(from) } : undefined
}
