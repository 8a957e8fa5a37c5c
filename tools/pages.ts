import { spawn } from 'node:child_process'
import { existsSync, readdirSync, statSync, utimesSync } from 'node:fs'
import { join } from 'node:path'

/**
 * Builds the pages, the catalogue of elements among them, into a folder that nobody else uses: then builds may run
 * side by side, which Vite's lock would refuse since it doesn't look at the folder.
 */
export const buildPages = (folder: string) => build(folder, '--bypass-lock')

async function build(folder: string, ...more: string[]): Promise<void> {
  // What changes meanwhile is newer than the folder, and the next start builds again.
  const began = new Date()
  const options = ['--mode', 'catalogue', '--outDir', folder, '--emptyOutDir', '--logLevel', 'error', ...more]
  const vite = spawn(process.execPath, ['node_modules/vite/bin/vite.js', 'build', ...options], {
    stdio: 'pipe',
    // Test runners set it to something else, and then the pages would be another build than people get.
    env: { ...process.env, NODE_ENV: 'production' },
  })
  let output = ''
  for (const stream of [vite.stdout, vite.stderr]) stream.on('data', (text) => (output += text))
  const code = await new Promise((done) => vite.on('close', done))
  if (code !== 0) throw new Error(`The pages could not be built:\n${output}`)
  utimesSync(folder, began, began)
}

/** Builds the pages unless the folder already has them as their sources are now. */
export async function refreshPages(folder: string): Promise<void> {
  if (existsSync(join(folder, 'index.html')) && lastChange() < statSync(folder).mtimeMs) return
  console.log('Building the pages …')
  await build(folder)
}

/**
 * When something changed that the pages are made of, the service's first data among it; a folder's own time tells of
 * files that went away.
 */
function lastChange(): number {
  const folders = ['src', 'public', 'service', 'tools'].flatMap((folder) => [
    folder,
    ...readdirSync(folder, { recursive: true }).map((path) => join(folder, String(path))),
  ])
  const files = readdirSync('.').filter((name) => /\.(html|json)$|^vite\.config/.test(name))
  return Math.max(
    ...[...folders, ...files].map((path) => statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0),
  )
}
