/*
 * Puts the vehicle form through refusals, lost answers, closed pages and corrections, and compares
 * what the test service holds afterwards. Each test starts signed in and gets its forms from
 * `open`, which also reads the record. A failure is set up shortly before the request that it
 * should hit. Pictures may still go out in the background after a save, so several tests poll for
 * them or call `sendAllRests`. The last test looks up known plates without a form.
 */
import { entries, set } from 'idb-keyval'
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { outbox } from '@/shared/device/outbox/outbox'
import { sendAllRests } from '@/shared/forms/entries/files'
import type { Left } from '@/shared/forms/entries/place'
import { RecordForm } from '@/shared/forms/recordForm/recordForm'
import { mediaItem } from '@/shared/media/items'
import { questions } from '@/ui/dialogs'
import { picturesOf } from '../../../../service/data/recordPictures'
import { cutOff, reconnect, service, signIn } from '../../../../tests/support/service'
import { KnownPlates } from './plates'
import { vehicleForm, type VehicleFields } from './vehicleForm'

const vehicles = () => service.store.count('vehicles')
const vehicle = (id: unknown) => service.store.one('SELECT * FROM vehicles WHERE id = ?', [id])!
/**
 * The content is only the signature that GIF files begin with, as no test here looks into a
 * picture.
 */
const photo = (name: string) => mediaItem(new File(['GIF89a'], name))

let forms: RecordForm<VehicleFields>[] = []
// Runs after failed tests too. It also leaves forms that a test has left already, so `leave` has
// to bear a second call.
afterEach(() => {
  for (const form of forms) form.leave()
  forms = []
})

/**
 * Without an id the form is for a new vehicle, and brings back what an earlier one left unsaved.
 */
async function open(id?: number | string) {
  const form = new RecordForm(vehicleForm, id)
  forms.push(form)
  await form.record.refresh()
  return form
}

beforeEach(() => signIn())

test.each([
  ['dana.whitlow@example.org', 'may change others'],
  ['tom.brandt@example.org', 'may only add some'],
])('a vehicle whose picture failed is there once, and a second press completes it: %s %s', async (email) => {
  await signIn(email)
  const before = vehicles()
  const form = await open()
  expect(form.begun).toBe(false)
  Object.assign(form.fields, { licence_plate_vtk: 'KQ12 ABC', colour_vtk: 'Red' })
  form.pictures!.items = [await photo('front.gif'), await photo('back.gif')]
  // Hits one upload only: front.gif is refused, while back.gif goes through.
  service.refuseNext('UploadVehicleFiles', 503)
  const saving = form.save()
  // Pressed while the first save is still running, this one must give no id and add no vehicle.
  expect(await form.save()).toBeUndefined()
  expect(await saving).toBeUndefined()
  expect(form.failure).toMatch(/saved, but without front.gif/)

  form.fields.colour_vtk = 'Blue'
  const id = await form.save()
  // Both presses together make one vehicle: the second changes its colour and sends the picture
  // that was missing.
  expect(vehicles()).toBe(before + 1)
  expect(vehicle(id)).toMatchObject({ plate: 'KQ12 ABC', colour: 'Blue', plate_type: 1 })
  expect(picturesOf(service.store, 'Vehicle', Number(id)).map(({ name }) => name)).toEqual([
    'back.gif',
    'front.gif',
  ])
})

