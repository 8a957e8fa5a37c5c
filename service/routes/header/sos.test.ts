/*
 * Follows calls for help from the request to what a colleague reads: one user calls, another
 * lists, closes and corrects, and the incident is checked in the store. The tests share one store,
 * so what one changes, such as a venue's city, stays for those after it. Calls that repeat a
 * `form_key` carry on the same incident, which is why each scenario has a key of its own.
 */
import PDFDocument from 'pdfkit'
import { expect, test, vi } from 'vitest'
import { everybodySignedIn } from '../../../tests/support/everybody'

const DANA = 'dana.whitlow@example.org'
const RAVI = 'ravi.imlay@example.org'
const { store, ask } = await everybodySignedIn()

interface Called {
  inc_id: number
  /**
   * 0 while the incident has no place, 1 once it has one.
   */
  located: number
}

/**
 * Venue 2 has exactly this latitude, which the first test relies on when it moves an incident
 * there.
 */
const quayside = { latitude: 50.9032, logitude: -1.39892 }
/** So many metres north of the car park. */
const north = (metres: number) => ({ ...quayside, latitude: quayside.latitude + metres / 111_195 })

/**
 * Keeps only `data`, so a call that is to be refused has to go through `ask` itself.
 */
const call = async (fields: object): Promise<Called> =>
  (await ask(DANA, 'sosIncidentSubmit', { sos_inc_id: 1, ...fields })).data
const incident = (id: number) =>
  store.one<{ venue_id: number | null; latitude: number | null }>(
    'SELECT venue_id, latitude FROM incidents WHERE id = ?',
    [id],
  )!
/**
 * An alert has a `row_id` only if its reader may open the incident, so an empty list means
 * "closed" only for somebody with that right.
 */
const unread = async (id: number): Promise<{ description: string; sent: string; unique_id: number }[]> =>
  (await ask(RAVI, 'list-notification-alerts')).data.filter(({ row_id }: { row_id: number }) => row_id === id)

/**
 * With the id of an existing incident this changes it instead of adding one.
 */
const correct = (who: string, id: number, fields: object) =>
  ask(who, 'insertincident', { data: [{ incidentId: id, incidentTempId: Date.now(), ...fields }] })

test('a call from some way off its venue is told so, and stays there whoever corrects the report', async () => {
  // The ampersand shows where text is escaped: the details give it as it is, the alert as HTML.
  const away = { name: 'Brayle and Tam Southampton Store', address3: 'Itchen & Weston' }
  store.run('UPDATE venues SET city = ? WHERE name = ?', [away.address3, away.name])
  const { inc_id: id } = await call(north(1600))
  const place = async () =>
    (await ask(RAVI, `getIncidentDetails/${id}`)).data.incident_details as Record<string, unknown>
  const { latitude, venue_id } = incident(id)
  expect(await place()).toMatchObject({ ...away, latitude, way_from_venue: '1.3 km north' })
  // 1600 metres are 1600 / 111195 = 0.01439 degrees, and 50.9032 + 0.01439 gives 50.91759.
  expect((await unread(id))[0].description).toBe(
    `<b>Dana Whitlow</b> needs help 1.3 km north of <b>${away.name}</b>, Itchen &amp; Weston, at 50.91759, -1.39892.`,
  )
  // Has to be in place before the paper is made. The spy still lets the real method run.
  const print = vi.spyOn(PDFDocument.prototype, 'text')
  await ask(RAVI, `generatePDF/213/${id}?doc_id=2`)
  // Joined without a gap, so that a sentence written in several pieces is found too.
  const paper = print.mock.calls.map(([text]) => text).join('')
  expect(paper).toContain('1.3 km north of the venue, at 50.91759, -1.39892')

  // Saving the same venue again must not replace the caller's position with that of the venue.
  for (const who of [DANA, RAVI]) {
    await correct(who, id, { locationType: '0', venueID: venue_id, report_title: `Read by ${who}` })
    expect(incident(id)).toEqual({ latitude, venue_id })
  }
  // Another venue does replace it, and with it goes the way from the venue.
  await correct(RAVI, id, { locationType: '0', venueID: 2 })
  expect(incident(id)).toEqual({ venue_id: 2, latitude: quayside.latitude })
  expect((await place()).way_from_venue).toBeUndefined()
})

