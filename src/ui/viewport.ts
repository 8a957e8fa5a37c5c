import { reactive } from 'vue'

const query = globalThis.matchMedia?.('(min-width: 768px)')

/** Whether there is room for rows and for what stands side by side; otherwise it is a phone's layout. */
export const viewport = reactive({ wide: query?.matches ?? true })

query?.addEventListener('change', () => (viewport.wide = query.matches))
