import { ref, shallowRef, watch } from 'vue'
import type { ListFilters } from '@/shared/search/filters/filters'
import { opened } from '@/shared/application/navigation/router'

/** The lists that can be filtered and searched, by the names that the server knows them by. */
export type SearchFamily =
  | 'incident'
  | 'activitywall'
  | 'offender'
  | 'victimwitness'
  | 'vehicles'
  | 'staffdirectory'
  | 'venuedirectory'
  | 'alertNotificatin'
  | 'resources'
  | 'tasks'

/** Screens that have nothing to filter. */
type Unfiltered = 'home' | 'myactivity' | 'comms_dash' | 'emploment_dash'

/** Which list is shown, for the header: its search looks there first, and its filter is the list's own. */
export const searchView = shallowRef<{
  family: SearchFamily | Unfiltered
  filters?: ListFilters
  chips?: boolean
}>({
  family: 'home',
})

/**
 * A list screen calls this once when it opens. It ends by itself when another screen opens. What is chosen stands above
 * the screen, unless that shows the `chips` itself.
 */
export function setSearchView(
  family: SearchFamily | Unfiltered,
  filters?: ListFilters,
  { chips = true } = {},
): void {
  searchView.value = { family, filters, chips }
}

watch(opened, () => setSearchView('home'), { flush: 'sync' })

/** Whether the filter of the shown list is open. */
export const filterOpen = ref(false)

watch(searchView, () => (filterOpen.value = false), { flush: 'sync' })
