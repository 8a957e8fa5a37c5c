// Runs a program of this project or of one of its packages, once these are installed: node tools/run.mjs FILE …
import { execSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { dirname, resolve } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'

const root = dirname(dirname(fileURLToPath(import.meta.url)))

const packages = (file) => {
  const path = resolve(root, file)
  return existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')).packages : {}
}

/** Whether every package that the lock file names is there in its version. */
function installed() {
  const there = packages('node_modules/.package-lock.json')
  return Object.entries(packages('package-lock.json')).every(
    ([path, { version, optional }]) => !path || optional || there[path]?.version === version,
  )
}

const [major, minor] = process.versions.node.split('.').map(Number)
if (major < 20 || (major === 20 && minor < 19)) {
  console.error(`This needs Node 20.19 or newer; here is ${process.versions.node}.`)
  process.exit(1)
}
if (!installed()) {
  console.log('Installing packages …')
  try {
    execSync('npm ci --include=dev --loglevel=error', { cwd: root, stdio: ['ignore', 'ignore', 'inherit'] })
  } catch {
    console.error('The packages could not be installed; npm says why above.')
    process.exit(1)
  }
}

process.chdir(root)
process.argv.splice(1, 1)
await import('tsx')
await import(pathToFileURL(resolve(process.argv[1])).href)
