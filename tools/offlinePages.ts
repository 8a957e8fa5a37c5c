import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

/** Adds the worker that lets the pages open without a network, with the names of all that they load. */
export function offlinePages(): Plugin {
  return {
    name: 'offline-pages',
    apply: 'build',
    generateBundle(_options, bundle) {
      const built = Object.keys(bundle).filter(
        (name) => /\.(js|css)$|-latin-wght.*woff2$/.test(name) && !/example/.test(name),
      )
      const build = createHash('sha256').update(built.join()).digest('hex').slice(0, 12)
      const worker = readFileSync('src/pages/offline/worker.js', 'utf8')
      const source = `const build = '${build}'\nconst built = ${JSON.stringify(built)}\n\n${worker}`
      this.emitFile({ type: 'asset', fileName: 'offline.js', source })
    },
  }
}
