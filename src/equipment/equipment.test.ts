import { beforeEach, expect, test } from 'vitest'
import { RecordForm } from '@/shared/recordForm/recordForm'
import { RegisterList } from '@/shared/records/register'
import { service, signIn } from '../../tests/support/service'
import { categoryChoices, categoryOf, loadCategories } from './equipment'
import { equipmentForm } from './equipmentForm'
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
  expect(await form.save()).toBeUndefined()
  expect(form.wrong).toHaveProperty('category')
  const radios = categoryChoices().find(({ label }) => label === 'Radios')!
  Object.assign(form.fields, { category: radios.id, title: 'Tower radio' })
  const id = await form.save()
  expect(service.store.one('SELECT * FROM vehicles WHERE id = ?', [id])).toMatchObject({
    ...{ kind: 2, title: 'Tower radio', category_id: radios.id, asset_number: '', description: '' },
  })

  const found = (await search('tower radios')).value!
  expect(found.map(categoryOf)).toEqual(['Radios'])
  expect((await search('corvane')).value).toEqual([])
})

test('whoever has no right to equipment gets none', async () => {
  await signIn('tom.brandt@example.org')
  expect((await search('radio')).failure).toMatch(/not allowed/)
  await expect(loadCategories()).rejects.toThrow(/not allowed/)
})
