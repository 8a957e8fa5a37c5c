import 'fake-indexeddb/auto'
import { readFileSync } from 'node:fs'

/** What a browser has and Node lacks, as far as the application uses it without a page. */
class Texts implements Storage {
  private readonly texts = new Map<string, string>()

  get length() {
    return this.texts.size
  }
  key(index: number) {
    return [...this.texts.keys()][index] ?? null
  }
  getItem(name: string) {
    return this.texts.get(name) ?? null
  }
  setItem(name: string, text: string) {
    this.texts.set(name, String(text))
  }
  removeItem(name: string) {
    this.texts.delete(name)
  }
  clear() {
    this.texts.clear()
  }
}

const events = new EventTarget()
const define = (name: string, value: unknown) =>
  Object.defineProperty(globalThis, name, { value, configurable: true, writable: true })

define('localStorage', new Texts())
define('sessionStorage', new Texts())
for (const name of ['addEventListener', 'removeEventListener', 'dispatchEvent'] as const) {
  define(name, events[name].bind(events))
}

/** Sets the configuration of public/appconfig.js as a page that the given address serves would. */
export function configure(url: string): void {
  const text = readFileSync('public/appconfig.js', 'utf8')
  new Function('window', 'document', text)(globalThis, { baseURI: url })
}
