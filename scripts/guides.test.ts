import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, it } from 'vitest'

const root = join(import.meta.dirname, '..')
const textOf = (file: string) => readFileSync(join(root, file), 'utf8')
const filesIn = (folder: string) =>
  readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' }).map((name) => join(folder, name))

const guides = [
  ...readdirSync(root).filter((name) => name.endsWith('.md')),
  ...filesIn('docs').filter((name) => name.endsWith('.md')),
]
const sources = [
  ...['app', 'backend', 'contract', 'scripts', 'tests']
    .flatMap(filesIn)
    .filter((name) => /\.(ts|vue|m?js)$/.test(name) && !name.endsWith('guides.test.ts')),
  'package.json',
  '.gitignore',
]
  .map(textOf)
  .join('\n')
const words = new Set(sources.match(/[\w$]+/g))
const wordList = [...words]

const isCommand = (text: string) => /^(npm|npx|node|git) /.test(text)
const scripts = JSON.parse(textOf('package.json')).scripts as Record<string, string>

/** Paths, routes and addresses. `*` stands for the rest of a path. */
const isPathKnown = (path: string) => {
  const whole = path.replace(/[*/]$/, '')
  return existsSync(join(root, whole)) || sources.includes(whole)
}
/** Each name in it, whatever stands between them. `hand*` stands for every name that begins so. */
const areNamesKnown = (text: string) =>
  (text.match(/[A-Za-z_$][\w$]*\*?/g) ?? []).every((name) =>
    name.endsWith('*') ? wordList.some((word) => word.startsWith(name.slice(0, -1))) : words.has(name),
  )

/** What a quoted text names that doesn't exist. Of a command, only its script and its paths are looked for. */
function unknownIn(quoted: string) {
  // A command may begin with settings: `PORT=5200 npm start`.
  const text = quoted.replace(/^(?:[A-Z]+=\S+ )+/, '')
  const [, script] = /^npm (?:run )?(\w+)/.exec(text) ?? []
  if (script && !(script in scripts)) return [script]
  return text.split(/[\s()']+/).filter((part) => {
    if (part.includes('/') || /^[\w.-]+\.(ts|vue|js|json|md)$/.test(part)) return !isPathKnown(part)
    return !isCommand(text) && !areNamesKnown(part)
  })
}

it.each(guides)('%s names only what exists', (guide) => {
  const text = textOf(guide)
  const prose = text.replace(/^ *```[^]*?^ *```/gm, '')
  const quoted = [...prose.matchAll(/`([^`\n]+)`/g)].map(([, inner]) => inner!)
  const examples = [...text.matchAll(/^ *```ts\n([^]*?)^ *```/gm)].flatMap(([, code]) => code!.split('\n'))
  const testRuns = text.match(/^npx .*/gm) ?? []
  expect([...quoted, ...examples, ...testRuns].flatMap(unknownIn)).toEqual([])

  const targets = [...prose.matchAll(/\]\(([^)#:]+)(?:#[^)]*)?\)|src="([^"]+)"/g)].map(
    ([, link, picture]) => (link ?? picture)!,
  )
  expect(targets.filter((target) => !existsSync(join(root, dirname(guide), target)))).toEqual([])
})
