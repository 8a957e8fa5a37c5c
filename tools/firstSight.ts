import { readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

/** One that can't be had holds nothing up either. */
const late = `data-late media="print" onload="this.media = 'all'" onerror="delete this.dataset.late"`

/** One whose scripts were cut off, by the network or a new build that was just put there, would wait forever. */
const again = `onerror="setTimeout(() => location.reload(), 5000)"`

/**
 * Lets a page show at once that it is on its way, where a slow network would leave it white until its style sheets have
 * come: these no longer hold it up, and src/ui/app.ts waits for them.
 */
export function firstSight(): Plugin {
  const style = () => `<style>\n${readFileSync('src/ui/waiting.css', 'utf8')}</style>\n`
  return {
    name: 'first-sight',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler: (page) =>
        page
          .replace('<script type="module"', `$& ${again}`)
          .replaceAll('<link rel="stylesheet"', `$& ${late}`)
          .replace('</head>', () => `${style()}</head>`),
    },
  }
}
