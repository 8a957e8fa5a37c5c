import { quasar, transformAssetUrls } from '@quasar/vite-plugin'
import vue from '@vitejs/plugin-vue'
import { existsSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { defineConfig, type Plugin } from 'vite'
import { elementsForPages } from './tools/elementsForPages.ts'
import { offlinePages } from './tools/offlinePages.ts'
import { sampleOrganisation } from './tools/sampleOrganisation.ts'
import { startFiles } from './tools/startFiles.ts'

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** For people who build the application together: what another has not written yet is empty, and named in the console. */
const unfinished: Plugin = {
  name: 'unfinished',
  options: (options) => ({ ...options, shimMissingExports: true }),
  resolveId: {
    order: 'pre',
    async handler(path, importer, options) {
      if (!/^(\.|@\/)/.test(path)) return undefined
      const found = await this.resolve(path, importer, { ...options, skipSelf: true })
      const there = found && (found.id.startsWith('\0') || existsSync(found.id.split('?')[0]!))
      return there ? found : `\0unfinished:${path}`
    },
  },
  load: (id) =>
    id.startsWith('\0unfinished:')
      ? `console.warn(${JSON.stringify(`Not there yet: ${id.slice(12)}`)}); export default {}`
      : undefined,
}

/** Elements of our library that a page uses as any other page would; see src/pages/registerElements.ts. */
const isCustomElement = (tag: string) => /^(qn|cognito|location-comments)-/.test(tag)

// The catalogue of elements belongs to all builds but a deployment's, which has the elements for other pages instead.
export default defineConfig(({ mode }) => ({
  base: './',
  plugins: [
    vue({ template: { transformAssetUrls, compilerOptions: { isCustomElement } } }),
    quasar(),
    sampleOrganisation(),
    mode === 'elements' ? undefined : offlinePages(),
    mode === 'production' ? elementsForPages() : undefined,
    process.env.UNFINISHED ? unfinished : undefined,
  ],
  resolve: { alias: { '@': at('src') } },
  build: {
    target: 'es2022',
    rolldownOptions: {
      // Each page gets only the icons that it shows, not every icon that some page shows.
      optimization: { inlineConst: { mode: 'all' } },
      ...(mode === 'elements'
        ? { input: at('src/pages/elements.ts'), output: { entryFileNames: '[name].js' } }
        : {
            input: [
              'index.html',
              'auth.html',
              'dashboard.html',
              ...(mode === 'catalogue' ? ['dev.html'] : []),
            ].map(at),
            output: {
              codeSplitting: { groups: startFiles(at('src/pages/signIn.ts'), at('src/pages/main.ts')) },
            },
          }),
    },
  },
}))
