import { build, type CSSOptions, type Plugin, type ResolvedConfig } from 'vite'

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
      await build({
        mode: 'elements',
        logLevel,
        css: { postcss },
        build: { outDir, emptyOutDir: false, copyPublicDir: false },
      })
    },
  }
}

/** Our styles hold for our elements and what they lay over the page, and leave the rest of it as it is. */
const postcss: CSSOptions['postcss'] = {
  plugins: [
    {
      postcssPlugin: 'ours-only',
      Once(sheet) {
        // Those of a single component reach no further anyway.
        if (sheet.source?.input.from.includes('&scoped=')) return
        sheet.walkRules((rule) => {
          // Of what a page is like as a whole only its letters matter to an element.
          if (rule.selectors.some((selector) => /^(html|body)$/.test(selector))) {
            rule.walkDecls(/^(background|margin|min-|width)/, (declaration) => void declaration.remove())
          }
          rule.selectors = rule.selectors.map(oursOnly)
        })
      },
    },
  ],
}

/** What the kit lays over the page: dialogs, menus and hints. */
const layers = '[id^=q-portal]'

function oursOnly(selector: string): string {
  if (selector === 'html') return `:where([qn-look], ${layers})`
  if (selector === 'body') return `:where([qn-look=own], ${layers})`
  // Variables of ours, marks that the page's body gets while something lies over it, and steps of animations.
  if (/^((:root|body|\.q-body|from|to)\b|\d)/.test(selector)) return selector
  return `:where([qn-look], ${layers}) ${selector}`
}
