import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { dirname, relative, resolve, sep } from 'node:path'

const root = resolve(import.meta.dirname, '..')

/** Each layer may import from itself and from the layers listed after it. */
const orders = {
  app: [
    ['testing'],
    ['main', 'App', 'startup'],
    ['pages'],
    ['features'],
    ['components', 'common', 'store'],
    ['frame', 'device'],
  ],
  backend: [
    ['testing'],
    ['main', 'server', 'terminal', 'demoSecret'],
    ['api', 'site'],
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
  const layer = name.replace(/(\.test)?\.\w+$/, '')
  const rank = (orders[house] ?? []).findIndex((names) => names.includes(layer))
  return { house, layer, rank }
}

/** The path that an import leads to; undefined for a package. */
function pathOf(source, importer) {
  if (source.startsWith('.')) return resolve(dirname(importer), source)
  if (source.startsWith('@/')) return resolve(root, 'app', source.slice(2))
  return source.startsWith('@contract') ? resolve(root, source.slice(1)) : undefined
}

const moduleAt = (path) =>
  (path.endsWith('.vue') ? [path] : [`${path}.ts`, resolve(path, 'index.ts')]).find(existsSync)

/**
 * The one circle that is allowed, of types only: the frame takes the routes from the page table, which imports the
 * pages. That is how TypeScript checks the parameters of `openPage`.
 */
const pageTable = resolve(root, 'app/pages')
const isTypeOfTable = (path, isType) => isType && path === pageTable

/** The paths of all imports in a file, including dynamic ones. */
function importsOf(file) {
  const found = readFileSync(file, 'utf8').matchAll(
    /^(?:import|export) (type )?[^'=]*\bfrom '(.+?)'|\bimport\('(.+?)'\)/gm,
  )
  return [...found].flatMap(([, type, source, lazy]) => {
    const path = pathOf(source ?? lazy, file)
    return path && !isTypeOfTable(path, !!type) ? [path] : []
  })
}

const modulesOf = (file) => importsOf(file).map(moduleAt).filter(Boolean)

const features = resolve(root, 'app/features')

/** The folder of `app/features` in which a path lies, if it does. */
const featureOf = (path) =>
  path.startsWith(features + sep) ? relative(features, path).split(sep)[0] : undefined

/** Each feature folder with those that it imports. An editor reads them once, so it may miss later changes. */
const featuresOf = new Map()

function importedFeatures(folder) {
  if (!featuresOf.has(folder)) {
    const files = readdirSync(resolve(features, folder), { recursive: true }).filter((name) =>
      /\.(ts|vue)$/.test(name),
    )
    const imports = files.flatMap((name) => importsOf(resolve(features, folder, name)))
    featuresOf.set(folder, new Set(imports.map(featureOf).filter(Boolean)))
  }
  return featuresOf.get(folder)
}

/** The chain of imports that leads from one file or folder to another, if there is one. */
function wayTo(goal, from, importsFrom, seen = new Set()) {
  if (from === goal) return [from]
  if (seen.has(from)) return undefined
  seen.add(from)
  for (const next of importsFrom(from)) {
    const way = wayTo(goal, next, importsFrom, seen)
    if (way) return [from, ...way]
  }
  return undefined
}

function isUpward(from, to, node, file) {
  if (from.house !== to.house)
    return from.house === 'contract' || (from.house in orders && to.house in orders)
  // Type imports within the app don't exist at run time, and tests may import from any layer.
  const isFree = (from.house === 'app' && node.importKind === 'type') || file.endsWith('.test.ts')
  return !isFree && to.rank >= 0 && from.rank > to.rank
}

/**
 * An ESLint rule that keeps imports pointing one way. The contract imports neither app nor backend, those two never
 * import each other, and circles are forbidden, even of types: circles of files, and of feature folders.
 */
export default {
  meta: { type: 'problem', schema: [] },
  create(context) {
    const file = context.filename
    const from = place(file)
    const feature = featureOf(file)
    /** The files searched for this module's earlier imports, which needn't be searched again. */
    const seen = new Set()
    function check(node) {
      const path = typeof node.source?.value === 'string' && pathOf(node.source.value, file)
      if (!path) return
      const to = place(path)
      const report = (message) => context.report({ node, message })
      if (isUpward(from, to, node, file))
        return report(`${from.house}/${from.layer} must not import ${to.house}/${to.layer}`)
      if (isTypeOfTable(path, node.importKind === 'type')) return
      const module = moduleAt(path)
      const circle = module && wayTo(file, module, modulesOf, seen)
      if (circle)
        return report(`a circle of imports: ${circle.map((one) => relative(root, one)).join(' -> ')}`)
      const imported = feature && featureOf(path)
      const ring = imported && imported !== feature && wayTo(feature, imported, importedFeatures)
      if (ring) report(`a circle of feature folders: ${[feature, ...ring].join(' -> ')}`)
    }
    return {
      Program(node) {
        const isNamed = !(from.house in orders) || from.rank >= 0 || file.endsWith('.d.ts')
        if (!isNamed)
          context.report({ node, message: `scripts/layers.js names no layer ${from.house}/${from.layer}` })
      },
      ImportDeclaration: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
      ImportExpression: check,
    }
  },
}
