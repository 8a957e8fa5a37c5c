import { shallowReactive } from 'vue'

const forms = shallowReactive(new Set<() => boolean>())

/** Names a form for as long as it is open, with whether somebody has begun to write in it; the returned function ends that. */
export function nameForm(isBegun: () => boolean): () => void {
  forms.add(isBegun)
  return () => void forms.delete(isBegun)
}

/** Whether somebody is writing something, on a page or in a dialog. Nothing opens over that by itself. */
export const isWriting = () => [...forms].some((isBegun) => isBegun())
