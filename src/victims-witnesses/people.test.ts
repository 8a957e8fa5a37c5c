/*
 * Takes the register's list, form and record view through whole visits against the service of the
 * test support, and compares what they show with what its store holds. The helpers read the people
 * table directly, so that expected totals are counted rather than written down, or open a list or
 * form and wait until it has loaded. Tests that need special rows write them to the store before
 * they load anything.
 */
import { beforeEach, expect, test } from 'vitest'
import { filterPreselection } from '@/shared/device/lists/lists'
import { mediaItem } from '@/shared/media/items'
import { personRecord } from '@/shared/registers/victimsWitnesses/record'
import { useKept } from '@/shared/records/kept'
import { RegisterList } from '@/shared/records/register'
import { picturesOf } from '../../service/data/recordPictures'
import { service, signIn } from '../../tests/support/service'
import { kindOf, people, rememberKind, type ListedPerson } from './register'
import { formFor } from './registerForm'

const count = (where: string) => service.store.count(`people WHERE org_id = 655 AND ${where}`)
const person = (id: unknown) => service.store.one('SELECT * FROM people WHERE id = ?', [id])!
const first = (kind: string) =>
  service.store.one<{ id: number; first_name: string }>(
    'SELECT * FROM people WHERE kind = ? AND venue_id IS NOT NULL ORDER BY id',
    [kind],
  )!

async function open(part = {}) {
  await filterPreselection.get()
  const list = new RegisterList<ListedPerson>(people, part)
  await list.open()
  return list
}

async function edit(kind: 'victim' | 'witness', id?: number | string) {
  const form = formFor(kind, id)
  await form.record.refresh()
  return form
}

beforeEach(() => signIn())

// An id without a type gives "victim" although a witness list was remembered, because kindOf skips
// the remembered kind once there is an id. Only the empty address falls back on it.
test.each([
  [{ type: 'my_witness' }, 'witness'],
  [{ type: 'witness', id: '7' }, 'witness'],
  [{ id: '7' }, 'victim'],
  [{}, 'witness'],
  [{ type: 'moveToVictimList' }, 'victim'],
])('the address %j shows a %s after a list of witnesses', (query, kind) => {
  rememberKind('witness')
  expect(kindOf(query)).toBe(kind)
})

test('a list holds one kind, tells how many fit of both, and searching stays within it', async () => {
  service.store.run("UPDATE people SET created_by = 1 WHERE kind = 'witness' AND id % 2 = 0")
  const list = await open({ type: 'my_witness' })
  const mine = count("kind = 'witness' AND created_by = 1")
  expect([list.tab, list.pages.shown.total]).toEqual(['witness', mine])
  expect(list.pages.value![0]).toMatchObject({
    kind: 'witness',
    categories: [{ title_uct: expect.any(String) }],
  })

  // The part stays "my_witness", and typeOf turns it into the own word of the new tab, so this
  // total too counts only what person 1 created.
  await list.turnToTab('victim')
  expect(list.pages.shown.total).toBe(count("kind = 'victim' AND created_by = 1"))

  const { first_name } = first('victim')
  // A plain "witness" is not among the own parts, so the search now covers people whoever created
  // them.
  list.tab = 'witness'
  list.part = { type: 'witness' }
  await list.searchWords(first_name)
  const named = (kind: string) => count(`kind = '${kind}' AND first_name = '${first_name}'`)
  expect(list.tab).toBe('witness')
  expect(list.pages.shown.counts).toEqual({ victim: named('victim'), witness: named('witness') })
  await list.turnToTab('victim')
  expect(list.pages.shown.total).toBe(named('victim'))
  // Matches nobody; the message names victims because none() asks the register of the tab that is
  // open.
  await list.searchWords('zeppelin')
  expect([list.pages.empty, people.none!(list.tab)]).toEqual([true, 'No matching Victim found.'])
})

