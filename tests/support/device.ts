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

/** Requests that tell how far they are, as far as `fetch` knows it. */
class FollowedRequest {
  readonly upload: Partial<XMLHttpRequestUpload> = {}
  status = 0
  statusText = ''
  responseText = ''
  onload?: () => void
  onerror?: () => void
  onabort?: () => void
  private readonly ended = new AbortController()
  private request: [url: string, options: RequestInit] = ['', {}]
  private answer?: Response

  open(method: string, url: string) {
    this.request = [url, { method, headers: {}, signal: this.ended.signal }]
  }
  setRequestHeader(name: string, value: string) {
    Object.assign(this.request[1].headers!, { [name]: value })
  }
  getResponseHeader(name: string) {
    return this.answer!.headers.get(name)
  }
  abort() {
    this.ended.abort()
  }
  async send(body: BodyInit) {
    try {
      this.answer = await fetch(this.request[0], { ...this.request[1], body })
      this.responseText = await this.answer.text()
    } catch {
      return this.ended.signal.aborted ? this.onabort?.() : this.onerror?.()
    }
    const { status, statusText } = this.answer
    Object.assign(this, { status, statusText })
    this.onload?.()
  }
}

const events = new EventTarget()
const define = (name: string, value: unknown) =>
  Object.defineProperty(globalThis, name, { value, configurable: true, writable: true })

// Those of newer versions of Node would be shared by the devices of a test.
if (globalThis.navigator) Reflect.deleteProperty(Object.getPrototypeOf(navigator), 'locks')
define('localStorage', new Texts())
define('sessionStorage', new Texts())
define('XMLHttpRequest', FollowedRequest)
for (const name of ['addEventListener', 'removeEventListener', 'dispatchEvent'] as const) {
  define(name, events[name].bind(events))
}

/** Sets the configuration of public/appconfig.js as a page that the given address serves would. */
export function configure(url: string): void {
  const text = readFileSync('public/appconfig.js', 'utf8')
  new Function('window', 'document', text)(globalThis, { baseURI: url })
}
