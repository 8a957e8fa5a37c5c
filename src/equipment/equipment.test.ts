/*
 * Runs the equipment form, register and record against the test service, and changes its database
 * directly where a case needs other permissions. Equipment and vehicles share one table there,
 * told apart by `kind`, so several checks are about keeping the two separate.
 */
import { beforeEach, expect, test } from 'vitest'
import { modules } from '@/core/modules'
import { subjectOf } from '@/shared/records/notes/note'
import { addNotesPopupService } from '@/shared/records/notes/requests'
import { RecordForm } from '@/shared/forms/recordForm/recordForm'
import { RegisterList } from '@/shared/records/register'
import vehicle from '@/shared/registers/vehicles/record'
import { NO_ACCESS } from '../../service/data/fixed/levels'
import { service, signIn } from '../../tests/support/service'
import { categoryChoices, categoryOf, loadCategories } from './equipment'
import { equipmentForm } from './equipmentForm'
import record from './record'
import { equipment } from './register'

beforeEach(() => signIn())

async function search(words: string) {
  const list = new RegisterList(equipment)
  await list.searchWords(words)
  return list.pages
}

test('a radio is found under its category and number, and never among the vehicles', async () => {
  const form = new RecordForm(equipmentForm)
  await form.record.refresh()
  // Without a category, `save` gives no id and marks the field as wrong. The same form is then
  // filled in and saved again.
  expect(await form.save()).toBeUndefined()
  expect(form.wrong).toHaveProperty('category')
  // The choices stay empty until `loadCategories` has run, which the form names as its `prepare`.
  const radios = categoryChoices().find(({ label }) => label === 'Radios')!
  Object.assign(form.fields, { category: radios.id, title: 'Tower radio' })
  const id = await form.save()
  expect(service.store.one('SELECT * FROM vehicles WHERE id = ?', [id])).toMatchObject({
    ...{ kind: 2, title: 'Tower radio', category_id: radios.id, asset_number: '', description: '' },
  })

  // One word is from the title and the other is the category's name, so the search has to look in
  // both.
  const found = (await search('tower radios')).value!
  expect(found.map(categoryOf)).toEqual(['Radios'])
  expect((await search('corvane')).value).toEqual([])
})

test('whoever has no right to equipment gets none, and any right shows its categories', async () => {
  await signIn('tom.brandt@example.org')
  expect((await search('radio')).failure).toMatch(/not allowed/)
  const [adds, isLimited] = [6, 7]
  for (const code of [adds, isLimited]) {
    const permissions = `json_set(permissions, '$."${modules.Equipment}"', ${code})`
    service.store.run(`UPDATE users SET permissions = ${permissions} WHERE id = 4`)
    // There is nothing to compare: the test fails if this request is refused under either
    // permission code.
    await loadCategories()
  }
})

test('equipment goes by the number of vehicles, for people who may see no vehicles too', async () => {
  const { id } = service.store.one<{ id: number }>('SELECT id FROM vehicles WHERE kind = 2')!
  // Each kind of record, loaded by its number, points to the other's page when the number belongs
  // there.
  expect(vehicle.elsewhere!(await vehicle.load(id))).toBe(`/Equipment?id=${id}`)
  expect(record.elsewhere!(await record.load(1))).toBe('/vehicle?id=1')

  const without = `json_set(permissions, '$."${modules.vehicle}"', ${NO_ACCESS})`
  // Without a WHERE this changes all users, including the one signed in.
  service.store.run(`UPDATE users SET permissions = ${without}`)
  const titleOf = async (about: number) =>
    (await addNotesPopupService.configuration(subjectOf('Equipment', about))).comm_row_title
  expect(await titleOf(id)).toBe('Note about this equipment')
  // Number 1 is a vehicle, so the same request that worked for equipment has to be refused now.
  await expect(titleOf(1)).rejects.toThrow(/not allowed/)
})
