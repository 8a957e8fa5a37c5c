/** Only digits. */
export const digits = (text: string) => text.replace(/\D/g, '')

/** An amount with at most two decimals. */
export function decimal(text: string): string {
  const [whole = '', ...parts] = text.replace(/[^\d.]/g, '').split('.')
  return parts.length ? `${whole}.${parts[0].slice(0, 2)}` : whole
}

export const capitals = (text: string) => text.toUpperCase()
