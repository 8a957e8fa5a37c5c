import { delMany, getMany, keys as storedNames } from 'idb-keyval'
import { device } from '@/core/device/store'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import type { ReportRow } from './types'

/** A report as it was last typed, for when its page is closed before the server has it. */
export interface KeptForm {
  /** In milliseconds. */
  changed: number
  /** What the form packed. */
  state: string
  /** The server has it as a draft. Only the draft's own address opens this, where there is no network. */
  isCopy?: boolean
}

/** These begin the names under which the device keeps what somebody writes; a page that has it open claims the name. */
export const newReports = (user: Id = keys.get('userId')) => `unfinished report of ${user} `
export const changesOf = (incident: Id, user: Id = keys.get('userId')) =>
  `unfinished changes of ${user} ${incident}`

/** Where the device keeps the form of something that waits to be sent. */
export const formOf = ({ changes, temp_id, userId, json_data }: ReportRow) =>
  changes ? changesOf(json_data.incidentId, userId) : newReports(userId) + temp_id

/** All that the device keeps, whoever wrote it. */
export async function keptForms(): Promise<(KeptForm & { name: string })[]> {
  const names = (await storedNames(device)).map(String).filter((name) => name.startsWith('unfinished '))
  const rows = await getMany<KeptForm | undefined>(names, device)
  return rows.flatMap((row, index) => (row ? { ...row, name: names[index] } : []))
}

/** Forgets the copies of drafts that are older than a time in milliseconds, or all: whoever signs out has a network. */
export async function forgetCopies(before = Infinity): Promise<void> {
  const copies = (await keptForms()).filter(({ isCopy, changed }) => isCopy && changed < before)
  await delMany(
    copies.map(({ name }) => name),
    device,
  )
}
