import { ref, watch } from 'vue'
import { searchView } from '@/shared/search/searchView'

/** Whether the filter of the shown list is open. */
export const filterOpen = ref(false)

watch(searchView, () => (filterOpen.value = false), { flush: 'sync' })
