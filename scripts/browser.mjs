import { execFileSync, spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'

/** The Chromium that tests and measurements run in: the one named in CHROMIUM, else an installed one. */
export function findChromium() {
  const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
  const found = names
    .map((name) => spawnSync('which', [name], { encoding: 'utf8' }).stdout.trim())
    .find(Boolean)
  const known = [process.env.CHROMIUM, found, '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome']
  return known.find((path) => path && existsSync(path))
}

/** Installs Chromium, and a font for Chinese, where a package manager can do it. */
export function installChromium() {
  const asRoot = process.getuid?.() === 0 ? [] : ['sudo', '-n']
  const run = (...command) => {
    const [file, ...args] = [...asRoot, ...command]
    execFileSync(file, args, { stdio: 'inherit', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } })
  }
  try {
    run('apt-get', 'update', '-qq')
    run('apt-get', 'install', '-y', '-qq', 'chromium', 'fonts-noto-cjk')
  } catch {
    execFileSync('npx', ['playwright', 'install', 'chromium'], { stdio: 'inherit' })
  }
}

if (process.argv[1]?.endsWith('browser.mjs') && !findChromium()) installChromium()
