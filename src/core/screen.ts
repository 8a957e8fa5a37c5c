import { onUnmounted, reactive } from 'vue'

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
