/** A text with the signs of a keyboard in place of those that phones write for them, and nothing that can't be seen. */
export const typedText = (text: unknown) =>
  String(text ?? '')
    .normalize('NFC')
    .replace(/\p{Cf}/gu, '')
    .replace(/[‘’ʼ]/g, "'")
    .replace(/\p{Pd}/gu, '-')
    .replace(/\s+/g, ' ')
    .trim()

/**
 * Equal where two texts are the same for somebody who looks for something. It decides nothing else: neither whether a
 * text was changed, nor about addresses, keys and passwords.
 */
export const plainText = (text: unknown) => typedText(text).toLowerCase()
