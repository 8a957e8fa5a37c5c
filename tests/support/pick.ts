import type { FileChooser, Locator } from 'playwright-core'

/** Presses the button that lets people choose files, and chooses these; a small picture unless said otherwise. */
export async function pickFiles(
  button: Locator,
  files: Parameters<FileChooser['setFiles']>[0] = 'public/images/logo_zezararuraz.png',
): Promise<void> {
  const choice = button.page().waitForEvent('filechooser')
  await button.click()
  await (await choice).setFiles(files)
}
