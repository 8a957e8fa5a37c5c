import { hasLines, isFormatted } from '../../../src/shared/registers/incidents/formatted'
import { readSigns } from '../../texts'

/** Words that have one, with a mark between them. */
export const line = (mark: string, ...words: unknown[]) =>
  words
    .map((word) => String(word ?? '').trim())
    .filter(Boolean)
    .join(mark)

/** Formatted text as lines. */
const linesOf = (markup: string) =>
  readSigns(
    (hasLines(markup) ? markup.replace(/\s+/g, ' ') : markup)
      .replace(/<li\b[^<>]*>/gi, '\n• ')
      .replace(/<(br|\/(p|div|ul|ol))\b[^<>]*>/gi, '\n')
      .replace(/<\/?[a-z][^<>]*>/gi, ''),
  )
    .replace(/ *\n */g, '\n')
    .trim()

export function text(value: unknown): string | undefined {
  const said = line('', value)
  return (isFormatted(said) ? linesOf(said) : said) || undefined
}
export const money = (value: unknown) =>
  value == null || value === '' ? undefined : `£${Number(value).toFixed(2)}`
export const yes = (flag: unknown) => (Number(flag) ? 'Yes' : 'No')
