/*
 * Checks where Back and Save lead from a task, and which addresses below the list have a pane of
 * their own. Both tables run against the real functions and routes, with a router that lives in
 * memory.
 */
import { expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { routes } from './routes'
import { LIST, waysBack, type Origin } from './wayBack'

const incident = { path: '/incident/55/detail', title: 'IR-55' }
const message = { path: '/inboxView?type=inbox&id=7', title: 'Fire doors' }
const view = { path: '/taskAndCheckList/view/3', title: 'Check the doors' }

// In the last row `from` is itself a task address and there is no `origin`, so `waysBack` drops it
// and both ways end at the list.
test.each<
  [pane: 'view' | 'edit', from: Origin | undefined, origin: Origin | undefined, back: unknown, saved: string]
>([
  ['view', undefined, undefined, LIST, LIST],
  ['view', incident, undefined, incident, view.path],
  ['view', message, undefined, message, LIST],
  ['edit', undefined, undefined, LIST, LIST],
  ['edit', incident, undefined, incident, view.path],
  ['edit', view, incident, view, view.path],
  ['edit', view, message, message, LIST],
  ['edit', view, undefined, LIST, LIST],
])(
  'from %s, opened from %j and before that from %j, Back leads to %j and Save to %s',
  (pane, from, origin, back, saved) => {
    expect(waysBack(pane, 3, from, origin)).toEqual({ back, saved })
  },
)

test.each([
  ['anything', false],
  ['17', false],
  ['addition/3', false],
  ['add', true],
  ['view/17', true],
])('an address with "%s" has a pane of its own: %s', (part, hasPane) => {
  // `resolve` matches without following a redirect, so the matched record still shows whether it
  // has one.
  const { matched } = createRouter({ history: createMemoryHistory(), routes }).resolve(`${LIST}/${part}`)
  expect(matched[0].redirect).toBe(hasPane ? undefined : LIST)
})
