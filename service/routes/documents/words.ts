import { shownTime } from '../../../src/core/dates'
import type { Fact as KnownFact } from '../../../src/shared/records/record'
import { hasLines, isFormatted } from '../../../src/shared/registers/incidents/formatted'
import type { Wording } from '../../../src/shared/registers/incidents/told/wording'
import type { Fact } from '../../pdf/paper'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'
import { readSigns, textOf } from '../../texts'
import { labelsFor } from '../configuration/labels'

/** The words in which somebody reads incidents, as their devices have them. */
export function wordingOf(store: Store, user: SignedIn): Wording {
  const labels = labelsFor(store, user) as Record<string, Record<string, { lable_name?: string }>>
  return {
    label: (group, id, text = '') => labels[group]?.[id]?.lable_name || text,
    labelGroup: <Group>(group: string) => labels[group] as Group | undefined,
    when: shownTime,
  }
}

/** Words that have one, with a mark between them. */
export const line = (mark: string, ...words: unknown[]) => words.map(textOf).filter(Boolean).join(mark)

/** Formatted text as lines. */
export const linesOf = (markup: string) =>
  readSigns(
    (hasLines(markup) ? markup.replace(/\s+/g, ' ') : markup.replaceAll('\r', ''))
      .replace(/<li\b[^<>]*>/gi, '\n• ')
      // A paragraph ends its last line itself, and begins one where none has just begun.
      .replace(/<br\b[^<>]*> ?(?=<\/(p|div|li)\b)/gi, '')
      .replace(/<(br|\/(p|div|ul|ol))\b[^<>]*>/gi, '\n')
      .replace(/<(p|div)\b[^<>]*>/gi, '\r')
      .replace(/<\/?[a-z][^<>]*>/gi, '')
      .replace(/(^|\n|• ?)[ \r]*\r/g, '$1')
      .replace(/(?<![ \r])[ \r]*\r/g, '\n'),
  )
    .replace(/(?<! ) *\n */g, '\n')
    .trim()

export function text(value: unknown): string | undefined {
  const said = line('', value)
  return (isFormatted(said) ? linesOf(said) : said) || undefined
}

/** What the page of a record tells, for paper. */
export const printed = (facts: KnownFact[]): Fact[] =>
  facts.map(({ label, value, full }) => ({ label, value: text(value), full }))