test('somebody new has all their pictures once, also when the first try lost one', async () => {
  const before = count("kind = 'witness'")
  // Kept under the role by which showKind finds it, and begun on victims, so that ending on
  // "witness" proves that adding somebody turned it.
  const list = useKept(people.role, () => new RegisterList<ListedPerson>(people, { type: 'victim' }))
  const form = await edit('witness')
  expect(await form.save()).toBeUndefined()
  expect(form.wrong.firstname_usr).toMatch(/fill this in/)
  Object.assign(form.fields, { firstname_usr: 'Ada', category_usr: [11, 12], town_usr: '2', sex_usr: '2' })
  const photo = async (name: string) => mediaItem(new File(['GIF89a'], name))
  form.pictures!.items = [await photo('one.gif'), await photo('two.gif')]
  // One upload fails when the person is already stored, so the first save gives no id. The second
  // must go on with that same person: one row more than before, and two pictures with none
  // doubled.
  service.refuseNext('UploadWitnessFiles', 503)
  expect(await form.save()).toBeUndefined()
  const id = await form.save()
  expect([count("kind = 'witness'"), list.tab]).toEqual([before + 1, 'witness'])
  expect(picturesOf(service.store, 'Witness', Number(id))).toHaveLength(2)

  const { facts, title } = personRecord('witness').view(await personRecord('witness').load(id!))
  const fact = (label: string) => facts.find((one) => one.label === label)?.value
  expect([title, fact('Category'), fact('Gender')]).toEqual(['Ada', 'Customer, Member of staff', 'Female'])
  expect(fact('Address')).toMatch(/^[A-Z][a-z]+/)
})

test('a venue whose name has not come yet is not told as missing', async () => {
  const { id } = first('victim')
  service.store.run('UPDATE people SET venue_id = (SELECT min(id) FROM venues) WHERE id = ?', [id])
  const { load, view } = personRecord('victim')
  const detail = await load(id)
  // Gives [undefined] for a venue row without a value and [] for no row at all, so the first check
  // proves that the row is left out until the name is there.
  const venues = () => view(detail).facts.flatMap(({ label, value }) => (label === 'Venue' ? [value] : []))
  expect(venues()).toEqual([])
  await expect.poll(venues).toEqual([expect.stringMatching(/\w/)])
})

test('a change keeps what nobody touched, and the last category can go', async () => {
  const { id } = first('victim')
  service.store.update('people', id, {
    record: {
      title_usr: '2',
      country_usr: '1',
      address_2_usr: 'Flat 3',
      p_tph_usr: '01632 960 001',
      other: 'kept',
    },
  })
  const before = person(id)
  const form = await edit('victim', id)
  expect(form.begun).toBe(false)
  // The number is wrapped in invisible marks of text direction, which must be gone from what is
  // stored.
  Object.assign(form.fields, { category_usr: [], p_mob_usr: '\u202a07700 900123\u202c' })
  expect(await form.save()).toBe(id)
  // These three columns may differ after the save; whatever remains in others has to equal the row
  // as it was before.
  const { record, categories, updated, ...others } = person(id)
  expect(before).toMatchObject(others)
  expect(categories).toBe('[]')
  expect(JSON.parse(record as string)).toMatchObject({
    title_usr: '2',
    country_usr: '1',
    address_2_usr: 'Flat 3',
    p_tph_usr: '01632 960 001',
    p_mob_usr: '07700 900123',
    other: 'kept',
  })
})

test('categories that two people choose at the same time are all kept', async () => {
  const { id } = first('victim')
  service.store.update('people', id, { categories: [11, 12] })
  // Both forms load [11, 12] before either saves. The first adds 13, which makes [11, 12, 13]; the
  // second takes away the 11 and 12 it knew. Only 13 is left, so a save has to apply what changed,
  // not replace the whole list.
  const [one, other] = [await edit('victim', id), await edit('victim', id)]
  one.fields.category_usr = [11, 12, 13]
  await one.save()
  other.fields.category_usr = []
  await other.save()
  expect(person(id).categories).toBe('[13]')
})

test('the service tells nobody more than is theirs', async () => {
  // Turns a refusal into its status, so that it can be compared like a value.
  const load = (kind: 'victim' | 'witness', id: number) =>
    personRecord(kind)
      .load(id)
      .catch(({ status }) => status)
  const { id } = first('witness')
  expect(await load('victim', id)).toBe(404)
  await signIn('elin.varga@example.org')
  expect(await load('witness', id)).toBe(404)
  await signIn('lena.marsh@example.org')
  const form = await edit('witness', id)
  form.fields.firstname_usr = 'Changed'
  expect(await form.save()).toBeUndefined()
  expect(form.failure).toMatch(/not allowed/)
  await signIn('tom.brandt@example.org')
  expect(await load('witness', id)).toBe(403)
  expect((await open()).pages.state).toBe('failed')
})
