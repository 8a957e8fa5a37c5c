import { shallowReactive, shallowRef } from 'vue'
import type { Id } from '@/core/ids'
import { can } from '@/core/rights'
import { roleOf } from '@/shared/navigation/modules'
import { canOpenRecord, openRecord } from '@/shared/navigation/openRecord'
import type { LinkedRecord, RecordScreen } from './record'

/**
 * How records of other modules are shown above a screen, by the numbers of the modules. Each feature names its own in
 * its `routes.ts`; the page collects them.
 */
export const recordScreens = shallowReactive<
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- each screen reads its own details
  Partial<Record<Id, () => Promise<{ default: RecordScreen<any> }>>>
>({})

/** The records that somebody looked into above the screen, one from the other; the last one is shown. */
export const lookedInto = shallowRef<readonly LinkedRecord[]>([])

const isShown = ({ module }: LinkedRecord) => !!recordScreens[module] && can(roleOf(module)!, 'view')

/** Whether somebody may look at a linked record, and there is a screen for it. */
export const leadsToLinked = (link: LinkedRecord) => isShown(link) || canOpenRecord(link.module, link.id)

/** People and vehicles are looked up without leaving the screen; incidents and messages open at their address. */
export async function openLinked(link: LinkedRecord): Promise<void> {
  lookedInto.value = isShown(link) ? [...lookedInto.value, link] : []
  if (!lookedInto.value.length) await openRecord(link.module, link.id)
}
