import { onUnmounted } from 'vue'
import { useRouter } from 'vue-router'
import type { ModuleRole } from '@/core/modules'
import { can } from '@/core/rights'
import { questions } from '@/ui/dialogs'
import { onRefresh } from './refresh'
import { isAmended } from './router'
import { listOf } from './screens'

/**
 * For the page of a form: it is left only when `mayLeave` agrees. The browser's Back, the way out of any screen on a
 * phone, must not take what somebody entered with it.
 */
export function useFormPage(role: ModuleRole, mayLeave: () => Promise<boolean>) {
  const router = useRouter()
  let done = false
  let left = false
  onUnmounted(() => (left = true))
  let asking: Promise<boolean> | undefined

  function ask(): Promise<boolean> | false {
    // Whoever presses twice is asked once, and gets as far as both presses lead.
    if (asking) return asking
    if (questions.length) return false
    return (asking = mayLeave().finally(() => (asking = undefined)))
  }
  onUnmounted(router.beforeEach((to) => done || isAmended(to) || ask()))
  onRefresh(ask)

  return {
    /** Whether somebody went on while the form was still being sent. */
    hasLeft: () => left,

    /** The screen that somebody came from, if it was one of this application's. */
    before: () => router.options.history.state.back as string | null | undefined,

    /** Goes to an address, or else back to that screen or to the module's list. */
    cancel(to?: string): void {
      if (to && this.before() !== to) void router.replace(to)
      else if (this.before()) router.back()
      else void router.replace((can(role) && listOf(role)) || '/dashboard')
    },

    /** Takes note of whether everything was sent. Answers whether it is up to the form to lead on. */
    settle(isSent: boolean): boolean {
      done = isSent
      // Who is being asked whether to leave gets there now, or else sees why it wasn't sent.
      if (asking) questions[0]?.answer(isSent)
      return isSent && !left && !asking
    },
  }
}
