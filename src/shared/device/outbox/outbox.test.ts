/*
 * Runs the outbox against a service with a real database and checks both ends: what the device
 * still holds, through `outbox.state` and `readQueue`, and what has arrived, through queries on
 * the service's tables. Most tests write reports with `write`, disturb the way to the service and
 * then call `flush`, which also waits for the photos. Disturbances come from `cutOff`, from
 * `service.refuseNext` or from a replaced `fetch` that passes requests on to the one it replaced.
 * A new `DeviceOutbox` plays another page or a reopened browser, since it shares nothing with the
 * first but the device's storage.
 */
import { clear, del, keys, set } from 'idb-keyval'
import { beforeEach, expect, test, vi } from 'vitest'
import { constanObject } from '@/core/addresses'
import { getUniqueId } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { notices } from '@/ui/notices'
import { Chance } from '../../../../service/invented'
import { cutOff, reconnect, service, signIn } from '../../../../tests/support/service'
import { DeviceOutbox } from './outbox'
import { readQueue } from './queue'
import type { NewFile, QueuedReport } from './types'

const MARA = 'mara.osei@example.org'
const RAVI = 'ravi.imlay@example.org'

let outbox: DeviceOutbox

beforeEach(async () => {
  // A test that failed halfway may have left its own `fetch` in place, and connecting and signing
  // in need the real one.
  vi.unstubAllGlobals()
  // The array is shared with the module that fills it, so it is emptied in place.
  notices.length = 0
  await reconnect()
  await clear()
  await signIn(RAVI)
  outbox = mainPage()
})

/** As the page with the report form has it. */
function mainPage(): DeviceOutbox {
  const outbox = new DeviceOutbox()
  // Sends what was written unchanged. The test about changes that can't be laid over their
  // incident puts a failing function here.
  outbox.layOver = ({ json_data }) => Promise.resolve(json_data)
  return outbox
}

/**
 * Each call draws a new id unless `others` brings one, so spreading an earlier report into it
 * writes that same report again. An `incidentId` of -1 means that the service has given no number
 * yet.
 */
const report = (others: object = {}): QueuedReport & Record<string, unknown> => ({
  incidentTempId: getUniqueId(),
  incidentId: -1,
  insertType: 'submit',
  categoryID: 1,
  outcomeID: 12,
  typeId: 101,
  ...others,
})

const photo = (reportId: number, text = 'A picture', others: Partial<NewFile> = {}): NewFile => ({
  id: getUniqueId(),
  reportId,
  moduleId: '1',
  content: new Blob([text], { type: 'image/jpeg' }),
  ...others,
})

/** Writes a report with photos; answers its own id. */
async function write(one = report(), ...photos: NewFile[]): Promise<number> {
  // The files are stored first, then named in the writing that holds them. A file left out of a
  // later writing counts as taken out of the report.
  for (const file of photos) await outbox.addFile(file)
  await outbox.enqueue(
    one,
    photos.map(({ id }) => id),
  )
  return one.incidentTempId
}

/** What the service has of reports that devices sent. */
const received = () =>
  service.store.all<{
    id: number
    temporary_id: string
    title: string
    status: number
    reporter_id: number
    sent: string
  }>('SELECT * FROM incidents WHERE temporary_id IS NOT NULL ORDER BY id')
/**
 * The column holds text, while the tests carry the id as a number.
 */
const arrived = (temporaryId: number) =>
  received().filter(({ temporary_id }) => temporary_id === String(temporaryId))
const filesOf = (incident: number | undefined) =>
  service.store.all('SELECT * FROM incident_files WHERE incident_id = ? ORDER BY id', [incident])

async function flush(page = outbox) {
  // `resend` also takes reports that rest after a failure, which `submit` passes over, so a second
  // call here is a real second try.
  const sent = await page.flush('resend')
  await sent.uploads
  return sent
}

