import { shallowRef } from 'vue'
import { registerElements } from '../registerElements'

/** Lets a view use the elements by name, and keeps what one of them told last. */
export function useElements() {
  registerElements()
  const told = shallowRef<CustomEvent>()
  const tell = (event: CustomEvent) => (told.value = event)
  return { told, tell }
}
