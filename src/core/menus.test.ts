/*
 * Checks how the downloaded menu configuration turns into menus and rights. Each test puts a small
 * configuration in place and then reads what is derived from it. Configuration and keys are shared
 * state, so a test first sets whatever it depends on.
 */
import { expect, test } from 'vitest'
import { configuration } from './configuration'
import { keys } from './keys'
import { menus } from './menus'
import { can } from './rights'

const use = (menu: object) => configuration.replace({ appMenuConfig: menu })
const entry = (access_permission: number, more = {}) => ({ name: 'x', access_permission, ...more })

test("modules are found by role, and the organisation's own pages and sections by number", async () => {
  const own = { section_menu_link: 45, page_id: 5 }
  await use({
    module_menue: { 700: entry(1, own), 258: entry(3, own), 701: entry(1, { ...own, page_id: 0 }) },
    section_menue: { 38: entry(7), 45: entry(1, { pages: '1' }), 46: entry(1, { pages: 0 }) },
  })
  // 258 has a role, and its code 3 is folded into 1.
  expect(menus.byRole.offender).toMatchObject({ id: '258', access_permission: 1 })
  // 700 has no role and a page above 0; 258 has a role, and 701 has page 0.
  expect(menus.dynamicPages.map(({ id }) => id)).toEqual(['700'])
  expect(Object.keys(menus.bySection).sort()).toEqual(['45', 'security'])
  // Code 7 counts as full access for sections, though not for modules.
  expect(menus.bySection.security?.shown).toBe(true)
})

test.each<[codes: number[] | undefined, add: boolean, view: boolean]>([
  [undefined, true, true],
  [[], true, true],
  [[3, 3], false, true],
  [[3, 6], true, false],
  [[1, 7], true, false],
])('with categories of incidents at %j: add %s, view %s', async (codes, add, view) => {
  // Spreading the list keys the entries by index: [3, 6] gives 0 and 1. Undefined leaves the
  // module without categories.
  await use({ pseudo_modules: codes && { 213: { ...codes.map((code) => entry(code)) } } })
  expect([menus.hasAddAccess, menus.hasViewAccess]).toEqual([add, view])
})

test('a category may be read-only on some access levels, whatever its permission', async () => {
  const category = [{ pk_incident_category: 3, read_only: 1, read_only_access_level: [5] }]
  await use({ pseudo_modules: { 213: { 2: entry(2), 3: entry(2) } } })
  await configuration.replace({ reportCategories: { category } })
  const rights = (level: number) => {
    // The level is shared, so it must be set before the rights are read.
    keys.set('access_level', level)
    return [can([213, 2], 'add'), can([213, 3], 'add'), can([213, 3], 'view')]
  }
  expect([rights(4), rights(5)]).toEqual([
    [true, true, true],
    [true, false, true],
  ])
})
