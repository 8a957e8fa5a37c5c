import { ref } from 'vue'
import { keys } from '@/core/keys'

/** What the signed-in user is called. */
export const ownName = ref(keys.get('fullUsername'))

/** After they have changed it. */
export function keepOwnName(name: string): void {
  keys.set('fullUsername', name)
  ownName.value = name
}
