import { computed } from 'vue'

/** Something worked out from watched state, and again only after a part of that state has changed. */
export function cached<T>(work: () => T): () => T {
  const value = computed(work)
  return () => value.value
}