test('two hundred reports with a photo each arrive once, however often the way there fails', async () => {
  cutOff()
  const written: number[] = []
  for (let count = 0; count < 200; count++) {
    const one = report({ report_title: `Report ${count}` })
    written.push(await write(one, photo(one.incidentTempId, `Photo ${count}`)))
  }
  expect(outbox.state).toMatchObject({ reports: 200, refusals: [] })
  await reconnect()

  const chance = new Chance('a bad connection')
  // The real function has to be fetched before the stub takes its name; otherwise the stub would
  // call itself.
  const way = fetch
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    const fate = chance.below(10)
    // Fates 0 and 1 end before the service hears of the request. With fate 2 it has stored
    // everything and the device doesn't know, so the same report comes again and has to be
    // recognised by its temporary id instead of becoming a second incident.
    if (fate === 0) throw new TypeError('Not sent')
    if (fate === 1) return new Response('{"error":"Busy"}', { status: chance.of([500, 503]) })
    const answer = await way(...request)
    if (fate === 2) throw new TypeError('The answer was lost')
    return answer
  })
  // The loop ends as soon as nothing waits. Fifty visits are the limit, and if something were
  // still left then, the comparisons below would fail.
  for (let visit = 0; visit < 50 && (await waits()); visit++) {
    // The browser was closed and opened again, with two pages.
    await Promise.all([flush(new DeviceOutbox()), flush(new DeviceOutbox())])
    await reconnect()
  }

  const incidents = received().filter(({ temporary_id }) => written.includes(Number(temporary_id)))
  // The rows come in the order of their ids, so equal lists prove three things: nothing is
  // missing, nothing came twice, and the reports arrived in the order in which they were written.
  expect(incidents.map(({ title }) => title)).toEqual(written.map((_, count) => `Report ${count}`))
  expect(incidents.map(({ id }) => filesOf(id).length)).toEqual(written.map(() => 1))
}, 60_000)

async function waits(): Promise<boolean> {
  const { createIncidentRequest: reports, createReportFiles: files } = await readQueue()
  return reports.length + files.length > 0
}

test('a draft that goes out while it is being written stays one incident', async () => {
  const draft = report({ insertType: 'save', comment: { additionalComment: 'First' } })
  await write(draft)
  const way = fetch
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    // The stub removes itself on its first call, so just the request with the draft is held back.
    // The submission is written after the service took the draft and before the outbox reads the
    // answer.
    vi.unstubAllGlobals()
    const answer = await way(...request)
    // Submitted before the answer to the draft is there.
    await write({ ...draft, insertType: 'submit', comment: { additionalComment: 'Second' } })
    return answer
  })
  await flush()
  const [incident] = arrived(draft.incidentTempId)
  expect(outbox.receipt(draft.incidentTempId)).toMatchObject({ inc_id: incident.id })
  // The receipt for the draft has put the incident's number into the newer writing, which stays in
  // the queue. With -1 still in it, the submission would not say which incident it belongs to.
  expect((await outbox.waiting(draft.incidentTempId))?.json_data).toMatchObject({
    insertType: 'submit',
    incidentId: incident.id,
  })

  await outbox.flush('submit')
  expect(await outbox.waiting(draft.incidentTempId)).toBeUndefined()
  expect(arrived(draft.incidentTempId)).toEqual([expect.objectContaining({ id: incident.id, status: 1 })])

  // Another page has the same report open and never heard of its number.
  const other = new DeviceOutbox()
  // `draft` still says -1 here. The number comes from what the device remembers of the delivery,
  // not from the memory of the page that sent it.
  await other.enqueue({ ...draft, insertType: 'save' }, [])
  expect((await other.waiting(draft.incidentTempId))?.json_data.incidentId).toBe(incident.id)
})

test('what grows with a report is kept beside the table, and goes out and away with it', async () => {
  // 14 characters a hundred times make 1400, above the limit of 500, so the comment leaves the
  // table for a record named `report rest`, while the short title stays in the row.
  const comment = { additionalComment: 'A long story. '.repeat(100) }
  const names = async () => (await keys()).filter((name) => String(name).startsWith('report rest '))
  const one = report({ comment, report_title: 'First' })
  await write(one)
  await write({ ...one, report_title: 'Second' })
  const [row] = (await readQueue()).createIncidentRequest
  // Two writings leave one record: its name contains the time of writing, so the second gets a new
  // name and the first is dropped.
  expect([row.json_data, await names()]).toEqual([
    expect.not.objectContaining({ comment }),
    [expect.stringContaining(row.temp_id)],
  ])
  await flush()
  const sent = JSON.parse(arrived(one.incidentTempId)[0].sent)
  expect([sent, await names()]).toEqual([expect.objectContaining({ comment, report_title: 'Second' }), []])
})

