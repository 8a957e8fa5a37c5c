import { reactive } from 'vue'

export const SPINNER_MESSAGE = 'Loading...'

/** Work that holds the page; the page shows the latest text until all of it has ended. */
export const spinner = reactive({
  texts: [] as string[],

  get visible(): boolean {
    return this.texts.length > 0
  },
  get text(): string {
    return this.texts.at(-1) ?? ''
  },

  /** Shows the spinner while the work runs, whatever its end. */
  async during<T>(work: () => Promise<T>, text = SPINNER_MESSAGE): Promise<T> {
    this.texts.push(text)
    try {
      return await work()
    } finally {
      this.texts.splice(this.texts.indexOf(text), 1)
    }
  },
})
