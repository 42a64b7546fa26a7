import { randomBytes } from 'node:crypto'
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'

/**
 * Returns a random secret that is kept in a file. After a restart, pages and phones that are still open can go on
 * signing their requests with it.
 */
export async function keptSecret() {
  const file = fileURLToPath(new URL('../.cache/demo-secret', import.meta.url))
  const secret = await readFile(file, 'utf8').catch(() => '')
  if (secret) return secret
  const fresh = randomBytes(16).toString('hex')
  await mkdir(dirname(file), { recursive: true })
  await writeFile(file, fresh, { mode: 0o600 })
  return fresh
}
