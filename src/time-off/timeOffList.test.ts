/*
 * Tests `TimeOffList` against the service of the tests, signed in as people with different rights.
 * What differs is whose requests stay in view: a new tab leads most people back to their own,
 * while a manager stays with the person chosen. Failures must leave neither old requests nor old
 * counts behind.
 */
import { beforeEach, expect, test } from 'vitest'
import { service, signIn } from '../../tests/support/service'
import { notices } from '@/ui/notices'
import { TimeOffList } from './timeOffList'

const mara = { id_usr: 6, firstname_usr: 'Mara', lastname_usr: 'Osei' }

// One test stores a request for 2099, which would otherwise turn up in the lists of later ones.
beforeEach(() => service.store.run("DELETE FROM time_off WHERE last_day > date('now')"))

async function opened(email: string, kind: 'holiday' | 'absence' = 'holiday') {
  await signIn(email)
  const list = new TimeOffList(kind)
  await list.open()
  return list
}
const owners = ({ list }: TimeOffList) => [...new Set(list.value!.map(({ name }) => name))]

test('whoever looks at a colleague is back at their own requests with the next tab', async () => {
  const list = await opened('sofia.quarrie@example.org')
  expect(Object.keys(list.counts).slice(0, 3)).toEqual(['All', 'Pending', 'Approved'])
  expect(list.list.value).toHaveLength(list.counts.All)
  await list.choosePerson(mara)
  expect(owners(list)).toEqual(['Mara Osei'])
  // Opening depends on whose requests are shown, adding only on the right to edit this kind. So
  // `change` below does nothing, and `form` stays undefined.
  expect([list.mayOpen, list.mayAdd]).toEqual([false, true])
  list.change(list.list.value![0])
  expect(list.form).toBeUndefined()
  await list.chooseStatus('All')
  expect(owners(list)).toEqual(['Sofia Quarrie'])
  expect(list.picked).toMatchObject({ firstname_usr: 'Sofia Quarrie' })
})

test('a manager stays with somebody, and sees whom they made a request for', async () => {
  const list = await opened('ravi.imlay@example.org')
  await list.choosePerson(mara)
  await list.chooseStatus('Approved')
  expect(owners(list)).toEqual(['Mara Osei'])
  // A second list gets nothing but the address, as after a reload, and must find the same person
  // and requests.
  const again = new TimeOffList('holiday')
  await again.open(list.address)
  expect([again.list.value, again.picked]).toMatchObject([list.list.value, mara])
  // When the lookup of the person fails, `findPerson` tells why and keeps whoever was there
  // before.
  service.refuseNext('v2/staff', 500, { error: 'Nobody can be found now.' })
  await again.open(list.address)
  expect(notices.at(-1)?.text).toBe('Nobody can be found now.')
  await list.chooseStatus('All')
  list.add()
  // The form began with Mara, whose id is 6. The owner is now 5, so `finish` sees another person,
  // looks them up and shows their requests.
  Object.assign(list.form!.content, { type: 1, from: '2099-03-02', owner: 5 })
  expect(await list.form!.save()).toBe(true)
  await list.finish()
  expect(owners(list)).toEqual(['Sofia Quarrie'])
  expect(list.list.value![0]).toMatchObject({ dates: '2 Mar 2099', status: 'Pending' })
})

test('people who may only read make and open nothing; a failed list shows nobody else’s requests', async () => {
  const list = await opened('lena.marsh@example.org', 'absence')
  expect([list.mayOpen, list.mayAdd]).toEqual([false, false])
  await list.choosePerson(mara)
  // The refused answer makes `refresh` clear the list and the counts together, so no tab shows a
  // number without its requests.
  service.refuseNext('status_Data_absence', 500)
  await list.chooseStatus('Open')
  expect(list.list).toMatchObject({ state: 'failed', value: undefined })
  expect(list.counts).toEqual({})
  await list.staff.chooseLevel({ id_ulv: 2, level_ulv: 'Security Manager' })
  // For an absence this clears `picked`; for a holiday the name would stay.
  list.narrowStaff()
  expect(list.staff.staff!.map(({ lastname_usr }) => lastname_usr)).toContain('Imlay')
  expect(list.picked).toBeUndefined()
})
