import { spawnSync } from 'node:child_process'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { chromium } from '@playwright/test'

// The headless shell comes first: it draws no window, and the tests take half the time in it.
const names = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
]

/** The Chromium for tests and measurements: the one named in CHROMIUM, else an installed one that starts. */
export function findChromium() {
  const folders = (process.env.PATH ?? '').split(delimiter)
  return [
    process.env.CHROMIUM,
    ...names.flatMap((name) => folders.map((folder) => join(folder, name))),
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
    chromium.executablePath(),
  ].find((path) => path && spawnSync(path, ['--version']).status === 0)
}

/**
 * Installs Chromium and a Chinese font from the system's packages; if that fails, the Chromium that Playwright
 * brings.
 */
export function installChromium() {
  const asRoot = process.getuid?.() === 0 ? [] : ['sudo', '-n']
  const playwright = [process.execPath, fileURLToPath(import.meta.resolve('@playwright/test/cli'))]
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  const run = (file, ...args) => spawnSync(file, args, { stdio: 'inherit', env }).status === 0

  run(...asRoot, 'apt-get', 'update', '-qq')
  for (const browser of ['chromium-headless-shell', 'chromium']) {
    run(...asRoot, 'apt-get', 'install', '-y', '-qq', browser, 'fonts-noto-cjk')
    if (findChromium()) return
  }
  run(...asRoot, ...playwright, 'install-deps', 'chromium')
  if (!run(...playwright, 'install', 'chromium')) process.exit(1)
}

if (process.argv[1]?.endsWith('browser.mjs') && !findChromium()) installChromium()
