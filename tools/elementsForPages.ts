import { build, type Plugin, type ResolvedConfig } from 'vite'

/**
 * Adds `elements.js`, which brings our elements to other pages. It is built apart: with the application it would split
 * that into more and smaller files.
 */
export function elementsForPages(): Plugin {
  let all: ResolvedConfig
  return {
    name: 'elements-for-pages',
    apply: 'build',
    configResolved: (config) => void (all = config),
    closeBundle: async () => {
      const {
        logLevel,
        build: { outDir },
      } = all
      await build({ mode: 'elements', logLevel, build: { outDir, emptyOutDir: false, copyPublicDir: false } })
    },
  }
}
