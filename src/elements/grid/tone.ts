import type { Tone } from '@/ui/tones'

/** Organisations name their own statuses and priorities; most of them use one of these words. */
const tones: [RegExp, Tone][] = [
  [/\b(high|major|urgent|critical|severe|overdue)\b/i, 'danger'],
  [/\b(closed|complete|completed|resolved|done)\b/i, 'success'],
  [/\b(review|progress|investigat\w*|confirmed|assigned)\b/i, 'info'],
  [/\b(open|new|reopened|pending)\b/i, 'accent'],
]

/** The colour in which a status or priority is shown. */
export function toneOf(name: string): Tone {
  return tones.find(([word]) => word.test(name))?.[1] ?? 'neutral'
}
