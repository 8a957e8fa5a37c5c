import { promisifyRequest } from 'idb-keyval'
import { device } from '@/core/device/store'
import type { Id } from '@/core/ids'
import type { Left } from './place'

/** The parts of what somebody wrote, files included. */
interface Interrupted {
  key?: string
  chosen?: { typeId: Id }
  [part: string]: unknown
}

/** Whether the service had all but the files of a record or a note. Builds before this one didn't say. */
export function lackedFiles({ sent, change }: Left): boolean {
  const { id, fields, saved } = change
  return !!saved || (!!sent && id !== undefined && !fields)
}

const plain = (name: IDBValidKey) => String(name).replace(/\s+/g, ' ')

/**
 * What somebody was writing when the page closed for an update. Builds without places kept it as a single row for each
 * form: "interrupted note 1 600  of 5".
 */
export async function leftInEarlierBuild(
  user: string,
  about: string,
): Promise<{ name: IDBValidKey; row: Interrupted } | undefined> {
  return device('readonly', async (store) => {
    const names = await promisifyRequest(store.getAllKeys(IDBKeyRange.bound('interrupted ', 'interrupted!')))
    const wanted = [about, about.replace(/^(quick add) of .*/, '$1')]
    const name = names.find((one) =>
      wanted.some((what) => plain(one) === plain(`interrupted ${what} of ${user}`)),
    )
    if (name === undefined) return undefined
    const row = await promisifyRequest(store.get(name) as IDBRequest<Interrupted | undefined>)
    // Of quick adds there was one for all kinds.
    const isOther = row?.chosen && about !== `quick add of ${row.chosen.typeId}`
    return row && !isOther ? { name, row } : undefined
  })
}
