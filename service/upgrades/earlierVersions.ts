/*
 * Files the resources, then sets `cross_match_check` in stored questions whose definitions are
 * marked as matched.
 */
import type { Store } from '../store'
import { parking } from '../data/questions/parking'
import { safety } from '../data/questions/safety'
import { security } from '../data/questions/security'
import { fileResources } from '../data/resources'

/**
 * Without `always`, folders that stay empty skip this but still note it as done.
 */
export const after = ['questions', 'resources']

/** Completes what folders begun until 2.0 lack. */
export function upgrade(store: Store): void {
  fileResources(store)
  const questions = [...security, ...safety, ...parking].flatMap(({ pages }) => pages.flat())
  const matched = questions.filter((question) => question.matched).map(({ id }) => id)
  // A record without this field yields null, not 0, and stays unchanged.
  store.run(
    `UPDATE questions SET record = json_set(record, '$.cross_match_check', 1)
     WHERE id IN (SELECT value FROM json_each(?)) AND record ->> 'cross_match_check' = 0`,
    [JSON.stringify(matched)],
  )
}
