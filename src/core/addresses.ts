import { monitoringPaths, paths } from './paths'

type Addresses = Record<keyof typeof paths | keyof typeof monitoringPaths, string>

/** The full address of every endpoint under its name, such as `constanObject.INCIDENT_DETAIL`. */
export const constanObject = build(globalThis.APP_CONFIG?.apiURL ?? '', globalThis.APP_CONFIG?.webWendleUrl)

function build(base: string, monitoringBase?: string): Addresses {
  const full = (root: string, table: Record<string, string>) =>
    Object.entries(table).map(([name, path]) => [name, path.startsWith('?') ? path : root + path])
  return Object.fromEntries([
    ...full(base, paths),
    ...(monitoringBase ? full(monitoringBase, monitoringPaths) : []),
  ]) as Addresses
}

type Part = string | number
type Query = Record<string, Part | undefined>

/**
 * Appends path segments and query values to an endpoint, each encoded: the only way in which ids and words may
 * enter an address. A base that ends in `name=` takes its first segment as that value.
 */
export function address(base: string, ...parts: (Part | Query)[]): string {
  let url = base
  for (const part of parts) {
    if (typeof part === 'object') {
      const query = Object.entries(part)
        .filter(([, value]) => value !== undefined)
        .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(value!)}`)
        .join('&')
      if (query) url += (url.endsWith('?') ? '' : url.includes('?') ? '&' : '?') + query
    } else {
      url += (/[/=]$/.test(url) ? '' : '/') + encodeURIComponent(part)
    }
  }
  return url
}
