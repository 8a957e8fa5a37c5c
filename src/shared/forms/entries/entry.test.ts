import { beforeEach, expect, test, vi } from 'vitest'
import { keys } from '@/core/keys'
import { service, signIn } from '../../../../tests/support/service'

/** Tabs of one browser: each has the application's modules for itself, and they share the device and its locks. */
const taken = new Set<string>()
const locks = {
  request: async (name: string, _: object, work: (lock: unknown) => unknown) => {
    if (taken.has(name)) return work(null)
    taken.add(name)
    await work({ name })
    taken.delete(name)
  },
}
vi.stubGlobal('navigator', { locks, onLine: true, userAgent: '' })

async function tab() {
  vi.resetModules()
  const { RecordForm } = await import('@/shared/forms/recordForm/recordForm')
  const { equipmentForm } = await import('@/equipment/equipmentForm')
  const { StaffCalendar } = await import('@/calendar/staffCalendar')
  const { HoursForm } = await import('@/calendar/hoursForm')
  const device = await import('../../../../tests/support/signIn')
  await device.signIn()
  const forms: { leave(): void }[] = []
  return {
    async equipment() {
      const form = new RecordForm(equipmentForm)
      forms.push(form)
      await form.record.refresh()
      if (form.record.state === 'failed') throw new Error(form.record.failure)
      return form
    },
    async hours(free?: string) {
      const calendar = new StaffCalendar()
      await calendar.open()
      const form = new HoursForm(calendar, undefined, free)
      forms.push(form)
      await form.show()
      return form
    },
    /** The browser ends it: nobody says goodbye. */
    crash() {
      taken.clear()
    },
  }
}

const pause = () => new Promise((resolve) => setTimeout(resolve, 120))
const radios = (title: string) => service.store.all('SELECT * FROM vehicles WHERE title = ?', [title])
const worked = () =>
  service.store.all<{ id: number; start: string; end: string }>('SELECT * FROM working_hours')

const gone = `CREATE TRIGGER IF NOT EXISTS vehicle_gone AFTER DELETE ON vehicles BEGIN
  UPDATE received SET written = json_set(written, '$.table', '') WHERE module = 0 AND record_id = old.id AND written ->> 'table' = 'vehicles';
END`

beforeEach(async () => {
  service.store.execute(gone)
  const { clear } = await import('idb-keyval')
  await clear()
  taken.clear()
  await signIn()
  service.store.execute("DELETE FROM working_hours; DELETE FROM vehicles WHERE title LIKE 'Test%'")
})

test('equipment: answer lost, sent again; a colleague corrected it meanwhile', async () => {
  const one = await tab()
  const form = await one.equipment()
  Object.assign(form.fields, { category: 1, title: 'Test radio' })
  service.loseNextAnswer('Add_Equipments')
  expect([await form.save(), form.offline]).toEqual([undefined, expect.stringContaining('No connection')])
  expect(radios('Test radio')).toHaveLength(1)
  service.store.run("UPDATE vehicles SET asset_number = 'corrected' WHERE title = 'Test radio'")
  const id = await form.save()
  expect(radios('Test radio')).toEqual([expect.objectContaining({ id, asset_number: 'corrected' })])
})

test('equipment: changed and sent again becomes one; the correction of another field', async () => {
  const form = await (await tab()).equipment()
  Object.assign(form.fields, { category: 1, title: 'Test radio' })
  service.loseNextAnswer('Add_Equipments')
  await form.save()
  service.store.run("UPDATE vehicles SET asset_number = 'corrected' WHERE title = 'Test radio'")
  form.fields.title = 'Test radio 2'
  const id = await form.save()
  expect([radios('Test radio').length, radios('Test radio 2').length]).toEqual([0, 1])
  expect(radios('Test radio 2')[0]).toMatchObject({ id, asset_number: 'corrected' })
})

test('equipment: deleted meanwhile', async () => {
  const form = await (await tab()).equipment()
  Object.assign(form.fields, { category: 1, title: 'Test radio' })
  service.loseNextAnswer('Add_Equipments')
  await form.save()
  service.store.run("DELETE FROM vehicles WHERE title = 'Test radio'")
  // Whoever hears that it is saved finds it.
  const id = await form.save()
  expect(radios('Test radio')).toMatchObject([{ id }])
})

test('equipment: deleted meanwhile, its number given to another, then changed and sent again', async () => {
  const form = await (await tab()).equipment()
  Object.assign(form.fields, { category: 1, title: 'Test radio' })
  service.loseNextAnswer('Add_Equipments')
  await form.save()
  service.store.run("DELETE FROM vehicles WHERE title = 'Test radio'")
  service.store.insert('vehicles', { org_id: 655, kind: 2, title: 'Test of a colleague', created_by: 2 })
  form.fields.title = 'Test radio 2'
  await form.save()
  expect([radios('Test of a colleague').length, radios('Test radio 2').length]).toEqual([1, 1])
})

test('equipment: half-typed, crashed, typed on; a living tab keeps its own', async () => {
  const one = await tab()
  const form = await one.equipment()
  form.fields.title = 'Test half'
  await pause()
  const two = await tab()
  const other = await two.equipment()
  expect([other.fields.title, other.resumed]).toEqual(['', false])
  other.fields.title = 'Test other'
  await pause()
  one.crash()
  const three = await tab()
  const [a, b] = [await three.equipment(), await three.equipment()]
  expect([a.fields.title, b.fields.title].sort()).toEqual(['Test half', 'Test other'])
  expect([a.resumed, b.resumed]).toEqual([true, true])
  await a.discard()
  a.leave()
  b.leave()
  expect((await three.equipment()).fields.title).toBe(b.fields.title)
})

