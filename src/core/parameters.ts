import { checkFeature } from './config'
import { keys } from './keys'
import { position } from './position'

/**
 * Writes nested values the way the server reads them: `a[b]`, `a[]`, records in lists as `a[0][b]`. A field whose list is
 * empty by now goes as an empty text, or the server would keep the entries; within a search no list means an empty one.
 */
export function form(parameters: object): URLSearchParams {
  const fields = new URLSearchParams()
  const add = (name: string, value: unknown): void => {
    if (Array.isArray(value)) {
      value.forEach((item, index) => add(`${name}[${isRecord(item) ? index : ''}]`, item))
    } else if (isRecord(value)) {
      for (const [key, inner] of Object.entries(value)) add(`${name}[${key}]`, inner)
    } else {
      fields.append(name, String(value ?? ''))
    }
  }
  for (const [name, value] of Object.entries(parameters)) {
    add(name, Array.isArray(value) && !value.length ? '' : value)
  }
  return fields
}

function isRecord(value: unknown): value is object {
  return typeof value === 'object' && value !== null
}

/** The parameters of a usual request, which tells where the device is; nothing for one without any. */
export function formWithPosition(parameters: object | null | undefined): URLSearchParams | undefined {
  const { latitude: current_latitude, longitude: current_longitude } = position
  return parameters ? form({ ...parameters, current_latitude, current_longitude }) : undefined
}

/** A GET never comes from a cache on the way: its address differs each time. */
export function query(url: string, fields = new URLSearchParams()): string {
  fields.append('_', String(Date.now()))
  return url + (url.includes('?') ? '&' : '?') + fields
}

/** Acceptance tests mark the requests of an address with an id that they stored under its path. */
export function testAddress(url: string, root = '/api/'): string {
  if (!checkFeature('ACTest')) return url
  const segments = new URL(url, document.baseURI).pathname.replace(root, '').split('/')
  const id = keys.get('ac-' + segments.slice(0, segments.length > 4 ? -1 : undefined).join('/'))
  return id ? `${url}${url.includes('?') ? '&' : '?'}cucumber-test-id=${encodeURIComponent(id)}` : url
}
