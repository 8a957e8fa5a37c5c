/** Only digits. */
export const digits = (text: string) => text.replace(/\D/g, '')

/** Letters without accents, digits, hyphens and white space. */
export const lettersAndDigits = (text: string) => text.replace(/[^A-Za-z\d\s-]/g, '')

/** An amount as it may be typed: with commas, and at most two decimals after a point. */
export const amount = (text: string) => /^[\d,]*(\.\d{0,2})?/.exec(text.replace(/[^\d.,]/g, ''))![0]

/** The number that an amount means. A comma before the last one or two digits is its decimal point. */
export const decimal = (text: string) =>
  amount(text)
    .replace(/,(?=\d{1,2}$)/, '.')
    .replaceAll(',', '')

export const capitals = (text: string) => text.toUpperCase()
