import { parseAddress } from '@/core/parseAddress'

const schemes = new Set(
  'http https tel ftp file blob content ms-appx ms-appdata x-wmapp0 assets-library capacitor'.split(' '),
)
const page = globalThis.document?.baseURI ?? 'https://localhost/'

/** An address from outside, if pictures may come from there: the web, the device, or the address itself. */
export function safeSource(address: string | null | undefined): string | undefined {
  if (!address) return undefined
  const { protocol = '', href = '' } = parseAddress(address, page) ?? {}
  return schemes.has(protocol.slice(0, -1)) || /^data:image\//i.test(href) ? address : undefined
}
