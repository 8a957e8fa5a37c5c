import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import type { Plugin } from 'vite'

const SAMPLE = 'virtual:sample-organisation'

/** Builds into the pages what the local service's first data tells a device of an organisation. */
export function sampleOrganisation(): Plugin {
  return {
    name: 'sample-organisation',
    resolveId: (path) => (path === SAMPLE ? `\0${SAMPLE}` : undefined),
    async load(id) {
      if (id !== `\0${SAMPLE}`) return undefined
      const script = ['tools/run.mjs', 'tools/printSample.ts']
      const { stdout } = await promisify(execFile)(process.execPath, script, { maxBuffer: 64 * 1024 * 1024 })
      return stdout
    },
  }
}