test('what somebody closed comes back once their colleague is 100 metres from where they read of them', async () => {
  const form = { form_key: 'Walking' }
  const { inc_id: id } = await call({ ...form, ...north(0) })
  // An alert is closed by its id and the time it was sent, so both are read afresh each time.
  const close = async () => {
    for (const { unique_id, sent } of await unread(id)) {
      await ask(RAVI, 'clear-notification-alert', { unique_id, sent })
    }
  }
  // Read from the store, because a closed alert is missing from the unread ones although its text
  // still changes.
  const told = () =>
    store.one<{ content: string }>('SELECT content FROM messages WHERE record_id = ? ORDER BY id DESC', [id])!
      .content
  expect(told()).toBe('<b>Dana Whitlow</b> needs help near <b>Quayside Car Park</b>, Southampton.')
  // Distances count from where the alert last became unread, not from the last call. 99 is within
  // 100 metres of 0, 110 is not and becomes the new mark. 40 is 70 metres from that, 5 is 105.
  const steps: [metres: number, isUnread: boolean][] = [
    [60, false],
    [99, false],
    [110, true],
    [40, false],
    [5, true],
  ]
  for (const [metres, isUnread] of steps) {
    await close()
    await call({ ...form, ...north(metres) })
    // The metres are compared along with the result so that a failure names its step.
    expect([metres, (await unread(id)).length > 0]).toEqual([metres, isUnread])
    expect(told()).toContain(` ${metres} m north of <b>Quayside Car Park</b>`)
  }

  // Until 2.0 no place was kept with the alert.
  store.run("UPDATE messages SET details = json_remove(details, '$.unread_at') WHERE record_id = ?", [id])
  await close()
  await call({ ...form, ...north(50) })
  expect(await unread(id)).toEqual([])
  // 110 metres on from the call before, which left the alert closed.
  await call({ ...form, ...north(160) })
  expect(await unread(id)).toHaveLength(1)
})

test('a place that comes late is taken where nobody has named one, and makes no second call', async () => {
  const count = () => store.count('incidents')
  const late = { ...north(0), late: 1 }
  const form = { form_key: 'Indoors', form_sent: 1 }
  const called = await call(form)
  const before = count()
  expect(called.located).toBe(0)
  const [{ unique_id, sent }] = await unread(called.inc_id)
  await ask(RAVI, 'clear-notification-alert', { unique_id, sent })
  // The same incident answers, now with a place. Its alert was closed just before and is unread
  // again below.
  expect(await call({ ...form, ...late })).toEqual({ ...called, located: 1, taken: 1 })
  expect((await unread(called.inc_id))[0].description).toContain('near <b>Quayside Car Park</b>')
  // A second late place changes nothing, as the first has been taken.
  await call({ ...form, ...north(500), late: 1 })
  expect(incident(called.inc_id).latitude).toBe(quayside.latitude)

  const other = { form_key: 'Found', form_sent: 1 }
  const { inc_id: id } = await call(other)
  await correct(RAVI, id, { locationType: '0', venueID: 1 })
  const found = incident(id)
  // The colleague's venue came first, so the incident has a place but the late one isn't taken.
  expect(await call({ ...other, ...late })).toMatchObject({ located: 1, taken: 0 })
  expect(incident(id)).toEqual(found)

  // A late place needs an earlier call with its key.
  expect(await ask(DANA, 'sosIncidentSubmit', { sos_inc_id: 1, form_key: 'Lost', ...late })).toMatchObject({
    refused: 404,
  })
  // The one more is the call with the key Found. Neither late places nor the refused request added
  // any.
  expect(count()).toBe(before + 1)
})