test('a refused report stays with the reason until it is corrected, and holds up no other', async () => {
  const wrong = report({ typeId: 999 })
  const ids = [await write(), await write(wrong), await write()]
  const { receipts, refusals, failure } = await flush()
  const message = 'The report needs a category with one of its outcomes and types.'
  expect(receipts.map(({ tmp_id }) => tmp_id)).toEqual([ids[0], ids[2]])
  // A refusal concerns one report and is listed with its id. `failure` stays undefined because the
  // request as such went well.
  expect([refusals, failure]).toEqual([[{ tempId: ids[1], message }], undefined])
  expect(outbox.state).toMatchObject({ reports: 1, refusals, delivered: 2, sending: false })

  // `wrong` carries its id along, so this replaces the refused row and clears its refusal before
  // anything is sent.
  await write({ ...wrong, typeId: 101 })
  expect(outbox.state.refusals).toEqual([])
  await flush()
  expect([outbox.state.reports, arrived(ids[1]).length]).toEqual([0, 1])

  // Nobody can correct what the server itself does wrong.
  const id = await write()
  // An error of the 500s counts as a failure of the way, not as a refusal: the report stays
  // unchanged and the next `flush` delivers it.
  service.refuseNext('insertincident', 500, { error: 'Something broke.' })
  expect(await flush()).toMatchObject({ refusals: [], failure: 'Something broke.' })
  await flush()
  expect([outbox.state.reports, arrived(id).length]).toEqual([0, 1])
})

test('nothing leaves without a network, and the reason is told when the server is away', async () => {
  const id = await write()
  service.refuseNext('insertincident', 503, { error: 'The server is resting.' })
  expect((await flush()).failure).toBe('The server is resting.')
  expect(outbox.state.failure).toBe('The server is resting.')
  // Success without a receipt proves nothing. The row may leave the queue once the answer names
  // it, so here it stays and a failure is told.
  service.refuseNext('insertincident', 200, { data: [] })
  expect((await flush()).failure).toBe('The server has not confirmed that it has the report.')
  cutOff()
  expect(await flush()).toMatchObject({ receipts: [], failure: expect.stringContaining('No connection') })
  await reconnect()
  await flush()
  expect([outbox.state.failure, outbox.state.reports, arrived(id).length]).toEqual(['', 0, 1])
})

test('reports go out in the name of the person who wrote them', async () => {
  cutOff()
  // The `userID` inside the report plays no part: the incident ends up with reporter 2, the person
  // who was signed in when it was written.
  const first = await write(report({ userID: 1 }))
  await reconnect()
  await signIn(MARA)
  const second = await write()
  // Two rows wait on the device by now, but the state counts those of the person who is signed in.
  expect(outbox.state.reports).toBe(1)
  await flush()
  expect([arrived(first), arrived(second)]).toEqual([[], [expect.objectContaining({ reporter_id: 6 })]])
  await signIn(RAVI)
  await flush()
  expect(arrived(first)).toEqual([expect.objectContaining({ reporter_id: 2 })])
})

test('what is too much for a bad connection gets through one by one', async () => {
  const ids = [await write(), await write(), await write()]
  const way = fetch
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) =>
    String(request[1]?.body).split('incidentTempId').length > 2
      ? Promise.reject(new TypeError('Too much'))
      : way(...request),
  )
  expect((await flush()).receipts.map(({ tmp_id }) => tmp_id)).toEqual(ids)
})

test('one that never gets through holds up no other, and rests between its tries', async () => {
  const stuck = await write(report({ report_title: 'Stuck' }))
  const ids = [await write(), await write()]
  const tries: string[] = []
  const way = fetch
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    const body = String(request[1]?.body)
    if (!body.includes('Stuck')) return way(...request)
    tries.push(body)
    // The way there is open, and yet no answer comes, or one of a server in between.
    if (tries.length % 2) throw new TypeError('Cut off')
    return new Response('<html>Bad gateway</html>', { status: 502 })
  })
  expect((await flush()).receipts.map(({ tmp_id }) => tmp_id)).toEqual(ids)
  // Two requests with this report have failed by now, the first by an error and the second with
  // 502, yet they count as one failure because they belong to one `flush`.
  expect([await outbox.waiting(stuck), outbox.state.refusals]).toMatchObject([{ failures: 1 }, []])
  const next = await write()
  expect(await outbox.flush('submit')).toMatchObject({ receipts: [{ tmp_id: next }] })
  // Still two: `submit` delivered the new report and left the resting one alone. The `resend`
  // below doesn't wait for the rest to end.
  expect(tries).toHaveLength(2)
  vi.unstubAllGlobals()
  await flush()
  expect(arrived(stuck)).toHaveLength(1)
})

