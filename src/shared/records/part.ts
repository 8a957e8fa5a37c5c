/*
 * Turns the query of an address into the part of a list it asks for, and gives that part a title.
 * A watcher looks up the owner's name, and the computed title follows when it arrives.
 */
import { computed, ref, watch, type ComputedRef } from 'vue'
import type { LocationQuery } from 'vue-router'
import { staffUtilService } from '@/shared/directory/staff'
import { venueService } from '@/shared/directory/venues'
import type { ListPart } from '@/shared/application/navigation/modules'

/**
 * A repeated parameter arrives as an array and counts as absent, as does an empty one.
 */
const text = (value: LocationQuery[string]) => (typeof value === 'string' && value ? value : undefined)

/** The part of a list that an address asks for. */
export const partOf = ({ type, staff, venue }: LocationQuery): ListPart => ({
  type: text(type),
  staff: text(staff),
  venue: text(venue),
})

/** What a list is called that may show only a part of its module. */
export function usePartTitle(
  name: string,
  part: () => ListPart,
  titles: Record<string, string> = {},
): ComputedRef<string> {
  const owner = ref('')
  watch(
    part,
    async (now, _before, onCleanup) => {
      let current = true
      // Runs before the next lookup starts or when the watcher stops, so a slow answer can't
      // overwrite a newer one.
      onCleanup(() => (current = false))
      // A failed lookup gives an empty name, and the title falls back to "one colleague" or "one
      // venue".
      const name = await ownerOf(now).catch(() => '')
      if (current) owner.value = name
    },
    { immediate: true },
  )
  return computed(() => {
    const { type = '', staff, venue } = part()
    if (!staff && !venue) return titles[type] ?? name
    return `${name} of ${owner.value || (staff ? 'one colleague' : 'one venue')}`
  })
}

async function ownerOf({ staff, venue }: ListPart): Promise<string> {
  if (staff) return (await staffUtilService.getStaffsById([staff]))[0]?.name ?? ''
  if (venue) return (await venueService.getVenuesById([venue]))[0]?.venue_name ?? ''
  return ''
}
