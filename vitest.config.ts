import { defineConfig, mergeConfig } from 'vitest/config'
import pages from './vite.config.ts'

/** The tests; in the mode "journeys" those that need the built pages and a real browser. */
export default defineConfig((environment) => {
  const journeys = environment.mode === 'journeys'
  return mergeConfig(pages(environment), {
    test: {
      include: journeys ? ['{src,tests}/**/*.journey.ts'] : ['{src,service,tools}/**/*.test.ts'],
      setupFiles: 'tests/support/setup.ts',
      globalSetup: ['tests/support/hosts.ts', ...(journeys ? ['tests/support/pages.ts'] : [])],
      env: { TZ: 'Europe/London' },
      silent: 'passed-only',
      // A busy machine fails nothing.
      testTimeout: journeys ? 180_000 : 90_000,
      hookTimeout: 180_000,
      expect: { poll: { timeout: 20_000 } },
    },
  })
})
