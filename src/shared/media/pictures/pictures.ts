import { shallowRef, watch, type ShallowRef } from 'vue'
import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { isHeld, isOurs, sessionHeaders } from '@/core/session'
import { safeSource } from '@/ui/sources'

/** Each is kept for a while, and no more than these: photos are large, and may change. */
const MOST = 100
const FRESH = 10 * 60_000
/** For so long somebody may still be about to show a picture that was given up. */
const GRACE = 60_000

const kept = new Map<string, { picture: Promise<string | undefined>; until: number }>()

/**
 * An address under which the page can show a picture that the server hands out only to who is signed in; ask anew
 * whenever it is to be shown. Nothing where there is no picture; pictures from elsewhere keep their address.
 */
export function servedPicture(url: string): Promise<string | undefined> {
  if (!isOurs(url)) return Promise.resolve(safeSource(url))
  let entry = kept.get(url)
  if (!entry || entry.until < Date.now()) {
    release(url)
    entry = { picture: fetchPicture(url), until: Date.now() + FRESH }
  }
  // The one that was shown last is given up last.
  kept.delete(url)
  kept.set(url, entry)
  if (kept.size > MOST) release(kept.keys().next().value!)
  return entry.picture
}

function release(url: string): void {
  const picture = kept.get(url)?.picture
  kept.delete(url)
  void picture?.then((shown) => shown && setTimeout(() => URL.revokeObjectURL(shown), GRACE))
}

/**
 * The pictures below an address may have changed, so they are fetched again by whoever shows them next. An address that
 * says which picture it is `of` never has another.
 */
export function forgetPictures(start: string): void {
  for (const url of kept.keys()) if (url.startsWith(start) && !/[?&]of=/.test(url)) release(url)
}

async function fetchPicture(url: string): Promise<string | undefined> {
  if (!isHeld()) return undefined
  const headers = sessionHeaders()
  if (headers['x-api-key']) headers['x-access-token'] = keys.get('x-access-token')
  try {
    const answer = await fetch(url, { headers, cache: 'no-store' })
    if (answer.ok && answer.status !== 204) return URL.createObjectURL(await answer.blob())
    // Only these say that there is none.
    if (answer.status !== 204 && answer.status !== 404) kept.delete(url)
  } catch {
    kept.delete(url)
  }
  return undefined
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

/** Gets that picture, also after its owner has changed it. It stands on every page, so it is never given up. */
export async function loadProfileImage(): Promise<void> {
  const url = address(constanObject.GetStaffImage, keys.get('userId'), 1)
  forgetPictures(url)
  profileImg.value = await fetchPicture(`${url}?t=${Date.now()}`)
}
