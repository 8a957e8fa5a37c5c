/*
 * Checks which changes to venues, users and keyholders raise only an organisation's `version`, and
 * which its `incident_version` too. The cases share one store in memory and find what those before
 * them left, so their order counts: keys can be held again only after the case in which nobody
 * holds them any more.
 */
import { beforeAll, expect, test } from 'vitest'
import { openStore, type Store } from '../store'
import { PELLMOOR } from './organisation'

let store: Store
beforeAll(async () => {
  store = await openStore(':memory:')
})

const GATE = "(SELECT id FROM venues WHERE name = 'Harbour Gate Centre')"

test.each([
  ['a venue gets another name', "UPDATE venues SET name = 'Gate' WHERE id = 2", true],
  ['a venue closes', 'UPDATE venues SET active = 0 WHERE id = 2', true],
  ['a venue lies elsewhere', 'UPDATE venues SET latitude = 51 WHERE id = 2', true],
  ['a venue has another telephone', "UPDATE venues SET telephone = '1', name = name WHERE id = 2", false],
  ['somebody may do more', "UPDATE users SET permissions = '{}' WHERE id = 2", true],
  ['somebody has another telephone', "UPDATE users SET work_mobile = '1' WHERE id = 2", false],
  ['others still hold the keys', `DELETE FROM staff_venues WHERE user_id = 1 AND venue_id = ${GATE}`, false],
  ['keyholders are called in another order', 'UPDATE staff_venues SET keyholder_priority = 5', false],
  ['nobody holds the keys any more', `UPDATE staff_venues SET keyholder = 0 WHERE venue_id = ${GATE}`, true],
  ['somebody holds them again', `UPDATE staff_venues SET keyholder = 1 WHERE venue_id = ${GATE}`, true],
])('when %s', (_what, change, isDownloaded) => {
  const versions = () =>
    store.one<{ version: number; incident_version: number }>('SELECT * FROM organisations WHERE id = ?', [
      PELLMOOR,
    ])!
  const before = versions()
  store.run(change)
  const after = versions()
  // Whoever asks for the whole list gets it as it is now in any case.
  expect(after.version).toBeGreaterThan(before.version)
  // Both directions are checked: a new telephone number must raise `version` alone, so for it the
  // comparison has to give false.
  expect(after.incident_version > before.incident_version).toBe(isDownloaded)
})
