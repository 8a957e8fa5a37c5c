/*
 * Checks through four list routes when a search by venue also returns records that lie at none of
 * the venues asked for. One marked row per list belongs to Mara and one to Dana, and every search
 * looks for that mark, so the counts tell whose rows came back. The searches share one store, and
 * the restriction set on Mara at the start holds until the last step lifts it.
 */
import { expect, test } from 'vitest'
import { everybodySignedIn } from '../tests/support/everybody'

const MARA = 'mara.osei@example.org'
const MARAS = 6
const DANAS = 1

const { store, ask } = await everybodySignedIn()

test('lists at all venues of somebody who sees no others show what else is theirs', async () => {
  store.update('users', MARAS, { user_config: { restrict_accessto_venues: 1 } })
  const theirs = store
    .all<{ id: number }>('SELECT venue_id AS id FROM staff_venues WHERE user_id = ?', [MARAS])
    .map(({ id }) => id)
  const { id: elsewhere } = store.one<{ id: number }>(
    `SELECT id FROM venues WHERE org_id = 655 AND id NOT IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(theirs)],
  )!
  const task = { org_id: 655, title: 'Zebra', group_id: 1, reference: 'TK-Z' }
  for (const [created_by, mark] of [
    [MARAS, 'own'],
    [DANAS, 'other'],
  ] as const) {
    // Without a venue, these rows can't match a venue filter; only the clause for somebody's own
    // records finds them.
    const record = { org_id: 655, created_by }
    store.insert('vehicles', { ...record, plate: `ZEBRA ${mark}` })
    store.insert('offenders', { ...record, last_name: `Zebra ${mark}` })
    store.insert('incidents', {
      ...{ org_id: 655, reporter_id: created_by, reference: `Zebra ${mark}`, status: 1, category_id: 1 },
      ...{ title: '', date: '2026-12-24 12:00:00', place: 'The quay' },
    })
    // Others gave it to them, wherever its incident was.
    store.insert('tasks', { ...task, venue_id: elsewhere, assigned_to: created_by, created_by: DANAS })
  }

  // Counts the rows of each list, in the order of `lists`; an answer without `data` counts as 0.
  const found = async (venue: number[] | 0, others = {}) => {
    const search = { venue, ...others }
    const lists: [path: string, search: object][] = [
      ['ListVehicles', { ...search, name: 'zebra' }],
      ['ListOffenders', { ...search, name: 'zebra' }],
      ['ListIncidentReport/category/1', { ...search, reference: 'zebra' }],
      ['list-tasks-checklists', { ...search, task_search: 'zebra' }],
    ]
    const answers = lists.map(async ([path, search]) => (await ask(MARA, path, { search })).data?.length ?? 0)
    return Promise.all(answers)
  }
  expect(await found(0)).toEqual([2, 2, 1, 2])
  expect(await found(theirs)).toEqual([1, 1, 1, 1])
  // One venue leaves others of hers unchosen, so `placed` adds nothing of her own.
  expect(await found([theirs[0]])).toEqual([0, 0, 0, 0])
  // A sector narrows the search, even with all her venues named.
  expect(await found(theirs, { sector: [1] })).toEqual([0, 0, 0, 0])
  // Unrestricted, the same venues are an ordinary filter.
  store.update('users', MARAS, { user_config: {} })
  expect(await found(theirs)).toEqual([0, 0, 0, 0])
})
