import { readdirSync, readFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import config from '../../capacitor.config'
import packageJson from '../../package.json' with { type: 'json' }

export type Platform = 'android' | 'ios'

const modules = resolve(import.meta.dirname, '../../node_modules')
const languages = { android: /\.(java|kt)$/, ios: /\.(swift|m)$/ }
const listening = [{ name: 'addListener' }, { name: 'removeListener' }]
const asked = ['removeAllListeners', 'checkPermissions', 'requestPermissions']
const promised = (name: string) => ({ name, rtype: 'promise' })

/**
 * The plugins' methods on a platform, as the native side announces them to the page. They are read from the native
 * sources, so that calling a method that a platform lacks fails here, too.
 */
export function pluginHeaders(platform: Platform) {
  const packages = platform === 'ios' ? config.ios.includePlugins : Object.keys(packageJson.dependencies)
  const sources = packages
    .filter((name) => name.includes('capacitor'))
    .flatMap((name) => readAll(join(modules, name), languages[platform]))
  return sources.flatMap((source) => {
    const name = nameOf(source)
    return name ? { name, methods: [...listening, ...[...asked, ...methodsOf(source)].map(promised)] } : []
  })
}

const nameOf = (source: string) =>
  (/@CapacitorPlugin\(\s*(?:name = )?"(\w+)"/.exec(source) ??
    /let jsName = "(\w+)"/.exec(source) ??
    /CAP_PLUGIN\(\w+, "(\w+)"/.exec(source) ??
    // A plugin without a name of its own has that of its class.
    /@CapacitorPlugin[^]*?public class (\w+)/.exec(source))?.[1]

const methodsOf = (source: string) =>
  [
    ...source.matchAll(
      /@PluginMethod(?:\([^)]*\))?\s+(?:@\w+(?:\([^)]*\))?\s+)*(?:override )?(?:public void|fun) (\w+)\(|(?:CAPPluginMethod|\.init)\(name: "(\w+)"|CAP_PLUGIN_METHOD\((\w+)/g,
    ),
  ].map(([, android, swift, objectiveC]) => (android ?? swift ?? objectiveC)!)

function readAll(folder: string, language: RegExp): string[] {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && language.test(entry.name))
    .map((entry) => readFileSync(join(entry.parentPath, entry.name), 'utf8'))
}
