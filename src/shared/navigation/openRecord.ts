import type { Id } from '@/core/ids'
import { modules } from '@/core/modules'
import { openWith } from './handOver'
import { canOpen } from './router'

const NOTIFICATIONS = 36
/** Witnesses share their module with victims; messages tell them apart by this. */
const WITNESS = '257w'

/** Where records open: at an address of their own, or on a screen that `takeRecord` tells which one. */
const screens: Record<string, string> = {
  [modules.incidentReport]: '/incident/:id/detail',
  [modules.taskCheckLists]: '/taskAndCheckList/view/:id',
  [modules.inMail]: '/inboxView',
  [modules.alertNotification]: '/inboxView',
  [modules.comms]: '/inboxView',
  [NOTIFICATIONS]: '/inboxView',
  [modules.offender]: '/offenderView',
  [modules.vehicle]: '/vehicle',
  [modules.victimWitness]: '/securityVictimwitness',
  [WITNESS]: '/securityVictimwitness',
  [modules.documentsLibrary]: '/docs',
  [modules.linksManager]: '/links',
  [modules.faqManager]: '/faqs',
  [modules.staff]: '/employmentMain',
  [modules.venuesManager]: '/employmentMain',
}

function addressOf(moduleId: Id, id: Id): string | undefined {
  return screens[moduleId]?.replace(':id', encodeURIComponent(id))
}

/** Whether a record can be offered as a link. */
export function canOpenRecord(moduleId: Id, id: Id): boolean {
  const address = addressOf(moduleId, id)
  return !!id && !!address && canOpen(address)
}

/** Opens a record wherever it is named: in a message, a deep link, a search result or another record. */
export async function openRecord(moduleId: Id, id: Id | undefined, { replace = false } = {}): Promise<void> {
  const address = id && addressOf(moduleId, id)
  if (!address) return
  const handedOver = Number(moduleId) === modules.taskCheckLists ? {} : { pushItemId: id, moduleId }
  // The time makes it an address of its own, as in the links that are out there.
  await openWith(`${address}?${Date.now()}`, handedOver, replace)
}
