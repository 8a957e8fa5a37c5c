import type { Id } from '@/core/ids'
import { recordAddress } from './modules'
import { canOpen, router } from './router'

/** Whether a record can be offered as a link. */
export function canOpenRecord(moduleId: Id, id: Id): boolean {
  const address = id && recordAddress(moduleId, id)
  return !!address && canOpen(address)
}

/** Opens a record wherever it is named: in a message, a deep link, a search result or another record. */
export async function openRecord(moduleId: Id, id: Id | undefined, { replace = false } = {}): Promise<void> {
  const address = id && recordAddress(moduleId, id)
  if (address) await (replace ? router.replace(address) : router.push(address))
}
