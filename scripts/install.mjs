import { spawnSync } from 'node:child_process'
import { existsSync, lstatSync, statSync } from 'node:fs'

/**
 * Installs the packages if they are missing or older than `package-lock.json`. A linked `node_modules` belongs to another
 * checkout, and `npm ci` would empty it there.
 */
const installed = 'node_modules/.package-lock.json'
const isLinked = lstatSync('node_modules', { throwIfNoEntry: false })?.isSymbolicLink()
const isOld = () =>
  !existsSync(installed) || statSync(installed).mtimeMs < statSync('package-lock.json').mtimeMs
if (!isLinked && isOld()) {
  const { status } = spawnSync('npm', ['ci', '--include=dev', '--no-audit', '--no-fund'], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
  if (status !== 0) process.exit(status ?? 1)
}
