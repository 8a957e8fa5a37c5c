import { clear } from 'idb-keyval'
import { readdirSync } from 'node:fs'
import { createServer } from 'vite'
import { openStage, type Stage } from '../tests/support/stage'

/** What a `*.bench.ts` file exports: it measures something of the running system in its largest size. */
export interface Bench {
  name: string
  /** It looks for what only the largest size has. */
  large?: true
  run(stage: Stage): Promise<Record<string, string | number>>
}

const filters = process.argv.slice(2)
const files = ['src', 'service', 'tests']
  .flatMap((folder) => readdirSync(folder, { recursive: true }).map((file) => `${folder}/${String(file)}`))
  .filter((file) => file.endsWith('.bench.ts'))
  .filter((file) => !filters.length || filters.some((part) => file.includes(part)))
  .sort()

// Only Vite knows how the application's modules find each other.
const vite = await createServer({
  appType: 'custom',
  logLevel: 'error',
  server: { middlewareMode: true, hmr: false, watch: null, ws: false },
  optimizeDeps: { noDiscovery: true },
})
console.log('Preparing the data of a large organisation …')
const stage = await openStage({ large: true })
for (const file of files) {
  const { default: bench } = (await vite.ssrLoadModule(file)) as { default: Bench }
  localStorage.clear()
  await clear()
  console.log(`\n${bench.name}`)
  for (const [measure, value] of Object.entries(await bench.run(stage)))
    console.log(`  ${measure.padEnd(50)}${value}`)
}
await stage.close()
await vite.close()
