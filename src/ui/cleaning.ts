/** Only digits. */
export const digits = (text: string) => text.replace(/\D/g, '')

/** Letters without accents, digits, hyphens and white space. */
export const lettersAndDigits = (text: string) => text.replace(/[^A-Za-z\d\s-]/g, '')

/** An amount with at most two decimals. */
export function decimal(text: string): string {
  const [whole = '', ...parts] = text.replace(/[^\d.]/g, '').split('.')
  return parts.length ? `${whole}.${parts[0].slice(0, 2)}` : whole
}

export const capitals = (text: string) => text.toUpperCase()