test('hours: the same, in a dialog', async () => {
  const one = await tab()
  const form = await one.hours('2027-03-01 10:45')
  form.venue = form.calendar.venues[0].id
  form.to.hour = '12'
  service.loseNextAnswer('createworkinghours')
  expect([await form.save(), worked().length]).toEqual([false, 1])
  await pause()
  one.crash()
  const two = await tab()
  const again = await two.hours('2027-03-01 10:45')
  expect([again.resumed, again.to.hour]).toEqual([true, '12'])
  again.to.hour = '13'
  expect(await again.save()).toBe(true)
  expect(worked()).toEqual([expect.objectContaining({ end: '2027-03-01 13:00' })])
  expect((await two.hours('2027-03-01 10:45')).to.hour).toBe('11')
  expect(keys.get('userId')).toBe('1')
})

test('hours: a resumed form at another free time', async () => {
  const one = await tab()
  const form = await one.hours('2027-03-01 10:45')
  form.to.hour = '12'
  await pause()
  one.crash()
  const again = await (await tab()).hours('2027-03-05 08:00')
  expect([again.from, again.to]).toEqual([
    { day: '2027-03-01', hour: '10', minute: '45' },
    { day: '2027-03-01', hour: '12', minute: '00' },
  ])
})

test('hours: two wishes for the same hours, each wanted', async () => {
  const one = await tab()
  for (const _ of [1, 2]) {
    const form = await one.hours('2027-03-01 10:45')
    form.venue = form.calendar.venues[0].id
    expect(await form.save()).toBe(true)
  }
  expect(worked()).toHaveLength(2)
})

test('an older version that comes late, and a victim who turns out to be a witness', async () => {
  const { webRequestObject } = await import('@/core/requests')
  const { constanObject } = await import('@/core/addresses')
  const send = (url: string, fields: object) => webRequestObject.postRequest<number>('POST', url, fields)
  const key = { form_key: 'abc' }
  const names = () => service.store.all("SELECT kind, last_name FROM people WHERE first_name = 'Test'")
  const first = { firstname_usr: 'Test', lastname_usr: 'A', ...key, form_sent: 1 }
  const id = await send(constanObject.ADD_NEW_VICTIME, first)
  const second = { ...first, lastname_usr: 'B', form_sent: 2 }
  expect(await send(constanObject.ADD_NEW_WITNESS, second)).toBe(id)
  expect(await send(constanObject.ADD_NEW_VICTIME, first)).toBe(id)
  expect(names()).toEqual([{ kind: 'witness', last_name: 'B' }])
})

test('a photo is written once, however much is typed', async () => {
  const { RecordForm } = await import('@/shared/forms/recordForm/recordForm')
  const { vehicleForm } = await import('@/shared/registers/vehicles/vehicleForm')
  const { mediaItem } = await import('@/shared/media/items')
  const { keys: names } = await import('idb-keyval')
  const form = new RecordForm(vehicleForm)
  await form.record.refresh()
  form.pictures!.items = [await mediaItem(new File(['GIF89a'], 'front.gif'))]
  const put = vi.spyOn(IDBObjectStore.prototype, 'put')
  for (const word of ['a', 'ab', 'abc']) {
    form.fields.make_vtk = word
    await pause()
  }
  expect(put.mock.calls.filter(([value]) => value instanceof Blob).length).toBeLessThanOrEqual(2)
  expect((await names()).filter((name) => String(name).startsWith('entry'))).not.toHaveLength(0)
  await form.discard()
  expect((await names()).filter((name) => String(name).startsWith('entry'))).toHaveLength(0)
})

test('probe: opened twice at once, typed before it is open', async () => {
  const one = await tab()
  const form = await one.equipment()
  form.fields.title = 'Test half'
  await pause()
  one.crash()
  const { RecordForm } = await import('@/shared/forms/recordForm/recordForm')
  const { equipmentForm } = await import('@/equipment/equipmentForm')
  vi.resetModules()
  const fresh = await import('@/shared/forms/recordForm/recordForm')
  const again = new fresh.RecordForm(equipmentForm)
  void RecordForm
  void again.record.refresh()
  await again.record.refresh()
  expect.soft(again.fields.title).toBe('Test half')

  const { HoursForm } = await import('@/calendar/hoursForm')
  const { StaffCalendar } = await import('@/calendar/staffCalendar')
  const calendar = new StaffCalendar()
  await calendar.open()
  const hours = new HoursForm(calendar, undefined, '2027-03-01 10:45')
  const showing = hours.show()
  hours.to.hour = '15'
  await showing
  expect.soft([hours.to.hour, hours.begun]).toEqual(['15', true])
})

test('probe: left while it is sent, and the same opened meanwhile', async () => {
  const one = await tab()
  const form = await one.equipment()
  Object.assign(form.fields, { category: 1, title: 'Test radio' })
  await pause()
  service.refuseNext('Add_Equipments', 503)
  const way = fetch
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    if (String(request[0]).includes('Add_Eq')) await new Promise((go) => setTimeout(go, 400))
    return way(...request)
  })
  const saving = form.save()
  form.leave()
  const next = await one.equipment()
  expect.soft([next.resumed, next.fields.title]).toEqual([false, ''])
  expect(await saving).toBeUndefined()
  vi.stubGlobal('fetch', way)
  next.leave()
  const later = await one.equipment()
  expect.soft([later.resumed, later.fields.title]).toEqual([true, 'Test radio'])
  await later.save()
  later.leave()
  expect.soft((await one.equipment()).resumed).toBe(false)
  expect(radios('Test radio')).toHaveLength(1)
})