test('each writing of a report is later than the one before, whatever the clock says', async () => {
  const one = report({ insertType: 'save' })
  const written = async () => {
    await write(one)
    return (await outbox.waiting(one.incidentTempId))?.json_data.timeOfIncidentCreatae
  }
  // The last second of British summer time, after which clocks there go back to 01:00:00. Both
  // writings fall on this same instant, so the second is moved on by one second, and its text
  // reads 02:00:00 rather than an hour earlier.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-10-25T00:59:59Z') })
  const times = [await written(), await written()]
  await flush()
  // The clock now stands in 1970 and the earlier writing has already been sent. The next time is
  // still one second after the last, so it is remembered beyond delivery.
  vi.setSystemTime(0)
  times.push(await written())
  vi.useRealTimers()
  expect(times).toEqual(['2026-10-25 01:59:59', '2026-10-25 02:00:00', '2026-10-25 02:00:01'])
})

test('a server that does not answer holds nobody up', async () => {
  await write()
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  // Does nothing until a request is made; from then on it releases the latest one.
  let answer = () => {}
  const way = fetch
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) =>
    new Promise<void>((end) => (answer = end)).then(() => way(...request)),
  )
  const sending = outbox.flush('submit')
  await vi.advanceTimersByTimeAsync(20_000)
  // `flush` gives up waiting, not sending: the request goes on, and `later` brings its outcome
  // once the service answers.
  const { failure, later } = await sending
  expect(failure).toBe('The server has not answered yet.')
  vi.useRealTimers()
  await vi.waitFor(() => answer(), 20_000)
  vi.unstubAllGlobals()
  expect((await later)?.receipts).toHaveLength(1)
  expect(outbox.state.delivered).toBe(1)
})

test('a report whose answer stays away gives way to newer ones', async () => {
  const silent = await write(report({ report_title: 'Silent' }))
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const way = fetch
  const asked = vi.fn()
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => {
    if (!String(request[1]?.body).includes('Silent')) return way(...request)
    asked()
    // `end` is the rejecting function, so this request never succeeds and ends when the outbox
    // aborts it.
    return new Promise((_, end) => request[1]!.signal!.addEventListener('abort', end))
  })
  void outbox.flush('submit')
  // The silent request has to be under way before the next report is written; otherwise both could
  // go out together.
  await vi.waitFor(() => expect(asked).toHaveBeenCalled(), 20_000)
  const next = await write()
  const sending = outbox.flush('submit')
  // The check for silence runs on an interval, which is why that timer is faked. Moving it on
  // makes the outbox abandon the silent request, and the second `flush` gets its turn with the new
  // report.
  vi.advanceTimersByTime(20_000)
  expect((await sending).receipts).toMatchObject([{ tmp_id: next }])
  vi.useRealTimers()
  vi.unstubAllGlobals()
  await flush()
  expect(arrived(silent)).toHaveLength(1)
})

