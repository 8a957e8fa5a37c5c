/*
 * Tests the priority panel, the wall and the list of own activity through requests by several
 * signed-in people. All tests work on one store and their changes stay in it, so the order
 * matters. Some changes go through the API and others straight into the store, to show that
 * answers follow the current data.
 */
import { expect, test } from 'vitest'
import { modules } from '@/core/modules'
import { everybodySignedIn } from '../../tests/support/everybody'

const DANA = 'dana.whitlow@example.org'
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
  // The sum only works out if no message is counted under two tabs.
  expect(counts.all).toBe(counts.alert + counts.notification + counts.incident)
  for (const tab of ['alert', 'notification', 'incident']) {
    const { data } = await ask(JOEL, `PriorityPanel?type=${tab}`)
    // Comparing sets also fails for an empty tab, since an empty set is not equal to one that
    // holds the tab's name.
    expect(new Set(data.map(({ type }: Item) => type))).toEqual(new Set([tab]))
  }
  const { last_id, update } = await ask(JOEL, 'PriorityPanel?type=all')
  // The first request sends no last_id and reports something new. Sending back the id it has just
  // handed out must report nothing new.
  expect([update, (await ask(JOEL, `PriorityPanel?type=all&last_id=${last_id}`)).update]).toEqual([
    true,
    false,
  ])
})

test('the wall hears that an incident became grave, and where a call for help has moved', async () => {
  // Picks an incident with neither priority nor severity 3, so that setting the priority to 3 is a
  // real change. The ifnull is needed: in SQL, 3 NOT IN (1, NULL) is null, and rows without a
  // severity would drop out.
  const grave = store.one<{ id: number }>(
    `SELECT incidents.id FROM incidents JOIN messages ON record_id = incidents.id AND type = 'report'
     WHERE incidents.org_id = 655 AND status = 1 AND 3 NOT IN (priority, ifnull(severity, 0)) ORDER BY created LIMIT 1`,
  )!
  const changes = [
    () => store.update('incidents', grave.id, { priority: 3 }),
    () => store.run("UPDATE messages SET content = 'At the west gate' WHERE type = 'alert'"),
  ]
  // Each round fetches a fresh last_id before its change, so the second change can't pass on the
  // strength of the first.
  for (const change of changes) {
    const { last_id } = await ask(JOEL, 'PriorityPanel?type=all')
    change()
    const { update } = await ask(JOEL, `PriorityPanel?type=all&last_id=${last_id}`)
    expect(update).toBe(true)
  }
})

