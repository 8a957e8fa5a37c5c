/*
 * Runs the place search, the address lookup and the routing against the test service, signed in
 * first because `ask` refuses without a session. The cases cover good answers, places without any,
 * and a lost network.
 */
import { beforeAll, expect, test } from 'vitest'
import { cutOff, reconnect, signIn } from '../../../tests/support/service'
import { addressOf, routeBetween, searchPlaces } from './places'

beforeAll(() => signIn())

const southampton = { lat: 50.9039, lng: -1.4043 }
const leeds = { lat: 53.7974, lng: -1.5438 }

test.each([
  ['leeds', 'Leeds'],
  ['harbour gate', 'Harbour Gate Centre'],
  ['so14 2ab', 'Southampton'],
  ['solent', 'Solent Coast'],
])('a search for "%s" finds %s first', async (text, name) => {
  const [place] = await searchPlaces(text)
  expect(place.name).toBe(name)
  // The first corner of a box is the south-western one, so a mix-up of the service's south, north,
  // west and east would show here.
  expect(place.lat).toBeGreaterThan(place.box![0].lat)
})

test('what is in view comes first', async () => {
  const around = ({ lat, lng }: typeof leeds): Parameters<typeof searchPlaces>[1] => [
    { lat: lat - 0.2, lng: lng - 0.2 },
    { lat: lat + 0.2, lng: lng + 0.2 },
  ]
  // The text stays the same and only the view differs, so the order can only come from the box.
  const first = async (view: typeof leeds) => (await searchPlaces('car park', around(view)))[0].name
  expect(await first(southampton)).toBe('Quayside Car Park')
  expect(await first(leeds)).toBe('Aireside Car Park')
})

test('places have addresses and ways between them, unless they lie in the sea', async () => {
  expect(await addressOf({ lat: 50.93, lng: -1.42 })).toBe('Southampton, Hampshire, England')
  expect(await addressOf({ lat: 58, lng: -20 })).toBeUndefined()
  const way = await routeBetween(southampton, leeds)
  expect(way!.length).toBeGreaterThan(3)
  // The service puts longitude first; ends that equal the given places show that the pairs were
  // turned round.
  expect([way![0], way!.at(-1)]).toEqual([southampton, leeds])
  expect(await routeBetween(southampton, { lat: 58, lng: -20 })).toBeUndefined()
})

test('without a network the search says so', async () => {
  cutOff()
  // `ask` turns a failed fetch into this one message, whatever the browser's own error says.
  await expect(searchPlaces('leeds')).rejects.toThrow('The map service did not answer.')
  await reconnect()
})