test('files go with the writing of the report that holds them', async () => {
  const draft = report({ insertType: 'save' })
  const id = draft.incidentTempId
  const question = { id: 5001, category: 1 }
  const [kept, dropped, answer, late] = [
    photo(id),
    photo(id),
    photo(id, 'An answer', { moduleId: '2', question }),
    photo(id),
  ]
  cutOff()
  await write(draft, kept, dropped, answer)
  // The draft that was saved keeps its photo when the changes after it are given up.
  await outbox.removeFile(dropped.id)
  await outbox.addFile(late)
  await outbox.discard(id)
  expect((await readQueue()).createReportFiles.map((file) => file.tempId)).toEqual(
    [kept, dropped, answer].map((file) => String(file.id)),
  )
  // This writing no longer names `dropped`, which takes it off the device before anything is sent.
  await outbox.enqueue(draft, [kept.id, answer.id])
  await reconnect()

  // 422 is a refusal of the file itself, so its reason is kept with it; the other file still goes.
  // The second `flush` offers the refused one again.
  service.refuseNext('UploadAll', 422, { error: 'Not this one.' })
  await flush()
  const [incident] = arrived(id)
  expect(outbox.state).toMatchObject({ files: 1, refusedFiles: [{ refusal: 'Not this one.' }] })
  await flush()
  expect(outbox.state).toMatchObject({ files: 0, refusedFiles: [] })
  // `rowOf` packs the question as `5001|1`, and the service has to end up with 5001 and 1 in
  // separate columns. `arrayContaining` tolerates extra rows, so the count after it is what shows
  // that `dropped` never came.
  expect(filesOf(incident.id)).toEqual(
    expect.arrayContaining([
      expect.objectContaining({ temporary_id: String(kept.id), module: 1, media_type: 'image/jpeg' }),
      expect.objectContaining({ temporary_id: String(answer.id), question_id: 5001, category_id: 1 }),
    ]),
  )
  expect(filesOf(incident.id)).toHaveLength(2)
})

test.each([
  ['slow', 3000, 1],
  ['quick', 0, 3],
])('on a %s line, on which a file takes %d ms, %d go at once, small ones first', async (_, takes, atOnce) => {
  const one = report()
  const sizes = [5, 3, 1, 4, 2]
  await write(one, ...sizes.map((size) => photo(one.incidentTempId, 'x'.repeat(size))))
  let now = performance.now()
  // The outbox judges the line by this clock, which moves just when an upload ends: by 3000 ms on
  // the slow line, by nothing on the quick one.
  vi.spyOn(performance, 'now').mockImplementation(() => now)
  const way = fetch
  const begun: number[] = []
  let underway = 0
  let most = 0
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    const { body } = request[1] ?? {}
    if (!(body instanceof FormData)) return way(...request)
    begun.push((body.get('file') as File).size)
    most = Math.max(most, ++underway)
    const answer = await way(...request)
    // A real pause keeps uploads open long enough to overlap, so that `most` can see how many run
    // together.
    await new Promise((done) => setTimeout(done, 50))
    now += takes
    underway--
    return answer
  })
  await flush()
  vi.restoreAllMocks()
  // `sort` compares as text, which is right for sizes of one digit. Files were added as 5, 3, 1,
  // 4, 2 and have to begin as 1, 2, 3, 4, 5.
  expect([begun, most, outbox.state.files]).toEqual([[...sizes].sort(), atOnce, 0])
})

test('a photo that is set aside stays on the device until its report holds it again', async () => {
  const draft = report({ insertType: 'save' })
  const { incidentTempId: id } = draft
  const one = photo(id)
  await outbox.addFile(one)
  await outbox.enqueue(draft, [one.id])
  // The draft arrives but its photo doesn't; otherwise there would be nothing left on the device
  // to set aside.
  service.refuseNext('UploadAll', 503)
  await flush()
  // The fourth argument names files that are kept without being part of the report. They are not
  // uploaded, and a draft that arrives leaves them in place.
  await outbox.enqueue(draft, [], {}, [one.id])
  await flush()
  const [incident] = arrived(id)
  expect([filesOf(incident.id), (await readQueue()).createReportFiles.length]).toEqual([[], 1])
  await outbox.enqueue(draft, [one.id])
  await flush()
  expect(filesOf(incident.id)).toHaveLength(1)
})

test('what a submission left out is there until the server has taken it', async () => {
  const one = report()
  const left = photo(one.incidentTempId)
  await outbox.addFile(left)
  await outbox.enqueue(one, [], {}, [left.id])
  // While the submission is refused its writer may still put the photo back. Once it is accepted,
  // the photo is dropped without being sent, unlike one set aside in a draft.
  service.refuseNext('insertincident', 422)
  await flush()
  expect((await readQueue()).createReportFiles).toHaveLength(1)
  await flush()
  expect([filesOf(arrived(one.incidentTempId)[0].id), (await readQueue()).createReportFiles]).toEqual([
    [],
    [],
  ])
})

