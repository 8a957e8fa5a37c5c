/*
 * Tries the project's own lint rule on which folder may import from which. Each row of the table
 * names an importing file, an import path and whether the rule should let it pass. The linted text
 * is a single made-up import, and the file's name only tells the linter where that import would
 * stand.
 */
import { Linter } from 'eslint'
import { resolve } from 'node:path'
import { expect, test } from 'vitest'
// @ts-expect-error The linter's rules are plain JavaScript.
import directions from './directions.js'

test.each([
  ['src/pages/main.ts', '@/home/routes', true],
  ['src/home/home.ts', '@/shared/lists/list', true],
  ['src/home/home.ts', './widgets', true],
  ['src/home/home.ts', '@/incidents/list', false],
  ['src/home/home.ts', '../incidents/list', false],
  ['src/shared/lists/list.ts', '@/home/home', false],
  ['src/ui/app.ts', '@/shared/lists/list', false],
  ['src/core/keys.ts', 'vue', true],
  ['src/core/keys.ts', '../ui/app', false],
  ['src/core/keys.ts', '../../service/store', false],
  ['src/core/keys.test.ts', '../../service/store', true],
  ['service/sessions.ts', '../src/core/permissions', true],
  ['service/sessions.ts', '../src/home/home', false],
  ['service/sessions.ts', '../tests/support/service', false],
  ['src/report/wizard.ts', '../../tests/support/report/sayings', false],
  ['tests/support/report/sayings.ts', '@/report/wizard', true],
])('%s may use %s: %s', (file, path, allowed) => {
  const faults = new Linter().verify(
    `import * as used from '${path}'`,
    [
      {
        files: ['**/*.ts'],
        plugins: { project: { rules: { directions } } },
        rules: { 'project/directions': 2 },
      },
    ],
    resolve(file),
  )
  // The text has just one import, so a forbidden one must give exactly one fault; a rule that
  // reported it twice would fail here too.
  expect(faults).toHaveLength(allowed ? 0 : 1)
})
