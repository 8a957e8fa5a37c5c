import { readdirSync } from 'node:fs'

/** The modules right in a folder by name: each feature adds its own, and nothing lists them. */
export async function partsOf<Part>(folder: URL): Promise<Map<string, Part>> {
  const parts = new Map<string, Part>()
  for (const file of readdirSync(folder).sort()) {
    const [name, ...endings] = file.split('.')
    if (endings.join() !== 'ts') continue
    parts.set(name, (await import(new URL(file, folder).href)) as Part)
  }
  return parts
}
