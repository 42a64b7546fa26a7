import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build, createServer } from 'vite'
import { Backend } from './backend'
import { keptSecret } from './demoSecret'
import { writePast } from './ledger/books'
import { people } from './seed/people'
import { serve } from './server'
import { listenToTerminal } from './terminal'

/** Starts the app and the demo backend in one process; `--dev` serves the sources and follows every change. */
const port = Number(process.env.PORT ?? 5173)
const host = process.env.HOST ?? '127.0.0.1'
const secret = (process.env.VITE_SIGN_SECRET ??= await keptSecret())
// Push messages come over a socket of this backend.
process.env.VITE_PUSH_URL ??= '/'
process.env.VITE_SERVICE_PHONE ??= '0571-88000000'
const backend = new Backend({ secret, rooms: Number(process.env.ROOMS) || undefined })

async function appToServe() {
  // Vite must not read .env files: the settings of a real backend would make the app talk to that one.
  const envDir = false
  if (process.argv.includes('--dev')) {
    const vite = await createServer({
      envDir,
      server: { middlewareMode: true, hmr: { port: port + 10_000 } },
      appType: 'spa',
    })
    return vite.middlewares
  }
  const outDir = mkdtempSync(join(tmpdir(), 'store-floor-app-'))
  process.on('exit', () => rmSync(outDir, { recursive: true, force: true }))
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => process.exit(0))
  console.log('正在构建 …')
  await build({ envDir, logLevel: 'warn', build: { outDir } })
  return outDir
}

// The owners' home sums up every store's month: without this, the first phone would wait for it.
writePast(backend.world)

const { address } = await serve(backend, { port, host, app: await appToServe() }).catch(
  (error: NodeJS.ErrnoException) => {
    console.error(
      error.code === 'EADDRINUSE' ? `端口 ${port} 已被占用，请换一个：PORT=5200 npm start` : error,
    )
    process.exit(1)
  },
)

console.log(`
  应用地址    ${address}

  演示账号（验证码会显示在这里）
${Object.values(people)
  .map(({ phone, name, says }) => `    ${phone}  ${name}：${says}`)
  .join('\n')}
`)
listenToTerminal(backend)
