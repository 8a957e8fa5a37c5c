import type { Id } from '@/core/ids'
import { recordAddress } from './modules'
import { canOpen, router } from './router'

/** Whether a record can be offered as a link. */
export function canOpenRecord(moduleId: Id, id: Id): boolean {
  const address = id && recordAddress(moduleId, id)
  return !!address && canOpen(address)
}

interface Opening {
  replace?: boolean
  /** What the screen is called that names the record; its way back then leads there, and says so. */
  from?: string
}

/** Opens a record wherever it is named: in a message, a deep link, a search result or another record. */
export async function openRecord(
  moduleId: Id,
  id: Id | undefined,
  { replace, from }: Opening = {},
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
