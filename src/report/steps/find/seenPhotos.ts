import { del, get, update } from 'idb-keyval'
import { atOnce } from '@/core/device/store'
import type { Id } from '@/core/ids'
import type { Report } from '../../model/report'

/** Photos of the register that a report has shown, for when its page opens anew without a network. */
interface Seen {
  report: Id
  photos: Record<string, Blob | undefined>
}

/** The device keeps those of one report. */
const NAME = 'photos in the report'

/** A device without room for it goes without. */
export const keepSeen = ({ incidentTempId: report }: Report, name: string, photo: Blob): Promise<void> =>
  update<Seen>(NAME, (seen) => ({
    report,
    photos: { ...(seen?.report === report ? seen.photos : undefined), [name]: photo },
  })).catch(() => {})

export async function seenPhoto({ incidentTempId: report }: Report, name: string): Promise<Blob | undefined> {
  const seen = await get<Seen>(NAME)
  return seen?.report === report ? seen.photos[name] : undefined
}

export const forgetSeen = (): Promise<void> => del(NAME, atOnce)