test('a change keeps all that the form does not ask, and one that is left is kept or given up', async () => {
  // One with a venue, since the steps below check first that the venue outlasts other changes and
  // then that null takes it away.
  const { id } = service.store.one<{ id: number }>('SELECT id FROM vehicles WHERE venue_id IS NOT NULL')!
  service.store.update('vehicles', id, { record: { fuel_type_vtk: 'Diesel', mot_vtk: '2027-03' } })
  const before = vehicle(id)
  const form = await open(id)
  form.fields.colour_vtk = 'Purple'
  await form.save()
  // The time and the stored JSON may differ as text; what matters in the JSON is compared by
  // content below.
  expect(vehicle(id)).toEqual({
    ...before,
    colour: 'Purple',
    updated: expect.any(String),
    record: expect.any(String),
  })
  expect(JSON.parse(vehicle(id).record as string)).toMatchObject({
    fuel_type_vtk: 'Diesel',
    mot_vtk: '2027-03',
  })

  // Both are open before either is saved, so `other` still knows the old make. Its save must not
  // put that back over "Corvane".
  const [one, other] = [await open(id), await open(id)]
  one.fields.make_vtk = 'Corvane'
  other.fields.model_vtk = 'GT'
  await one.save()
  await other.save()
  expect(vehicle(id)).toMatchObject({ make: 'Corvane', model: 'GT', venue_id: before.venue_id })

  const elsewhere = await open(id)
  elsewhere.fields.venue_vtk = null
  await elsewhere.save()
  expect(vehicle(id).venue_id).toBeNull()

  // After "keep" the next form shows the unsaved "Pink"; after `true` that is given up and the
  // stored "Purple" is back.
  for (const [given, colour] of [
    ['keep', 'Pink'],
    [true, 'Purple'],
  ] as const) {
    const second = await open(id)
    second.fields.colour_vtk = 'Pink'
    // Not awaited yet: it settles only once the question is answered, so waiting here would hang
    // the test.
    const leaving = second.mayLeave()
    questions[0].answer(given)
    expect(await leaving).toBe(true)
    second.leave()
    const next = await open(id)
    expect(next.fields.colour_vtk).toBe(colour)
    next.leave()
  }
})

test('without a network or right nothing is stored, and what was typed stays', async () => {
  const before = vehicles()
  const form = await open()
  form.fields.make_vtk = 'Corvane'
  cutOff()
  expect(await form.save()).toBeUndefined()
  expect(form.offline).not.toBe('')
  await reconnect()
  // This account may not add vehicles. The same form is used again, so what was typed has to
  // outlast both failures.
  await signIn('lena.marsh@example.org')
  expect(await form.save()).toBeUndefined()
  expect(form.failure).toMatch(/not allowed/)
  expect([vehicles(), form.fields.make_vtk]).toEqual([before, 'Corvane'])
})

test('what somebody typed is there again after their session ended, pictures too', async () => {
  const form = await open()
  form.fields.make_vtk = 'Tarrow'
  form.pictures!.profile = [await photo('front.gif')]
  form.pictures!.items = [await photo('back.gif')]
  // No page really closes here, so the event that a browser sends on closing is fired by hand.
  dispatchEvent(new Event('pagehide'))
  form.leave()
  await signIn()
  const again = await open()
  expect(again.fields.make_vtk).toBe('Tarrow')
  // The profile picture comes before the others, in the order in which they wait to be sent.
  expect(again.pictures!.waiting.map(({ title }) => title)).toEqual(['front.gif', 'back.gif'])
  expect(again.begun).toBe(true)
  await again.discard()
  expect((await open()).begun).toBe(false)
})

test('what was refused after its writer had gone on is there again', async () => {
  const form = await open()
  form.fields.make_vtk = 'Tarrow'
  service.refuseNext('insertvehicle', 503)
  const saving = form.save()
  // Left while the save is under way, so the refusal finds nobody at the form and the text has to
  // wait for the next one.
  form.leave()
  expect(await saving).toBeUndefined()
  const again = await open()
  expect([again.fields.make_vtk, again.resumed]).toEqual(['Tarrow', true])
  await again.save()
  again.leave()
  // Once the resumed form is saved, nothing of it may turn up in a new one.
  expect((await open()).fields.make_vtk).toBe('')
})