test("a photo whose report was never written is its owner's to keep or delete", async () => {
  // Nearly 28 hours ago. A file's id is also its time stamp, so this makes the first two photos
  // old.
  const yesterday = Date.now() - 100_000_000
  const [left, lost, fresh] = [report(), report(), report()].map(({ incidentTempId }) => incidentTempId)
  await set(`unfinished report of 2 ${left}`, { state: `{"report":{"incidentTempId":${left}}}` })
  for (const [place, id] of [left, lost].entries())
    await outbox.addFile(photo(id, '', { id: yesterday + place }))
  await outbox.addFile(photo(fresh))
  await outbox.start()
  const refusal = 'The report that it was added to was never written.'
  // Just `lost` is listed: `left` has a form on the device that could still hold its photo, and
  // the photo of `fresh` is too new to be given up.
  expect(outbox.state).toMatchObject({ files: 0, waitingFiles: [{ incidentTempId: String(lost), refusal }] })
  await outbox.deleteFile(outbox.state.waitingFiles[0].filePath)
  expect([outbox.state.waitingFiles, (await readQueue()).createReportFiles.length]).toEqual([[], 2])
})

test('a file that is added while its report is being written stays for the next writing', async () => {
  const draft = report({ insertType: 'save' })
  const [first, second] = [photo(draft.incidentTempId), photo(draft.incidentTempId)]
  // The three calls start in this order without waiting for each other. The writing names the
  // first photo alone, yet the second must not be mistaken for one that was taken out.
  await Promise.all([outbox.addFile(first), outbox.enqueue(draft, [first.id]), outbox.addFile(second)])
  const { createReportFiles, createIncidentRequest } = await readQueue()
  expect(createReportFiles.map(({ tempId }) => Number(tempId))).toEqual([first.id, second.id])
  expect(createIncidentRequest[0].files).toEqual([String(first.id)])
})

test('changes that can not be laid over their incident hold up no report', async () => {
  outbox.layOver = () => Promise.reject(new Error('This incident could not be opened.'))
  const changes = report({ incidentId: 1 })
  await outbox.enqueue(changes, [], { changes: true, state: '{}' })
  const id = await write()
  expect(await flush()).toMatchObject({
    receipts: [{ tmp_id: id }],
    failure: 'This incident could not be opened.',
  })
  // The changes stay in the queue and count as failed once, like a report that didn't get through.
  expect(await outbox.waiting(changes.incidentTempId)).toMatchObject({ failures: 1 })
})

test('what was reported without a network goes out by itself when it is back', async () => {
  // Nobody calls `flush` in this test: after `start`, the outbox itself notices that the network
  // is back.
  await outbox.start()
  cutOff()
  const one = report()
  await write(one, photo(one.incidentTempId))
  expect(outbox.state).toMatchObject({ reports: 1, delivered: 0 })
  await reconnect()
  await expect.poll(() => outbox.state).toMatchObject({ reports: 0, files: 0, delivered: 1 })
  expect(filesOf(arrived(one.incidentTempId)[0]?.id)).toHaveLength(1)
})

test('a page writes for whoever opened it, even when somebody else signs in beside it', async () => {
  // `start` ties the page to the person signed in now. Without it, as in the test about names
  // above, a report belongs to whoever is signed in when it is written.
  await outbox.start()
  await signIn(MARA)
  const one = report()
  await write(one, photo(one.incidentTempId))
  await flush()
  expect(arrived(one.incidentTempId)).toEqual([])
  await signIn(RAVI)
  await flush()
  const [incident] = arrived(one.incidentTempId)
  expect([incident.reporter_id, filesOf(incident.id).length]).toEqual([2, 1])
})

test('what did not get through goes again by itself', async () => {
  // The repetition hangs on an interval. `setTimeout` stays real because polling for the result
  // needs it.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval'], now: Date.now() })
  await outbox.start()
  const one = report()
  await write(one, photo(one.incidentTempId))
  service.refuseNext('UploadAll', 504)
  await flush()
  // Its writer hears that it has arrived once its photo has, too.
  expect(outbox.state).toMatchObject({ reports: 0, files: 1, refusedFiles: [], delivered: 0 })
  vi.advanceTimersByTime(60_000)
  await expect.poll(() => outbox.state).toMatchObject({ files: 0, delivered: 1 })
  vi.useRealTimers()
  expect(filesOf(arrived(one.incidentTempId)[0].id)).toHaveLength(1)
})

