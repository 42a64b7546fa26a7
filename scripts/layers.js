import { existsSync, readFileSync } from 'node:fs'
import { dirname, relative, resolve, sep } from 'node:path'

const root = resolve(import.meta.dirname, '..')

/** Each layer may import its own and those behind it. "*" stands for all that aren't named: the backend's businesses. */
const orders = {
  app: [
    ['main', 'App', 'startup'],
    ['pages'],
    ['features'],
    ['components', 'common', 'store'],
    ['frame', 'device'],
  ],
  backend: [
    ['main', 'server', 'terminal', 'api'],
    ['*'],
    ['endpoints', 'backend'],
    ['seed'],
    ['rules'],
    ['ledger'],
    ['world'],
    ['core'],
  ],
}

function place(file) {
  const [house, name = ''] = relative(root, file).split(sep)
  const layer = name.replace(/\.\w+$/, '')
  const rankOf = (wanted) => (orders[house] ?? []).findIndex((names) => names.includes(wanted))
  return { house, layer, rank: rankOf(layer) >= 0 ? rankOf(layer) : rankOf('*') }
}

/** Where an import of the project's own leads; nothing for a package. */
function pathOf(source, importer) {
  if (source.startsWith('.')) return resolve(dirname(importer), source)
  if (source.startsWith('@/')) return resolve(root, 'app', source.slice(2))
  return source.startsWith('@contract') ? resolve(root, source.slice(1)) : undefined
}

const moduleAt = (path) => [`${path}.ts`, resolve(path, 'index.ts')].find(existsSync)

/** The modules on a way of imports from a path to a module, if there is one. */
function wayTo(goal, path, seen = new Set()) {
  const file = path && moduleAt(path)
  if (!file || seen.has(file)) return undefined
  if (file === goal) return [file]
  seen.add(file)
  for (const [, source] of readFileSync(file, 'utf8').matchAll(/\bfrom '(\.[^']*)'/g)) {
    const way = wayTo(goal, pathOf(source, file), seen)
    if (way) return [file, ...way]
  }
  return undefined
}

function isUpward(from, to, node, file) {
  if (from.house !== to.house)
    return from.house === 'contract' || (from.house in orders && to.house in orders)
  // In the app a type import leaves nothing behind in the program; the backend's tests drive it from above.
  const isFree = from.house === 'app' ? node.importKind === 'type' : /(\.test|testFloor)\.ts$/.test(file)
  return !isFree && to.rank >= 0 && from.rank > to.rank
}

/**
 * Keeps imports pointing one way. The contract imports nothing, app and backend never meet, and neither contract nor
 * backend has a circle, not even of types.
 */
export default {
  meta: { type: 'problem', schema: [] },
  create(context) {
    const file = context.filename
    const from = place(file)
    function check(node) {
      const path = typeof node.source?.value === 'string' && pathOf(node.source.value, file)
      if (!path) return
      const to = place(path)
      const report = (message) => context.report({ node, message })
      if (isUpward(from, to, node, file))
        return report(`${from.house}/${from.layer} must not import ${to.house}/${to.layer}`)
      const circle = ['backend', 'contract'].includes(from.house) && wayTo(file, path)
      if (circle) report(`a circle of imports: ${circle.map((one) => relative(root, one)).join(' -> ')}`)
    }
    return {
      ImportDeclaration: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
      ImportExpression: check,
    }
  },
}
