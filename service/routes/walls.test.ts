import { expect, test } from 'vitest'
import { everybodySignedIn } from '../../tests/support/everybody'

const JOEL = 'joel.penhale@example.org'
const TOM = 'tom.brandt@example.org'
const MARA = 'mara.osei@example.org'

const { store, ask } = await everybodySignedIn()

interface Item {
  unique_id: number
  inc_id: number | string
  type: string
}

test('each tab has its own, and says whether there is anything new', async () => {
  const { data: counts, tabs } = await ask(JOEL, 'PriorityPanelCount')
  expect(Object.keys(tabs)).toEqual(['all', 'alert', 'notification', 'incident'])
  expect(counts.all).toBe(counts.alert + counts.notification + counts.incident)
  for (const tab of ['alert', 'notification', 'incident']) {
    const { data } = await ask(JOEL, `PriorityPanel?type=${tab}`)
    expect(new Set(data.map(({ type }: Item) => type))).toEqual(new Set([tab]))
  }
  const { last_id, update } = await ask(JOEL, 'PriorityPanel?type=all')
  expect([update, (await ask(JOEL, `PriorityPanel?type=all&last_id=${last_id}`)).update]).toEqual([
    true,
    false,
  ])
})

test('a new report stands on the wall of those who may see it, and can be taken off it', async () => {
  const { id: venueID } = store.one<{ id: number }>("SELECT id FROM venues WHERE name = 'Quayside Car Park'")!
  const { category_id, outcome_id, type_id } = store.one<Record<string, number>>(
    'SELECT category_id, outcome_id, type_id FROM incidents WHERE org_id = 655 AND category_id = 1 AND status = 1',
  )!
  const report = {
    incidentTempId: 4711,
    timeOfIncidentCreatae: '2027-01-01 10:00:00',
    categoryID: category_id,
    outcomeID: outcome_id,
    typeId: type_id,
    venueID,
    insertType: 'submit',
  }
  const [{ inc_id }] = (await ask(MARA, 'insertincident', { data: [report] })).data
  const shown = async (email: string, query = '') =>
    ((await ask(email, `WallPanel${query}`)).data as Item[]).find((item) => item.inc_id === inc_id)
  expect(await shown(JOEL)).toMatchObject({ type: 'incident', date: { year: expect.any(String) } })
  expect(await shown(MARA)).toBeDefined()
  expect(await shown(TOM)).toBeUndefined()

  expect(await shown(JOEL, `?search[by_category][]=${category_id}&search[venue][]=${venueID}`)).toBeDefined()
  expect(await shown(JOEL, `?search[venue][]=${venueID + 1}`)).toBeUndefined()
  expect(
    await shown(JOEL, '?search[by_radius]=1&current_latitude=57.1&current_longitude=-2.1'),
  ).toBeUndefined()

  await ask(JOEL, 'deletemessages', { id: [(await shown(JOEL))!.unique_id] })
  expect(await shown(JOEL)).toBeUndefined()
  expect((await ask(MARA, 'MyActivity')).data[0]).toMatchObject({ item_id: inc_id, module_id: 213 })
})

test('pages follow each other', async () => {
  const first = await ask(JOEL, 'WallPanel?start=0&limit=20')
  const second = await ask(JOEL, first.next_page_url.split('/v1/')[1] + '&type=all')
  expect(new Set([...first.data, ...second.data].map(({ unique_id }: Item) => unique_id)).size).toBe(40)
  const own = await ask(MARA, 'MyActivity?search[moduleSelect][0][Id]=35')
  for (const { module_id } of own.data) expect(module_id).toBe(35)
})
