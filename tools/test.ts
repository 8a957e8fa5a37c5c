/*
 * Runs all of the project's checks and sums them up in one line. Formatting, linting, types, a
 * build and the tests run side by side, and the journeys follow once these have ended. Each is a
 * child process whose output is kept back; the failures and counts gathered on the way are printed
 * at the end and decide the exit code.
 */
import { spawn } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { temporaryFolder } from './temporary'

/**
 * The part of Vitest's JSON report that is read here. All is optional, since a run that breaks off
 * may leave no report.
 */
interface Results {
  numPassedTests?: number
  numFailedTests?: number
  testResults?: {
    assertionResults: { status: string; fullName: string; failureMessages: string[] }[]
  }[]
}

const folder = temporaryFolder()
const failures: string[] = []
const counts = { passed: 0, failed: 0 }

/** Runs one of the installed programs and says how it went; what it printed is shown where it failed. */
async function check(name: string, program: string, ...options: string[]): Promise<boolean> {
  const began = Date.now()
  const child = spawn(process.execPath, [`node_modules/${program}`, ...options], {
    stdio: 'pipe',
    env: { ...process.env, NO_COLOR: '1' },
  })
  let output = ''
  for (const stream of [child.stdout, child.stderr]) stream.on('data', (text) => (output += text))
  const code = await new Promise((done) => child.on('close', done))
  console.log(`${code === 0 ? '✓' : '✗'} ${name} (${Math.round((Date.now() - began) / 1000)} s)`)
  // Kept for the end, so that the output of checks running at the same time doesn't mix.
  if (code !== 0) failures.push(`── ${name} ──\n${output.trim()}`)
  return code === 0
}

/** Runs tests. One that fails gets a second try, since a busy machine can make it stumble, and is named. */
async function tests(name: string, ...options: string[]): Promise<void> {
  const report = `${folder}/${name}.json`
  const passed = await check(
    name,
    'vitest/vitest.mjs',
    ...[
      'run',
      '--retry=1',
      '--reporter=default',
      '--reporter=json',
      `--outputFile.json=${report}`,
      ...options,
    ],
  )
  const result: Results = existsSync(report) ? JSON.parse(readFileSync(report, 'utf8')) : {}
  for (const { assertionResults } of result.testResults ?? []) {
    // A test that passed on its retry still carries the message of its first failure, which is how
    // it is told from a steady one.
    const unsteady = assertionResults.filter(
      ({ status, failureMessages }) => status === 'passed' && failureMessages.length,
    )
    for (const { fullName, failureMessages } of unsteady) {
      console.log(`  passed only the second time: ${fullName}\n${failureMessages[0]}`)
    }
  }
  counts.passed += result.numPassedTests ?? 0
  // `||` rather than `??`: if Vitest fails with 0 failed tests, or without a report, that still
  // counts as 1.
  counts.failed += result.numFailedTests || Number(!passed)
}

/**
 * For tools that don't count tests: a failure adds 1 to the failed, and a success adds nothing to
 * the passed.
 */
async function rule(name: string, program: string, ...options: string[]): Promise<void> {
  if (!(await check(name, program, ...options))) counts.failed++
}

/**
 * Without a `--mode` this is a production build, so it covers the elements for other pages too. It
 * goes to the temporary folder and leaves existing pages alone.
 */
const build = ['--outDir', `${folder}/pages`, '--logLevel', 'warn', '--bypass-lock']
await Promise.all([
  rule('format', 'prettier/bin/prettier.cjs', '--check', '--log-level=warn', '.'),
  rule('lint', 'eslint/bin/eslint.js', '.'),
  rule('types', 'vue-tsc/bin/vue-tsc.js', '--noEmit'),
  rule('build', 'vite/bin/vite.js', 'build', ...build),
  tests('tests'),
])
await tests('journeys', '--mode', 'journeys')

if (failures.length) console.log(`\n${failures.join('\n\n')}\n`)
console.log(`${counts.passed} passed, ${counts.failed} failed`)
// Set rather than exiting at once, so the output above can still be written and the temporary
// folder is removed at the end.
process.exitCode = failures.length ? 1 : 0
