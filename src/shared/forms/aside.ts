import { same } from '@/core/compare'

/**
 * What was chosen beneath answers that are others by now, by the name of each answer and what it was. It comes back with
 * that answer. Plain data, which a form keeps on the device beside what it sends.
 */
export type Aside = Record<string, Record<string, object> | undefined>

/** Sets aside what belongs to the answer before. Gives what belongs to the one now, if anything was ever chosen there. */
export function exchanged<Chosen extends object>(
  aside: Aside,
  name: string,
  [before, now]: readonly [before: unknown, now: unknown],
  chosen: Chosen | undefined,
): Chosen | undefined {
  if (same(before, now)) return chosen
  const { [String(now)]: back, ...others } = aside[name] ?? {}
  aside[name] = { ...others, ...(chosen && { [String(before)]: chosen }) }
  return back as Chosen | undefined
}