test('a new report stands on the wall of those who may see it, and can be taken off it', async () => {
  const { id: venueID } = store.one<{ id: number }>("SELECT id FROM venues WHERE name = 'Quayside Car Park'")!
  // The three ids are taken from one existing incident, so they are known to occur together.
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
  // Looks for the new incident among the items returned for that person and query; undefined means
  // that it isn't there.
  const shown = async (email: string, query = '') =>
    ((await ask(email, `WallPanel${query}`)).data as Item[]).find((item) => item.inc_id === inc_id)
  expect(await shown(JOEL)).toMatchObject({ type: 'incident', date: { year: expect.any(String) } })
  expect(await shown(MARA)).toBeDefined()
  expect(await shown(TOM)).toBeUndefined()

  expect(await shown(JOEL, `?search[by_category][]=${category_id}&search[venue][]=${venueID}`)).toBeDefined()
  // The report names one venue so far, so a search for the next id must miss it. Further down the
  // incident gets both venues and the same search finds it.
  expect(await shown(JOEL, `?search[venue][]=${venueID + 1}`)).toBeUndefined()
  expect(
    await shown(JOEL, '?search[by_radius]=1&current_latitude=57.1&current_longitude=-2.1'),
  ).toBeUndefined()

  // The wall item's unique_id is the id of the message, not of the incident; deleting, reading and
  // restoring all go by it.
  const { unique_id: message } = (await shown(JOEL))!
  await ask(JOEL, 'deletemessages', { id: [message] })
  // Deleting takes the report off the wall of the person who deleted it, while the reporter keeps
  // it.
  expect([await shown(JOEL), await shown(MARA)]).toEqual([undefined, expect.anything()])
  const [deleted] = (await ask(JOEL, 'listtrash')).data
  expect(deleted).toMatchObject({ message_id: message, message_type: 'report' })
  expect((await ask(JOEL, `Readmessage/archive/${message}`)).data[0].linked_incident[0].id).toBe(inc_id)
  await ask(JOEL, 'restoremessages', { id: [message] })
  expect(await shown(JOEL)).toBeDefined()
  expect((await ask(MARA, 'MyActivity')).data[0]).toMatchObject({ item_id: inc_id, module_id: 213 })

  expect(await shown(JOEL)).toMatchObject({ title: expect.stringContaining(', Quayside Car Park') })
  // Written straight into the store, with no message being touched. The wall, the opened message,
  // the bookmark and the trash must all show the new title, so none of them may rely on the
  // subject as it was when the report was sent.
  const changes = { title: 'Lamp fell down', venue_ids: [venueID, venueID + 1], date: '2026-12-01 22:15:00' }
  store.update('incidents', inc_id, changes)
  // The day has no leading zero: 2026-12-01 is shown as '1'. The text now lists both venues, so a
  // comma follows the first.
  expect(await shown(JOEL)).toMatchObject({
    title: 'Lamp fell down',
    date: { date: '1', month: 'December', year: '2026', time: '22:15' },
    text: expect.stringContaining('Quayside Car Park, '),
  })
  // So it is called wherever else somebody has it.
  const called = { message_subject: 'Lamp fell down' }
  expect((await ask(JOEL, `Readmessage/report/${message}`)).data).toMatchObject([
    { ...called, message_content: expect.stringContaining('Quayside Car Park, ') },
  ])
  await ask(JOEL, 'BookmarkMessage', { id: message })
  const { id: joel } = store.one<{ id: number }>('SELECT id FROM users WHERE email = ?', [JOEL])!
  const [{ profile_bookmarks }] = await ask(JOEL, `StaffDetail/${joel}`)
  expect(profile_bookmarks).toMatchObject([called])
  await ask(JOEL, 'deletemessages', { id: [message] })
  expect((await ask(JOEL, 'listtrash?search=lamp')).data).toMatchObject([called])
  await ask(JOEL, 'restoremessages', { id: [message] })
  for (const venue of [venueID, venueID + 1]) {
    expect(await shown(JOEL, `?search[venue][]=${venue}`)).toBeDefined()
    expect((await ask(MARA, `MyActivity?search[venue][]=${venue}`)).data[0]).toMatchObject({
      item_id: inc_id,
    })
  }
})

test('managers see what goes on everywhere, and nobody what is not for them', async () => {
  const { data } = await ask(DANA, 'WallPanel')
  expect(data).toHaveLength(20)
  const [{ unique_id: id }] = data
  // Opens the message in two ways and gives the refusal of each; undefined means that the request
  // went through.
  const refused = async () => {
    const paths = [`Readmessage/report/${id}`, `GetCommsDetails/${modules.inMail}/${id}`]
    return Promise.all(paths.map(async (path) => (await ask(DANA, path)).refused))
  }
  expect(await refused()).toEqual([undefined, undefined])
  await ask(DANA, 'deletemessages', { id: [id] })
  const isInTrash = async () =>
    (await ask(DANA, 'listtrash')).data.some((row: { message_id: number }) => row.message_id === id)
  // Has to be read before the incident changes hands, as the proof that the message was in the
  // trash until then.
  const seen = await isInTrash()
  // Gives the incident to another organisation. Its message must then vanish from the trash, and
  // both ways of opening it must answer 404.
  store.run('UPDATE incidents SET org_id = (SELECT max(id) FROM organisations) WHERE id = ?', [
    data[0].inc_id,
  ])
  expect([seen, await isInTrash(), await refused()]).toEqual([true, false, [404, 404]])
})

test('pages follow each other', async () => {
  const first = await ask(JOEL, 'WallPanel?start=0&limit=20')
  // The address of the next page is absolute, while ask takes what follows '/v1/', so the front is
  // cut off.
  const second = await ask(JOEL, first.next_page_url.split('/v1/')[1] + '&type=all')
  // Two pages of 20 give 40 different ids only if no item is repeated and both pages are full.
  expect(new Set([...first.data, ...second.data].map(({ unique_id }: Item) => unique_id)).size).toBe(40)
  const own = await ask(MARA, 'MyActivity?search[moduleSelect][0][Id]=35')
  for (const { module_id } of own.data) expect(module_id).toBe(35)
})
