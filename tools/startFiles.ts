import type { Rolldown } from 'vite'

type Graph = Rolldown.ChunkingContext

/** So many parts of the application use something before it gets into the file that they share. */
const MANY = 4

/** The highest comes first. The bundler takes 0 for no priority. */
const FIRST = 10

/**
 * Puts what the application needs from the start into three files: one with what the sign-in page brings too, one with
 * what that page loads later, and the rest. Two more have what many screens share, and what only the report form needs.
 * Left alone all this would come in hundreds of small ones, which takes long on a slow network.
 */
export function startFiles(signIn: string, application: string): Rolldown.CodeSplittingGroup[] {
  const known = new Map<string, Set<string>>()

  /** The modules that a page brings, or with `later` whatever it may load. */
  function modulesOf(page: string, later: boolean, graph: Graph): Set<string> {
    const key = `${page} ${later}`
    let found = known.get(key)
    if (!found) {
      known.set(key, (found = new Set([page])))
      for (const id of found) {
        const { importedIds = [], dynamicallyImportedIds = [] } = graph.getModuleInfo(id) ?? {}
        for (const next of later ? [...importedIds, ...dynamicallyImportedIds] : importedIds) found.add(next)
      }
      found.delete(page)
    }
    return found
  }

  const users = new Map<string, string[]>()

  /** Which of the parts that the application loads later, such as screens and steps of the report, bring a module. */
  function usersOf(id: string, graph: Graph): string[] {
    if (!users.size) {
      const started = modulesOf(application, false, graph)
      const all = [...modulesOf(application, true, graph)]
      const parts = new Set(all.flatMap((one) => graph.getModuleInfo(one)?.dynamicallyImportedIds ?? []))
      for (const part of parts) {
        if (started.has(part)) continue
        for (const one of new Set([part, ...modulesOf(part, false, graph)])) {
          users.set(one, [...(users.get(one) ?? []), part])
        }
      }
    }
    return users.get(id) ?? []
  }

  const files: [name: string, fits: (id: string, graph: Graph) => boolean][] = [
    ['start', (id, graph) => modulesOf(signIn, false, graph).has(id)],
    ['common', (id, graph) => modulesOf(signIn, true, graph).has(id)],
    ['application', () => true],
  ]
  const start = files.map(([name, fits], place) => ({
    name: (id: string, graph: Graph) =>
      modulesOf(application, false, graph).has(id) && fits(id, graph) ? name : null,
    // A file takes along what its modules import, unless an earlier one has it.
    priority: FIRST - place,
    debugName: name,
  }))

  const ofReport = (part: string) => part.includes('/src/report/')
  const later: [name: string, fits: (parts: string[]) => boolean][] = [
    ['screens', (parts) => parts.length >= MANY && !parts.every(ofReport)],
    ['report', (parts) => parts.length > 0 && parts.every(ofReport)],
  ]
  const shared = later.map(([name, fits], place) => ({
    name(id: string, graph: Graph) {
      // Packages are large, and come with the screens that need them. The sign-in page needs no screens.
      const isApart = id.includes('node_modules') || modulesOf(signIn, false, graph).has(id)
      return !isApart && fits(usersOf(id, graph)) ? name : null
    },
    priority: FIRST - files.length - place,
    includeDependenciesRecursively: false,
    debugName: name,
  }))
  return [...start, ...shared]
}
