import { randomBytes } from 'node:crypto'
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'

/** Random, but the same at the next start: a page or a phone that is still open then finds its backend again. */
export async function keptSecret() {
  const file = fileURLToPath(new URL('../.cache/demo-secret', import.meta.url))
  const secret = await readFile(file, 'utf8').catch(() => '')
  if (secret) return secret
  const fresh = randomBytes(16).toString('hex')
  await mkdir(dirname(file), { recursive: true })
  await writeFile(file, fresh, { mode: 0o600 })
  return fresh
}
