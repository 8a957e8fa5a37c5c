/** A text with the signs of a keyboard in place of those that phones write for them, and nothing that can't be seen. */
export const typedSigns = (text: unknown) =>
  String(text ?? '')
    .normalize('NFC')
    .replace(/\p{Cf}/gu, '')
    .replace(/[‘’ʼ]/g, "'")
    .replace(/\p{Pd}/gu, '-')
    .replace(/\s/g, ' ')

/** The same once nobody types on: blanks stand between words only. */
export const typedText = (text: unknown) => typedSigns(text).replace(/ +/g, ' ').trim()

/**
 * Equal where two texts are the same for somebody who looks for something. It decides nothing else: neither whether a
 * text was changed, nor about addresses, keys and passwords.
 */
export const plainText = (text: unknown) => typedText(text).toLowerCase()

/** Letters that are no other one with an accent, but stand for one where names are spelled. */
const kin: Record<string, string> = { ł: 'l', ø: 'o', đ: 'd', ı: 'i', ß: 'ss', æ: 'ae', œ: 'oe' }

/** The same for names, which people look for without their accents. */
export const plainName = (name: unknown) =>
  plainText(name)
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(/[łøđıßæœ]/g, (letter) => kin[letter])
