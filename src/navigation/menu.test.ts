/*
 * Checks the main menu against rights, routes and what features add to it. The routes are
 * registered once for the whole file, and an entry whose screen has no route here stays out of the
 * menu. The menu tests sign somebody in first and then read the computed values. The last test
 * needs neither, since it passes its own types to `quickAddEntries`.
 */
import { afterEach, expect, test } from 'vitest'
import type { ModuleRole } from '@/core/modules'
import type { MenuEntry } from '@/elements/shell/menuEntry'
import { menuAdditions } from '@/shared/application/navigation/additions'
import { router } from '@/shared/application/navigation/router'
import { signIn } from '../../tests/support/service'
import { appTopMenu, currentEntry } from './menu'
import { quickAddEntries, type QuickAddType } from './quickAdd'

const component = { render: () => null }
const add = (path: string, role: ModuleRole, action: 'open' | 'view' | 'add' = 'open') =>
  router.addRoute({ path, component, meta: { needs: [role, action] } })

add('/createIncident', 'incidentReport', 'add')
add('/incidentView', 'incidentReport', 'view')
add('/incident/:id/detail', 'incidentReport', 'view')
add('/offenderView', 'offender')
add('/inboxView', 'inMail')
add('/news', 'newsManager')
router.addRoute({ path: '/dashboard/1', component })

/**
 * An entry with a submenu becomes a list that starts with its own title, so one comparison covers
 * titles, nesting and order.
 */
const titles = (entries: MenuEntry[]): unknown[] =>
  entries.map(({ title, submenu }) => (submenu ? [title, ...titles(submenu)] : title))

afterEach(() => {
  delete menuAdditions.quickAdd
  menuAdditions.dashboards = []
})

// The same routes give three menus, so the differences come from rights alone: the second account
// may not report incidents, and the third finds only 'Add offender' under Security.
test.each([
  [
    'dana.whitlow@example.org',
    [
      'Add New Incident',
      'Home',
      ['Security', 'Incident reports', 'Offenders'],
      ['Comms & tasks', 'In-mail'],
      ['Resources', 'News'],
    ],
  ],
  [
    'lena.marsh@example.org',
    [
      'Home',
      ['Security', 'Incident reports', 'Offenders'],
      ['Comms & tasks', 'In-mail'],
      ['Resources', 'News'],
    ],
  ],
  [
    'tom.brandt@example.org',
    [
      'Add New Incident',
      'Home',
      ['Security', 'Add offender'],
      ['Comms & tasks', 'In-mail'],
      ['Resources', 'News'],
    ],
  ],
])('%s finds exactly what they may open and what has a screen', async (email, menu) => {
  await signIn(email)
  expect(titles(appTopMenu.value)).toEqual(menu)
})

test('marks the list whose record is open, and the section whose home is', async () => {
  await signIn()
  // No entry has this path; it is found through the list of the module that the route belongs to.
  await router.push('/incident/5/detail')
  expect(currentEntry.value).toBe('sideMenuItemIncidentAllView')
  await router.push('/dashboard?section=security')
  expect(currentEntry.value).toBe('sideMenuSecurity')
  // A query that the entry does not ask for must not keep it from being marked.
  await router.push('/news?17')
  expect(currentEntry.value).toBe('sideMenuResourceNews')
})

test('takes up what features add', async () => {
  await signIn()
  menuAdditions.dashboards = [{ title: 'Thefts', type: 'subMenuItem' }]
  menuAdditions.counts = { inMail: 12 }
  menuAdditions.quickAdd = () => {}
  const [report, home, , comms] = appTopMenu.value
  expect(titles([home])).toEqual([['Home', 'Overview', 'Thefts']])
  expect(comms.count).toBe(12)
  expect(titles(report.submenu!).slice(0, 3)).toEqual(['Incident Report', 'Add New Incident', 'Quick add'])
  // Three entries are fixed, so a fourth shows that the configured types came through.
  expect(report.submenu!.length).toBeGreaterThan(3)
})

test('offers each type once for every category in which it can be reported quickly', () => {
  const outcome = (
    id: number,
    name: string,
    access_permission = 1,
    group: { id: number } | [] = { id: 1 },
  ) => ({
    id,
    name: 'Completed',
    category: { id: name, name, access_permission },
    question_group: group,
  })
  const type = (type_name: string, ...outcomes: ReturnType<typeof outcome>[]): QuickAddType => ({
    type_id: type_name,
    type_name,
    icon: '',
    outcome: outcomes,
  })
  const chosen: unknown[] = []
  // Outcomes 3 and 7 drop out for their empty group, 5 and 6 for permissions that do not allow
  // adding. That leaves Alpha with nothing and beta-A with outcomes 2 and 4. Gamma precedes beta
  // because capitals sort before small letters.
  const entries = quickAddEntries(
    [
      type('beta', outcome(1, 'B'), outcome(2, 'A'), outcome(3, 'A', 1, []), outcome(4, 'A')),
      type('Alpha', outcome(5, 'A', 3), outcome(6, 'B', 4), outcome(7, 'C', 1, [])),
      type('Gamma', outcome(8, 'A', 2)),
    ],
    (value) => chosen.push(value),
  )
  expect(entries.map(({ title }) => title)).toEqual(['Gamma-A', 'beta-A', 'beta-B'])
  entries[1].exec!(entries[1].passedValue)
  expect(chosen).toMatchObject([{ typeName: 'beta', outcomeSet: [{ id: 2 }, { id: 4 }] }])
})