test('what a build until 2.0 left waiting goes out whole', async () => {
  const signature = { image: `data:image/png;base64,${'A'.repeat(2000)}` }
  const one = { ...report({ signature }), timeOfIncidentCreatae: '2027-01-01 09:00:00' }
  const temp_id = String(one.incidentTempId)
  // Such a row has no `rest` and carries everything in `json_data`. `wholeRows` takes it as it is,
  // and `setApart` can still split it later, since the signature is longer than 500 characters.
  const row = { json_data: one, temp_id, insertType: 'submit', userId: '6', written: 1, files: [] }
  await set('createIncidentRequest', { items: [{ ...row, userId: localStorage.getItem('userId') }] })
  // Another report is written before that one goes.
  const next = await write()
  await flush()
  expect([arrived(one.incidentTempId), arrived(next)].map(({ length }) => length)).toEqual([1, 1])
  expect(JSON.parse(arrived(one.incidentTempId)[0].sent)).toMatchObject({ signature })
  expect((await keys()).filter((name) => String(name).startsWith('report rest'))).toEqual([])
})

test('a page of a build until 2.0, open beside this one, sends no half of a report', async () => {
  const comment = { additionalComment: 'A long story. '.repeat(100) }
  const id = await write(report({ comment }))
  const [{ json_data }] = (await readQueue()).createIncidentRequest
  // As such a page does, which knows of nothing but the table.
  const { INSERT_INCIDENT_REPORT: url } = constanObject
  // The table's part lacks the long comment and also `incidentTempId`, which `isApart` moves out
  // whatever its size. That missing id is what makes the service refuse the half.
  const half = webRequestObject.postRequestJSON('POST', url, { data: [json_data] }, 'report')
  await expect(half).rejects.toThrow('no id of its own')
  await flush()
  expect(JSON.parse(arrived(id)[0].sent)).toMatchObject({ comment })
})

test('a report for which the device has no room goes out at once with its photos, however often that takes', async () => {
  const draft = report({ insertType: 'save', form_key: 'own' })
  await write(draft, photo(draft.incidentTempId, 'Kept'))
  const [{ timeStamp }] = (await readQueue()).createReportFiles
  const full = () => {
    throw new DOMException('', 'QuotaExceededError')
  }
  // From here on nothing can be stored, in any object store, while reading still works.
  const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(full)
  const late = photo(draft.incidentTempId, 'Taken later')
  await outbox.addFile(late)
  const submitted = report({ ...draft, insertType: 'submit', report_title: 'At the gate' })
  const submit = () => outbox.enqueue(submitted, [+timeStamp, late.id])
  service.refuseNext('UploadAll', 503, { error: 'Not now.' })
  // The report itself got through and one photo didn't, so the call fails to let the writer try
  // again. The second try has to complete the same incident, not add another.
  await expect(submit()).rejects.toThrow('Not now.')
  await submit()
  const [incident, ...others] = arrived(draft.incidentTempId)
  expect([incident, others]).toMatchObject([{ title: 'At the gate', status: 1 }, []])
  expect(outbox.receipt(draft.incidentTempId)).toMatchObject({ inc_id: incident.id })
  expect(filesOf(incident.id)).toHaveLength(2)

  cutOff()
  // With neither room nor network, the error of the storage is passed on, not that of the
  // connection.
  await expect(submit()).rejects.toThrow(DOMException)
  put.mockRestore()
  await reconnect()
  // The draft that still waits is older than what arrived.
  await flush()
  // The draft was stored before the device was full and never left the queue. Sending it now must
  // not turn the submitted incident back into a draft or take its title.
  expect(arrived(draft.incidentTempId)).toMatchObject([{ title: 'At the gate', status: 1 }])
})

test('a file whose content the device has lost waits for ever no more, and its owner hears of it', async () => {
  const one = report()
  const file = photo(one.incidentTempId)
  await write(one, file)
  // The name that `rowOf` gives as `filePath`: the row stays in the table while its content is
  // gone.
  await del(`report file ${one.incidentTempId} ${file.id}`)
  await flush()
  expect([outbox.state.files, notices.map(({ text }) => text)]).toEqual([
    0,
    [expect.stringContaining('was lost')],
  ])
})
