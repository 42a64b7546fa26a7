import { spawnSync } from 'node:child_process'
import { readFile, writeFile } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { parseArgs } from 'node:util'
import { build, loadEnv } from 'vite'
import { keptSecret } from '../backend/demoSecret'
import packageJson from '../package.json' with { type: 'json' }

/** Builds the app for phones, and copies it into the Android and the iOS project. */
const root = fileURLToPath(new URL('..', import.meta.url))
const { env } = process
const { mode } = parseArgs({ options: { mode: { type: 'string', default: 'production' } } }).values

// An `http:` address means the demo backend in the local network. The settings of a real backend, which may be in an
// .env file, must not be mixed in.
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
// Android and iOS accept an update only if its build number is higher.
const [major = 0, minor = 0, patch = 0] = version.split('.').map(Number)
const buildNumber = major * 1_000_000 + minor * 1000 + patch
await rewrite('android/app/build.gradle', {
  'versionCode ': buildNumber,
  'versionName ': `"${version}"`,
})
await rewrite('ios/App/App.xcodeproj/project.pbxproj', {
  'CURRENT_PROJECT_VERSION = ': buildNumber,
  'MARKETING_VERSION = ': version,
  // On an iPhone, the chat app returns to this app by a URL scheme, which is this app's id there.
  'CHAT_APP_SCHEME = ': env.VITE_CHAT_APP_ID || 'com.brevik.tallora',
})

// Only this command needs these packages, and a newer version of Node than the rest of the project.
const packages = [
  'node@22',
  `@capacitor/cli@${packageJson.dependencies['@capacitor/core']}`,
  'patch-package@8.0.1',
]
const command = ['-y', ...packages.flatMap((name) => ['-p', name]), '-c', 'patch-package && cap sync']
const { status } = spawnSync('npx', command, {
  cwd: root,
  stdio: 'inherit',
  shell: process.platform === 'win32',
})
process.exit(status ?? 1)

/** In a file, replaces what follows each of these names, up to the end of the line. */
async function rewrite(path: string, values: Record<string, string | number>) {
  const file = `${root}/${path}`
  let text = await readFile(file, 'utf8')
  for (const [name, value] of Object.entries(values))
    text = text.replace(new RegExp(`(${name})[^;\n]*`, 'g'), (_, found: string) => found + value)
  await writeFile(file, text)
}
