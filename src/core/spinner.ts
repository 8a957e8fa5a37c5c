import { reactive } from 'vue'
import { inTime } from './patience'

const SPINNER_MESSAGE = 'Loading...'

interface Work {
  text: string
  /** Whether it holds the whole page, or only what shows it. */
  covers: boolean
  /** It takes so long that it no longer holds anybody. */
  late: boolean
  /** Where the form is that it saves. */
  form?: string
}

/** Work that holds the page until it has ended, though never for longer than about twenty seconds. */
export const spinner = reactive({
  works: [] as Work[],

  get visible(): boolean {
    return this.works.some(({ covers, late }) => covers && !late)
  },
  get text(): string {
    return this.works.findLast(({ covers, late }) => covers && !late)?.text ?? ''
  },
  /** What still goes on while the page can be used again. */
  get lateText(): string {
    return this.works.findLast(({ late }) => late)?.text ?? ''
  },
  /** Where the form is that somebody still waits for. */
  get lateForm(): string | undefined {
    return this.works.findLast(({ late, form }) => late && form !== undefined)?.form
  },

  /**
   * Shows the spinner while the work runs, whatever its end. Work that doesn't cover the page is locked by what started
   * it, and only told of when it takes long.
   */
  async during<T>(work: () => Promise<T>, text = SPINNER_MESSAGE, covers = true, form?: string): Promise<T> {
    // Steps of one slow work don't hold the page one after another.
    const running = reactive({ text, covers, form, late: this.works.some(({ late }) => late) })
    this.works.push(running)
    try {
      const result = work()
      const letGo = () => void (running.late = true)
      inTime(result).then(letGo, letGo)
      return await result
    } finally {
      this.works.splice(this.works.indexOf(running), 1)
    }
  },
})
