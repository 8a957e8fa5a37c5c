import { watch } from 'vue'
import { opened, reopen } from './router'

type Reload = () => unknown

let reload: Reload | undefined

/**
 * For a screen that can fetch its data anew and stay as it is, until another one opens. Work that answers true wants
 * the whole screen opened anew.
 */
export function onRefresh(work: Reload): void {
  reload = work
}

watch(opened, () => (reload = undefined), { flush: 'sync' })

/** What "refresh" does on every screen. */
export async function refreshApp(): Promise<void> {
  if (!reload || (await reload()) === true) await reopen()
}
