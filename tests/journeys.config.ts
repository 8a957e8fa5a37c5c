import { defineConfig } from 'vitest/config'

// Tests of one part run while others are being written; `npm test` insists on all of them.
process.env.UNFINISHED ??= '1'

export default defineConfig({
  test: {
    silent: 'passed-only',
    projects: [
      {
        extends: './vite.config.ts',
        test: {
          name: 'journeys',
          include: ['{src,tests}/**/*.journey.ts'],
          setupFiles: 'tests/support/setup.ts',
          globalSetup: ['tests/support/hosts.ts', 'tests/support/pages.ts'],
          env: { TZ: 'Europe/London' },
        },
      },
    ],
  },
})
