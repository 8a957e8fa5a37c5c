import type { Rolldown } from 'vite'

/**
 * Puts what the application needs from the start into three files: one with what the sign-in page brings too, one with
 * what that page loads later, and the rest. Left alone it would come in more than a hundred small ones.
 */
export function startFiles(signIn: string, application: string): Rolldown.CodeSplittingGroup[] {
  const known = new Map<string, Set<string>>()

  /** The modules that a page brings, or with `later` whatever it may load. */
  function modulesOf(page: string, later: boolean, graph: Rolldown.ChunkingContext): Set<string> {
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

  const files: [name: string, page: string, later: boolean][] = [
    ['start', signIn, false],
    ['common', signIn, true],
    ['application', application, false],
  ]
  return files.map(([name, page, later], place) => ({
    name: (id, graph) =>
      modulesOf(application, false, graph).has(id) && modulesOf(page, later, graph).has(id) ? name : null,
    // A file takes along what its modules import, unless an earlier one has it.
    priority: -place,
    debugName: name,
  }))
}
