/*
 * Tests the vehicle form and the search for known plates against a test service, whose store shows
 * what was really written. Each test starts signed in. Forms are opened through one helper that
 * loads the record first, and the tests then set fields, save, and compare the form's messages
 * with the stored rows.
 */
import { beforeEach, expect, test } from 'vitest'
import { RecordForm } from '@/shared/recordForm/recordForm'
import { mediaItem } from '@/shared/media/items'
import { questions } from '@/ui/dialogs'
import { picturesOf } from '../../service/data/recordPictures'
import { cutOff, reconnect, service, signIn } from '../../tests/support/service'
import { KnownPlates } from './plates'
import { vehicleForm } from './vehicleForm'

const vehicles = () => service.store.count('vehicles')
const vehicle = (id: unknown) => service.store.one('SELECT * FROM vehicles WHERE id = ?', [id])!
const photo = (name: string) => mediaItem(new File(['GIF89a'], name))

/**
 * Without an id this is a form for a new vehicle. The refresh has to finish before fields are set
 * or read.
 */
async function open(id?: number | string) {
  const form = new RecordForm(vehicleForm, id)
  await form.record.refresh()
  return form
}

beforeEach(() => signIn())

test('a vehicle whose picture failed is there once, and a second press completes it', async () => {
  const before = vehicles()
  const form = await open()
  expect(form.begun).toBe(false)
  Object.assign(form.fields, { licence_plate_vtk: 'KQ12 ABC', colour_vtk: 'Red' })
  form.pictures!.items = [await photo('front.gif'), await photo('back.gif')]
  // Only the next upload is refused, so the vehicle itself gets stored and one picture is missing.
  service.refuseNext('UploadVehicleFiles', 503)
  const saving = form.save()
  // A press while the first save is still running gives undefined and must not add a second
  // vehicle.
  expect(await form.save()).toBeUndefined()
  expect(await saving).toBeUndefined()
  expect(form.failure).toMatch(/saved, but without front.gif/)

  form.fields.colour_vtk = 'Blue'
  const id = await form.save()
  // Two completed saves, yet one more row: the second updates the vehicle that the first had
  // stored, now Blue, and each picture is there once.
  expect(vehicles()).toBe(before + 1)
  expect(vehicle(id)).toMatchObject({ plate: 'KQ12 ABC', colour: 'Blue', plate_type: 1 })
  expect(picturesOf(service.store, 'Vehicle', Number(id)).map(({ name }) => name)).toEqual([
    'back.gif',
    'front.gif',
  ])
})

test('a change keeps all that the form does not ask, and what a cancelled one wrote stays in its form', async () => {
  const { id } = service.store.one<{ id: number }>('SELECT id FROM vehicles WHERE venue_id IS NOT NULL')!
  // These two details lie in the record column, and the form has to carry them through a save
  // untouched.
  service.store.update('vehicles', id, { record: { fuel_type_vtk: 'Diesel', mot_vtk: '2027-03' } })
  const before = vehicle(id)
  const form = await open(id)
  form.fields.colour_vtk = 'Purple'
  await form.save()
  // Spreading the old row first makes every other column count as well. The time and the record
  // text may differ, so the record is parsed and checked by itself below.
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

  const second = await open(id)
  second.fields.colour_vtk = 'Pink'
  const leaving = second.mayLeave()
  questions[0].answer(true)
  expect(await leaving).toBe(true)
  // A newly opened form reads the stored colour, which shows that Pink never left the form that
  // was given up.
  expect((await open(id)).fields.colour_vtk).toBe('Purple')
})

test('without a network or right nothing is stored, and what was typed stays', async () => {
  const before = vehicles()
  const form = await open()
  form.fields.make_vtk = 'Corvane'
  cutOff()
  expect(await form.save()).toBeUndefined()
  expect(form.offline).not.toBe('')
  await reconnect()
  await signIn('lena.marsh@example.org')
  // It is the same form as before, so the make has to outlast two failed saves, first without a
  // network and then without the right.
  expect(await form.save()).toBeUndefined()
  expect(form.failure).toMatch(/not allowed/)
  expect([vehicles(), form.fields.make_vtk]).toEqual([before, 'Corvane'])
})

test('plates that are known already are offered to those who may change them', async () => {
  const { plate, id } = service.store.one<{ id: number; plate: string }>(
    'SELECT id, plate FROM vehicles WHERE plate_type = 1',
  )!
  const known = new KnownPlates()
  await known.search(plate.toLowerCase(), false)
  expect(known.suggestions).toContainEqual(expect.objectContaining({ id_vtk: id }))
  expect(known.candidates).toEqual([])
  await signIn('lena.marsh@example.org')
  // Account and second argument change together here: the vehicle now comes as a candidate and no
  // longer as a suggestion.
  await known.search(plate.slice(0, 3), true)
  expect(known.suggestions).toEqual([])
  expect(known.candidates).toContainEqual(expect.objectContaining({ id_vtk: id }))
})
