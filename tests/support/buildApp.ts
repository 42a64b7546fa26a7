import { randomBytes } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'vite'

/** Builds the app once for all tests; their backends share its signing secret. */
export default async function buildApp() {
  process.env.VITE_SIGN_SECRET = randomBytes(16).toString('hex')
  process.env.VITE_PUSH_URL = '/'
  process.env.VITE_SERVICE_PHONE = '0571-88000000'
  const outDir = (process.env.APP_DIR = mkdtempSync(join(tmpdir(), 'store-floor-tests-')))
  await build({ mode: 'test', envDir: false, logLevel: 'warn', build: { outDir } })
  return () => rmSync(outDir, { recursive: true, force: true })
}
