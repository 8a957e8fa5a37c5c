import type { TestProject } from 'vitest/node'
import { findChromium } from '../../tools/chromium'
import { buildPages } from '../../tools/pages'
import { temporaryFolder } from '../../tools/temporary'

declare module 'vitest' {
  interface ProvidedContext {
    /** Folder of the built pages, where a run needs them. */
    pages?: string
  }
}

export default async function setup({ provide }: TestProject) {
  // Here, since the workers could not install it at the same time.
  findChromium()
  const folder = temporaryFolder()
  await buildPages(folder)
  provide('pages', folder)
}
