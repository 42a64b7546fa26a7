import { spawnSync } from 'node:child_process'
import { readFile, writeFile } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { parseArgs } from 'node:util'
import { build, loadEnv } from 'vite'
import { keptSecret } from '../backend/demoSecret'
import packageJson from '../package.json' with { type: 'json' }

/** Builds the app for phones, and fills the Android and the iOS project with it. */
const root = fileURLToPath(new URL('..', import.meta.url))
const { env } = process
const { mode } = parseArgs({ options: { mode: { type: 'string', default: 'production' } } }).values

// The demo lies in one's own network. A file with the settings of a real backend would lead the app away from it.
const isDemo = env.VITE_API_URL?.startsWith('http:')
if (isDemo) {
  env.VITE_SIGN_SECRET ??= await keptSecret()
  env.VITE_PUSH_URL ??= '/'
} else Object.assign(env, loadEnv(mode, root))

if (!/^https?:\/\/./.test(env.VITE_API_URL ?? '')) {
  console.error('VITE_API_URL 未设置：手机应用需要后端地址，例如 VITE_API_URL=https://… npm run phone')
  process.exit(1)
}

await build({
  mode,
  configFile: `${root}/vite.config.ts`,
  envDir: isDemo ? false : undefined,
  logLevel: 'warn',
  build: { outDir: `${root}/.cache/phone` },
})

const { version } = packageJson
// Both phones take an update only when its number has risen.
const [major = 0, minor = 0, patch = 0] = version.split('.').map(Number)
const buildNumber = major * 1_000_000 + minor * 1000 + patch
await rewrite('android/app/build.gradle', {
  'versionCode ': buildNumber,
  'versionName ': `"${version}"`,
})
await rewrite('ios/App/App.xcodeproj/project.pbxproj', {
  'CURRENT_PROJECT_VERSION = ': buildNumber,
  'MARKETING_VERSION = ': version,
  // The chat app returns to this one by its id there.
  'CHAT_APP_SCHEME = ': env.VITE_CHAT_APP_ID || 'com.brevik.tallora',
})

// Capacitor's command needs a newer Node than the rest.
const { status } = spawnSync('npx', ['-y', '-p', 'node@22', '-c', 'cap sync'], {
  cwd: root,
  stdio: 'inherit',
  shell: process.platform === 'win32',
})
process.exit(status ?? 1)

/** Replaces what stands behind each of these names, up to the end of its line. */
async function rewrite(path: string, values: Record<string, string | number>) {
  const file = `${root}/${path}`
  let text = await readFile(file, 'utf8')
  for (const [name, value] of Object.entries(values))
    text = text.replace(new RegExp(`(${name})[^;\n]*`, 'g'), (_, found: string) => found + value)
  await writeFile(file, text)
}
