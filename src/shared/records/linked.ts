import { shallowReactive, shallowRef } from 'vue'
import type { Id } from '@/core/ids'
import { modules } from '@/core/modules'
import { can } from '@/core/rights'
import { roleOf } from '@/shared/application/navigation/modules'
import { canOpenRecord, openRecord } from '@/shared/application/navigation/openRecord'
import { isThere, type LinkedRecord, type RecordScreen } from './record'

/**
 * How records of other modules are shown above a screen, by the numbers of the modules. Each feature names its own in
 * its `routes.ts`; the page collects them.
 */
export const recordScreens = shallowReactive<
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- each screen reads its own details
  Partial<Record<Id, () => Promise<{ default: RecordScreen<any> }>>>
>({})

interface Look {
  /** What the screen is called that names the record. */
  from?: string
  /** Hears what the server knows of the record by now. */
  onLoaded?: (detail: unknown) => void
  /** Nobody may be taken away from that screen, not even to an incident. */
  stays?: boolean
}

/** The record that somebody looks at above the screen that names it. */
export const lookedAt = shallowRef<LinkedRecord & Look>()

const isShown = ({ module }: LinkedRecord, stays?: boolean) =>
  !!recordScreens[module] && can(roleOf(module)!, 'view') && (stays || module !== modules.incidentReport)

/** Whether somebody may look at a linked record, and there is a screen for it. */
export const leadsToLinked = (link: LinkedRecord, { stays }: Look = {}) =>
  isThere(link.id) && (isShown(link, stays) || canOpenRecord(link.module, link.id))

/** People and vehicles are looked at without leaving the screen; incidents and messages usually open at their address. */
export async function openLinked(link: LinkedRecord, look: Look = {}): Promise<void> {
  if (isShown(link, look.stays)) lookedAt.value = { ...link, ...look }
  else await openRecord(link.module, link.id, look)
}
