import type { Moment } from '@/core/dates'
import type { label, labelGroup } from '@/core/labels'
import { entered, type Fact } from '@/shared/records/record'

/** In which words an incident is told. On paper "Yesterday" would soon be wrong. */
export interface Wording {
  label: typeof label
  labelGroup: typeof labelGroup
  when(moment: Moment): string
}

/** What somebody may look for: that it is missing is worth a word, unless it is kept from them. */
export const orMissing = ({ label }: Wording, value: unknown): string | undefined =>
  value === undefined ? undefined : (entered(value) ?? label('incident', 2722, 'Not supplied'))

/** A number or address, with what choosing it starts. */
export const reached = (words: Wording, by: 'tel:' | 'mailto:', value: unknown) => ({
  value: orMissing(words, value),
  href: entered(value) && `${by}${entered(value)}`,
})

export const known = (facts: Fact[]) => facts.filter(({ value }) => value)

export const money = (value: unknown) =>
  `£${(Number(value) || 0).toLocaleString('en-GB', { minimumFractionDigits: 2, maximumFractionDigits: 2 })}`

/** An amount, unless nobody named one. */
export const amount = (value: unknown) => entered(value) && money(value)