describe('a vehicle whose page closed before its pictures had all gone', () => {
  const picturesFor = (id: unknown) => picturesOf(service.store, 'Vehicle', Number(id)).length
  const fail = () => service.refuseNext('UploadVehicleFiles', 503)
  const lose = () => service.loseNextAnswer('UploadVehicleFiles')

  // Saves a vehicle with two pictures while `happens` spoils a request, then closes the page and
  // signs in again. If the answer with the id got lost, the form has none, and the highest id in
  // the table is that of the vehicle just added.
  async function interrupted(happens: () => void) {
    const form = await open()
    form.fields.make_vtk = 'Tarrow'
    form.pictures!.items = [await photo('front.gif'), await photo('back.gif')]
    happens()
    expect(await form.save()).toBeUndefined()
    dispatchEvent(new Event('pagehide'))
    form.leave()
    await signIn()
    return form.id ?? service.store.one<{ id: number }>('SELECT max(id) AS id FROM vehicles')!.id
  }

  /** Until 2.0 no more of it was kept than its pictures, and at first nothing said what was missing. */
  async function asLeftEarlier(more: object) {
    for (const [name, row] of await entries<IDBValidKey, Left>()) {
      if (!('rest' in row)) continue
      const { id, known: _known, ...left } = row
      const { pictures } = row.change
      // `more` is spread last so that it wins: with `rest: undefined` it blanks the value that
      // `left` still carries. The id moves into the change, and only if there was one.
      await set(name, { ...left, lists: {}, change: { ...(id !== undefined && { id }), pictures }, ...more })
    }
  }

  test.each<[string, happens: () => void, then?: () => Promise<void>]>([
    ['when one failed', fail],
    [
      'when one failed, before an update',
      fail,
      () => asLeftEarlier({ since: true, went: undefined, rest: undefined }),
    ],
    [
      'when its own answer got lost and the next press failed, before an update',
      () => service.loseNextAnswer('insertvehicle'),
      () => asLeftEarlier({ sent: Date.now() }),
    ],
    ['when an answer got lost', lose],
    ['when its own answer got lost', () => service.loseNextAnswer('insertvehicle')],
  ])('gets them by itself %s, and the next is another', async (_when, happens, then) => {
    const before = vehicles()
    const id = await interrupted(happens)
    await then?.()
    const next = await open()
    // What the first vehicle left is settled in the background, so the new form may take a moment
    // to be empty.
    await expect.poll(() => [next.fields.make_vtk, next.begun]).toEqual(['', false])
    next.fields.make_vtk = 'Corvane'
    expect(await next.save()).not.toBe(id)
    await expect.poll(() => picturesFor(id)).toBe(2)
    expect(service.store.one('SELECT make FROM vehicles WHERE id = ?', [id])).toEqual({ make: 'Tarrow' })
    // One for "Tarrow" and one for "Corvane". A third would mean that a lost answer had the first
    // one entered again.
    expect(vehicles()).toBe(before + 2)
    next.leave()
  })

  test('says so to whoever has gone on', async () => {
    const form = await open()
    form.pictures!.items = [await photo('front.gif')]
    fail()
    const saving = form.save()
    form.leave()
    await saving
    // The message has to reach the form even though it was left before the upload was refused.
    expect(form.failure).toBe('The vehicle is saved, but without front.gif. They go out by themselves.')
    await sendAllRests()
    expect(picturesFor(form.id)).toBe(1)
  })

  test('gets them also if nobody opens the form again', async () => {
    const id = await interrupted(fail)
    await sendAllRests()
    expect(picturesFor(id)).toBe(2)
    // The rows for unsent entries have lists as their keys; none may stay once all is sent.
    expect((await entries()).filter(([name]) => Array.isArray(name))).toEqual([])
  })

  describe.each([
    ['its picture', 'UploadVehicleFiles'],
    ['itself', 'insertvehicle'],
  ])('and that was corrected since the answer to %s got lost', (_what, path) => {
    // Leaves a vehicle that the service has as "Tarrow" without a model, while "Estate", typed
    // after the lost answer, is known only to the browser.
    async function corrected() {
      const form = await open()
      form.fields.make_vtk = 'Tarrow'
      form.pictures!.items = [await photo('front.gif')]
      service.loseNextAnswer(path)
      await form.save()
      form.fields.model_vtk = 'Estate'
      form.leave()
      return service.store.one<{ id: number }>('SELECT max(id) AS id FROM vehicles')!.id
    }

    test('is shown as that vehicle', async () => {
      const id = await corrected()
      const again = await open()
      // The title changes once the form has found out that its vehicle exists already. Saving
      // before that would test another case.
      await expect.poll(() => again.title).toBe('Edit Vehicle')
      expect(again.fields).toMatchObject({ make_vtk: 'Tarrow', model_vtk: 'Estate' })
      expect(await again.save()).toBe(id)
      expect(vehicle(id)).toMatchObject({ make: 'Tarrow', model: 'Estate' })
      await expect.poll(() => picturesFor(id)).toBe(1)
      again.leave()
    })

    // The first way types without waiting for word of the earlier vehicle; the second waits for
    // the notice and then asks for an empty form.
    test.each([
      ['writes over it at once', async () => {}],
      [
        'starts anew',
        async (form: RecordForm<VehicleFields>) => {
          await expect.poll(() => form.arrived).toContain('without your last changes')
          await form.startAnew()
        },
      ],
    ])('keeps its picture and is no other when somebody %s', async (_how, begin) => {
      const id = await corrected()
      const next = await open()
      await begin(next)
      next.fields.make_vtk = 'Corvane'
      const other = await next.save()
      expect(other).not.toBe(id)
      // "Estate" was never sent, so the model stays empty, and "Corvane" must not land here.
      expect(vehicle(id)).toMatchObject({ make: 'Tarrow', model: '' })
      // The picture belongs to the first vehicle, so the counts are 1 and 0, even though the
      // second was saved from the next form.
      await expect.poll(() => [id, other].map(picturesFor)).toEqual([1, 0])
      next.leave()
    })
  })

  test('goes without one that is refused for good, and says so', async () => {
    const form = await open()
    form.fields.make_vtk = 'Tarrow'
    form.pictures!.items = [await photo('front.gif')]
    // Unlike the 503 used elsewhere, a 413 is final for this file: it stops waiting, and the next
    // save succeeds without it.
    service.refuseNext('UploadVehicleFiles', 413, { error: 'The file is too large.' })
    expect(await form.save()).toBeUndefined()
    expect([form.failure, form.pictures!.waiting]).toEqual([
      'The vehicle is saved.\nfront.gif was not accepted: The file is too large.',
      [],
    ])
    expect(await form.save()).toBe(form.id)
    form.leave()
  })

  test.each<[string, number, unknown]>([
    ['something that is not the service knows no such page', 404, '<h1>Not found</h1>'],
    ['the vehicle is gone', 404, { error: 'This vehicle no longer exists.' }],
    ['the session is refused', 400, { error: 'Please sign in.' }],
  ])('loses none because %s', async (_why, status, body) => {
    const form = await open()
    form.fields.make_vtk = 'Tarrow'
    form.pictures!.items = [await photo('front.gif')]
    service.refuseNext('UploadVehicleFiles', status, body)
    expect(await form.save()).toBeUndefined()
    // None of these answers is about the file itself, so it has to wait on, and the next press
    // sends it.
    expect(form.pictures!.waiting).toHaveLength(1)
    expect(await form.save()).toBe(form.id)
    expect(picturesFor(form.id)).toBe(1)
    form.leave()
  })

  test('leaves one that is refused then to its owner, and forgets none that gets no word of the service', async () => {
    const id = await interrupted(fail)
    // This 404 carries a page and no error of the service, so the picture has to stay and be tried
    // again. The next 404 does carry one, and that counts as a refusal.
    service.refuseNext('UploadVehicleFiles', 404, '<h1>Not found</h1>')
    await sendAllRests()
    service.refuseNext('UploadVehicleFiles', 404, { error: 'This vehicle no longer exists.' })
    await open()
    const refusal = 'This vehicle no longer exists.'
    await expect.poll(() => outbox.state.waitingFiles).toMatchObject([{ refusal }])
    await outbox.flush('resend')
    // back.gif arrived at the first save. front.gif still waits for its owner, even after sending
    // again.
    expect([picturesFor(id), outbox.state.waitingFiles.length]).toEqual([1, 1])
    // Taken out so that it doesn't wait on into the next test.
    await outbox.deleteFile(outbox.state.waitingFiles[0].filePath)
  })
})

test('plates that are known already are offered to those who may change them', async () => {
  // In LIKE, `_` stands for exactly one character, so this finds a plate whose second one is Q.
  const { plate, id } = service.store.one<{ id: number; plate: string }>(
    "SELECT id, plate FROM vehicles WHERE plate LIKE '_Q%'",
  )!
  const known = new KnownPlates()
  // Lower case has to find it too. As the plate isn't called partial, no candidates are looked
  // for.
  await known.search(plate.toLowerCase(), false)
  expect(known.suggestions).toContainEqual(expect.objectContaining({ id_vtk: id }))
  expect(known.candidates).toEqual([])
  await signIn('lena.marsh@example.org')
  // This account may view vehicles but not change them, so it gets no suggestions. Three
  // characters are just enough for candidates; with two that search would be skipped.
  await known.search(plate.slice(0, 3), true)
  expect(known.suggestions).toEqual([])
  expect(known.candidates).toContainEqual(expect.objectContaining({ id_vtk: id }))
})
