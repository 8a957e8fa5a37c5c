import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { router } from './router'

const names = ['pushItemId', 'moduleId', 'headerMessageId', 'headerMessageType', 'listType']
/** Which of the two lists of people somebody looked at last; their screen keeps that itself. */
export const lastingLists = ['moveToVictimList', 'moveToWitnessList']

/** The address whose screen is meant by what was handed over. */
let reader = ''

/** Opens a screen and hands it small texts. They are gone with the next navigation, whoever read them. */
export async function openWith(path: string, texts: Record<string, unknown>, replace = false): Promise<void> {
  for (const [name, text] of Object.entries(texts)) keys.set(name, text)
  reader = router.resolve(path).fullPath
  await (replace ? router.replace(path) : router.push(path))
}

router.afterEach((to) => {
  if (to.fullPath !== reader) {
    keys.remove(...names.filter((name) => !lastingLists.includes(keys.get(name))))
  }
  reader = ''
})

/** The record of one of these modules that a screen was opened for, if it was. It is handed over once. */
export function takeRecord(...modules: Id[]): { moduleId: string; id: string } | undefined {
  const [moduleId, id] = [keys.get('moduleId'), keys.get('pushItemId')]
  if (!id || !modules.some((module) => same(module, moduleId))) return undefined
  keys.remove('pushItemId', 'moduleId')
  return { moduleId, id }
}
