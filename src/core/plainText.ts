/** A text with the signs of a keyboard in place of those that phones write for them, and nothing that can't be seen. */
export function typedSigns(written: unknown): string {
  const text = String(written ?? '')
  // Most are of a keyboard already, and long lists are searched with each letter.
  if (!/[^ -~]/.test(text)) return text
  return text
    .normalize('NFC')
    .replace(/\p{Cf}/gu, '')
    .replace(/[‘’ʼ]/g, "'")
    .replace(/\p{Pd}/gu, '-')
    .replace(/\s/g, ' ')
}

/** The same once nobody types on: blanks stand between words only. */
export const typedText = (text: unknown) => typedSigns(text).replace(/ +/g, ' ').trim()

/**
 * Equal where two texts are the same for somebody who looks for something. It decides nothing else: neither whether a
 * text was changed, nor about addresses, keys and passwords.
 */
export const plainText = (text: unknown) => typedText(text).toLowerCase()

/** Letters that are no other one with an accent, but stand for one where names are spelled. */
export const standIns: Record<string, string> = { ł: 'l', ø: 'o', đ: 'd', ı: 'i', ß: 'ss', æ: 'ae', œ: 'oe' }
const replaced = RegExp(`[${Object.keys(standIns).join('')}]`, 'gi')

/** A text without these. */
export const spelledOut = (text: string) => text.replace(replaced, (letter) => standIns[letter.toLowerCase()])

/** The same for names, which people look for without their accents. */
export function plainName(name: unknown): string {
  const text = plainText(name)
  if (!/[^ -~]/.test(text)) return text
  return spelledOut(text.normalize('NFD').replace(/\p{M}/gu, ''))
}
