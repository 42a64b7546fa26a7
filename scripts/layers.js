import { dirname, relative, resolve, sep } from 'node:path'

const root = resolve(import.meta.dirname, '..')

/** Each layer of the app may import its own and those behind it. */
const order = [
  ['main', 'App', 'startup'],
  ['pages'],
  ['features'],
  ['components', 'common', 'store'],
  ['frame', 'device'],
]
const rank = (name) => order.findIndex((layer) => layer.includes(name))

function place(file) {
  const [house, layer = ''] = relative(root, file).split(sep)
  return { house, layer: layer.replace(/\.\w+$/, '') }
}

/** Keeps imports pointing one way: pages, features, components, frame; contract imports nothing; app and backend never meet. */
export default {
  meta: { type: 'problem', schema: [] },
  create(context) {
    const from = place(context.filename)
    function check(node) {
      const source = node.source?.value
      if (typeof source !== 'string' || !/^(\.|@\/|@contract)/.test(source)) return
      const file = source.startsWith('.')
        ? resolve(dirname(context.filename), source)
        : resolve(root, source.startsWith('@/') ? `app/${source.slice(2)}` : source.slice(1))
      const to = place(file)
      const crosses =
        (from.house === 'contract' && to.house !== 'contract') ||
        (from.house === 'app' && to.house === 'backend') ||
        (from.house === 'backend' && to.house === 'app') ||
        // A type import leaves nothing behind in the program.
        (from.house === 'app' &&
          to.house === 'app' &&
          node.importKind !== 'type' &&
          rank(from.layer) > rank(to.layer) &&
          rank(to.layer) >= 0)
      if (crosses)
        context.report({
          node,
          message: `${from.house}/${from.layer} must not import ${to.house}/${to.layer}`,
        })
    }
    return { ImportDeclaration: check, ExportNamedDeclaration: check, ImportExpression: check }
  },
}
