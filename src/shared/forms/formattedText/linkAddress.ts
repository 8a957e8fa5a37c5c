/** Where a link leads whose address somebody typed as they say it, or pasted behind what stood in the field. */
export function linkAddress(typed: string): string {
  const address = typed.trim().replace(/^https:\/\/(?=https?:|mailto:|tel:)/i, '')
  return !address || /^[a-z]+:/i.test(address) ? address : `https://${address}`
}
