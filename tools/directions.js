import { dirname, relative, resolve, sep } from 'node:path'

// Every other folder of src is a feature.
const ranks = { core: 0, ui: 1, elements: 1, shared: 2, pages: 4 }
const FEATURE = 3
const forTests = /\.(test|journey|bench)\.ts$/

/** The top folder of a file and, where it is src, the folder within; files right in src have none. */
function place(file) {
  const [top, folder, ...rest] = relative(process.cwd(), file).split(sep)
  return { top, folder: top === 'src' && rest.length ? folder : '' }
}

/** What is wrong with one file using another, if anything is. */
function fault(file, target) {
  const from = place(file)
  const to = place(target)
  if (forTests.test(file)) return ''
  if (from.top === 'service') {
    const fine = to.top === 'src' ? ['core', 'shared'].includes(to.folder) : to.top !== 'tests'
    return fine ? '' : 'The service uses only src/core and src/shared.'
  }
  if (from.top !== 'src') return ''
  if (to.top !== 'src') return `The pages use nothing of ${to.top}/.`
  if (!from.folder || !to.folder || from.folder === to.folder) return ''
  const rank = ranks[from.folder] ?? FEATURE
  const targetRank = ranks[to.folder] ?? FEATURE
  if (rank === FEATURE && targetRank === FEATURE) {
    return `A feature doesn't reach into another: share it in src/shared, or open the other's screen by its route.`
  }
  return rank < targetRank
    ? `src/${from.folder} doesn't know src/${to.folder}: dependencies point the other way.`
    : ''
}

/** Keeps dependencies in one direction: pages → features → shared → elements, ui → core. */
export default {
  meta: { type: 'problem', schema: [] },
  create(context) {
    const check = ({ source }) => {
      const path = typeof source?.value === 'string' ? source.value : ''
      if (!/^(\.|@\/)/.test(path)) return
      const base = path.startsWith('@/') ? resolve('src') : dirname(context.filename)
      const message = fault(context.filename, resolve(base, path.replace('@/', './')))
      if (message) context.report({ node: source, message })
    }
    return {
      ImportDeclaration: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
      ImportExpression: check,
    }
  },
}
