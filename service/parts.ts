import { readdirSync } from 'node:fs'

/** The modules right in a folder by name: each feature adds its own, and nothing lists them. */
export async function partsOf<Part>(folder: URL): Promise<Map<string, Part>> {
  const parts = new Map<string, Part>()
  for (const file of readdirSync(folder).sort()) {
    const [name, ...endings] = file.split('.')
    if (endings.join() !== 'ts') continue
    await attempt(file, async () => parts.set(name, (await import(new URL(file, folder).href)) as Part))
  }
  return parts
}

/**
 * Does what a part asks for. A part that fails stops the service; only for people who build it together (the setting
 * UNFINISHED) it is left out and named, so that nobody waits for the others.
 */
export async function attempt(part: string, work: () => unknown): Promise<void> {
  try {
    await work()
  } catch (failure) {
    if (!process.env.UNFINISHED) throw failure
    console.warn(`Left out ${part}: ${(failure as Error).message}`)
  }
}
