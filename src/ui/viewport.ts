import { reactive } from 'vue'

const queries = { wide: '(min-width: 768px)', low: '(max-height: 480px)' }

export const viewport = reactive({
  /** There is room for rows and for what stands side by side; otherwise it is a phone's layout. */
  wide: true,
  /** A phone held sideways: what stands above the screen gives way. */
  low: false,
})

for (const [name, text] of Object.entries(queries) as [keyof typeof queries, string][]) {
  const query = globalThis.matchMedia?.(text)
  if (!query) continue
  viewport[name] = query.matches
  query.addEventListener('change', () => (viewport[name] = query.matches))
}
