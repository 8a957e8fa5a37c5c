/** What stands in a pattern such as "£#,##0.00" or "0.0%" before, in and after the digits. */
const parts = /^([^#0,.]*)([#0,]*)(?:\.([#0]+))?([^#0,.]*)$/

const short = new Intl.NumberFormat('en', { notation: 'compact', maximumFractionDigits: 1 })

/** Writes numbers as a pattern has them, "short" as "1.2K", and plainly where there is none. */
export function numberFormat(pattern = ''): (value: number) => string {
  if (pattern === 'short') return short.format
  const [, before = '', whole = '', decimals = '', after = ''] = parts.exec(pattern) ?? []
  if (!whole && !decimals) return (value) => value.toLocaleString('en-GB')
  const isShare = after.includes('%')
  const format = new Intl.NumberFormat('en-GB', {
    useGrouping: whole.includes(','),
    minimumIntegerDigits: Math.max(1, whole.replace(/[^0]/g, '').length),
    minimumFractionDigits: decimals.replace(/#/g, '').length,
    maximumFractionDigits: decimals.length,
  })
  return (value) => before + format.format(isShare ? value * 100 : value) + after
}
