import { shallowRef, watch, type ShallowRef } from 'vue'
import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { sessionHeaders } from '@/core/session'
import { parseAddress, safeSource } from '@/ui/sources'

const known = new Map<string, Promise<string | undefined>>()

/**
 * An address under which the page can show a picture that the server hands out only to who is signed in. Each is
 * fetched once for the life of the page. Nothing where there is no picture; pictures from elsewhere keep their address.
 */
export function servedPicture(url: string): Promise<string | undefined> {
  if (!isOurs(url)) return Promise.resolve(safeSource(url))
  const picture = known.get(url) ?? fetchPicture(url)
  known.set(url, picture)
  return picture
}

/** The pictures below an address have changed, so they are fetched again by whoever shows them next. */
export function forgetPictures(start: string): void {
  for (const url of known.keys()) if (url.startsWith(start)) known.delete(url)
}

/** The session goes to our own server alone, whatever address a record names. */
const isOurs = (url: string) => parseAddress(url)?.origin === new URL(APP_CONFIG.apiURL).origin

async function fetchPicture(url: string): Promise<string | undefined> {
  const headers = sessionHeaders()
  if (headers['x-api-key']) headers['x-access-token'] = keys.get('x-access-token')
  try {
    const answer = await fetch(url, { headers, cache: 'no-store' })
    // Without content the record has no picture.
    return answer.ok && answer.status !== 204 ? URL.createObjectURL(await answer.blob()) : undefined
  } catch {
    // Without a network nobody knows whether there is one.
    known.delete(url)
  }
}

/** The address to show a record's picture with; null while it is on its way. */
export function useServedPicture(
  url: () => string | null | undefined,
): Readonly<ShallowRef<string | null | undefined>> {
  const shown = shallowRef<string | null>()
  watch(
    url,
    async (wanted, _earlier, onCleanup) => {
      let current = true
      onCleanup(() => (current = false))
      shown.value = wanted ? null : undefined
      const picture = wanted ? await servedPicture(wanted) : undefined
      if (current) shown.value = picture
    },
    { immediate: true },
  )
  return shown
}

export const staffPicture = (id: Id) => servedPicture(address(constanObject.GetStaffImage, id, 1))

/** The picture of the person who is signed in. */
export const profileImg = shallowRef<string>()

/** Gets that picture, also after its owner has changed it. */
export async function loadProfileImage(): Promise<void> {
  profileImg.value = await servedPicture(
    address(constanObject.GetStaffImage, keys.get('userId'), 1, { t: Date.now() }),
  )
}
