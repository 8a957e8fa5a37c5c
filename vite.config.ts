import { quasar, transformAssetUrls } from '@quasar/vite-plugin'
import vue from '@vitejs/plugin-vue'
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vite'
import { elementsForPages } from './tools/elementsForPages.ts'
import { firstSight } from './tools/firstSight.ts'
import { offlinePages } from './tools/offlinePages.ts'
import { sampleOrganisation } from './tools/sampleOrganisation.ts'
import { startFiles } from './tools/startFiles.ts'

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** Elements of our library that a page uses as any other page would; see src/pages/registerElements.ts. */
const isCustomElement = (tag: string) => /^((qn|cognito|location-comments)-|(bar|pie)-chart$)/.test(tag)

// The catalogue of elements belongs to all builds but a deployment's, which has the elements for other pages instead.
export default defineConfig(({ mode }) => ({
  base: './',
  plugins: [
    vue({ template: { transformAssetUrls, compilerOptions: { isCustomElement } } }),
    quasar(),
    sampleOrganisation(),
    firstSight(),
    mode === 'elements' ? undefined : offlinePages(),
    mode === 'production' ? elementsForPages() : undefined,
  ],
  resolve: { alias: { '@': at('src') } },
  build: {
    // The oldest browsers that people may use.
    target: ['chrome112', 'edge112', 'firefox117', 'safari16.4', 'ios16.4'],
    // The grid is one large file, which only screens with a grid load.
    chunkSizeWarningLimit: 1000,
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
