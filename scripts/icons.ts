import { readFile } from 'node:fs/promises'
import type { Plugin } from 'vite'
import { h, type Component } from 'vue'
import { renderToString } from 'vue/server-renderer'

const IMPORT = /import \{([^}]*)\} from '@phosphor-icons\/vue(?:\?([\w&]+))?'/g
const [PREFIX, SUFFIX] = ['\0icons:', '.icons']
const allWeights = ['thin', 'light', 'regular', 'bold', 'fill', 'duotone']

/** The weights in which a template tag may draw its icon. */
function weightsOfTag(tag: string) {
  const [, bound, value] = /\s(:?)weight="([^"]*)"/.exec(tag) ?? []
  if (!value) return ['regular']
  if (!bound) return [value]
  const choice = /^[^?]*\? '(\w+)' : '(\w+)'$/.exec(value.trim())
  return choice ? choice.slice(1) : allWeights
}

/** The icons that a file imports, each with the weights that it needs there. */
export function iconsOf(source: string): Record<string, string[]> {
  const code = source.replaceAll(IMPORT, '')
  const tags = code.match(/<(Ph\w+|component)\s("[^"]*"|[^">])*>/g) ?? []
  const icons: Record<string, string[]> = {}
  for (const [, names, asked] of source.matchAll(IMPORT))
    for (const name of names!.match(/\w+/g) ?? []) {
      const mention = new RegExp(`\\b${name}\\b`)
      const own = tags.filter((tag) => mention.test(tag))
      const isHandedOn = mention.test(own.reduce((rest, tag) => rest.replace(tag, ''), code))
      const elsewhere = isHandedOn ? (asked?.split('&') ?? allWeights) : []
      icons[name] = [...new Set([...own.flatMap(weightsOfTag), ...elsewhere])]
    }
  return icons
}

/** The attributes of an icon's paths in one weight. */
async function pathsOf(name: string, weight: string) {
  const icons = (await import('@phosphor-icons/vue/compact')) as unknown as Record<string, Component>
  if (!icons[name] || !allWeights.includes(weight)) throw new Error(`There is no icon ${name} in ${weight}`)
  const svg = await renderToString(h(icons[name], { weight }))
  return [...svg.matchAll(/<path ([^>]*)>/g)].map(([, attributes]) =>
    Object.fromEntries(
      [...attributes!.matchAll(/([\w-]+)="([^"]*)"/g)].map(([, key, value]) => [key, value]),
    ),
  )
}

/**
 * A Phosphor component contains its icon in six weights, which would make the app large. This plugin replaces each by
 * one with only the weights that the importing file uses in its tags. If the file passes an icon on, in a table or as
 * a prop, it keeps all six, unless the import names the weights: `from '@phosphor-icons/vue?regular&fill'`.
 */
export const icons = (): Plugin => ({
  name: 'icons',
  enforce: 'pre',
  resolveId: {
    filter: { id: /^@phosphor-icons\/vue(\?|$)/ },
    handler: (_source, importer) => importer && PREFIX + importer.replace(/\?.*/, '') + SUFFIX,
  },
  load: {
    filter: { id: new RegExp(`^${PREFIX}`) },
    async handler(id) {
      const file = id.slice(PREFIX.length, -SUFFIX.length)
      this.addWatchFile(file)
      const lines = ["import { icon } from '@/frame/icon'"]
      for (const [name, weights] of Object.entries(iconsOf(await readFile(file, 'utf8')))) {
        const shapes = await Promise.all(weights.map(async (weight) => [weight, await pathsOf(name, weight)]))
        lines.push(`export const ${name} = icon(${JSON.stringify(Object.fromEntries(shapes))})`)
      }
      return lines.join('\n')
    },
  },
})
