import { onScopeDispose, onUnmounted, reactive, watch } from 'vue'
import { network } from './network'
import { inTime } from './patience'

/**
 * A screen without its view: plain fields, and methods that change them. Its view shows the fields and calls the
 * methods; a test does the same. What a screen starts through these helpers ends when it is left.
 */
export abstract class Screen {
  private readonly left = new AbortController()

  constructor() {
    return reactive(this) as this
  }

  /** For requests that nobody waits for once the screen is left. */
  protected get signal(): AbortSignal {
    return this.left.signal
  }

  protected every(milliseconds: number, work: () => void): () => void {
    const timer = setInterval(work, milliseconds)
    return this.until(() => clearInterval(timer))
  }

  protected after(milliseconds: number, work: () => void): () => void {
    const timer = setTimeout(work, milliseconds)
    return this.until(() => clearTimeout(timer))
  }

  protected listen(target: EventTarget, event: string, listener: (event: Event) => void): void {
    target.addEventListener(event, listener, { signal: this.left.signal })
  }

  /** Runs the ending once: when called, or else when the screen is left. */
  protected until(end: () => void): () => void {
    if (this.left.signal.aborted) end()
    else this.left.signal.addEventListener('abort', end, { once: true })
    return () => {
      this.left.signal.removeEventListener('abort', end)
      end()
    }
  }

  leave(): void {
    this.left.abort(new DOMException('The screen was left.', 'AbortError'))
  }
}

/** The screen of a view, for as long as the view is shown. */
export function useScreen<S extends Screen>(screen: S): S {
  onUnmounted(() => screen.leave())
  return screen
}

/**
 * Repeats work that belongs to a view, such as bringing its rows up to date: only while somebody can see it and the
 * server can be reached, never twice at once, and at once when they return. A run that fails changes nothing.
 */
export function poll(milliseconds: number, work: () => Promise<unknown>): void {
  let timer: ReturnType<typeof setTimeout> | undefined
  let busy = false
  const ended = new AbortController()

  async function run(): Promise<void> {
    clearTimeout(timer)
    if (busy || ended.signal.aborted || globalThis.document?.hidden || !network.online) return
    busy = true
    // Work that something newer overtook never ends.
    await inTime(work()).catch(() => {})
    busy = false
    wait()
  }
  const wait = () => {
    if (!ended.signal.aborted) timer = setTimeout(run, milliseconds)
  }

  wait()
  globalThis.document?.addEventListener('visibilitychange', run, { signal: ended.signal })
  watch(() => network.online, run)
  onScopeDispose(() => {
    clearTimeout(timer)
    ended.abort()
  })
}
