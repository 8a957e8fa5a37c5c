/** An address taken apart, or nothing where it is none. Not every browser in use has `URL.parse`. */
export function parseAddress(address: string, base?: string): URL | undefined {
  try {
    return new URL(address, base)
  } catch {
    return undefined
  }
}
