import { fileURLToPath } from 'node:url'
import packageJson from './package.json' with { type: 'json' }
import vue from '@vitejs/plugin-vue'
import { VantResolver } from '@vant/auto-import-resolver'
import components from 'unplugin-vue-components/vite'
import { defineConfig } from 'vitest/config'
import { icons } from './scripts/icons.ts'

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/**
 * Left alone, the bundler makes a file of every piece that two pages share, and the workbench needs a hundred. Each of
 * these takes what it names and all that this imports, unless one before it has. A page's own code stays its own file.
 */
const bundles = [
  { name: 'index', tags: ['$initial' as const] },
  { name: 'login', test: /pages\/login\/login\.vue/ },
  { name: 'initPage', test: /pages\/initPage\.vue/ },
  { name: 'workbench', test: /(pages\/studio|MsgPopup)\.vue/ },
  // Large, and only stock taking draws one.
  { name: 'barcode', test: /BarcodeBlock\.vue/ },
  { name: 'shared', minShareCount: 2 },
]

export default defineConfig({
  root: here('./app'),
  envDir: here('.'),
  cacheDir: here('./node_modules/.vite'),
  resolve: { alias: { '@contract': here('./contract'), '@': here('./app') } },
  // A template may use any control of the kit; only those that are used end up in the bundle.
  plugins: [icons(), vue(), components({ dirs: [], dts: false, resolvers: [VantResolver()] })],
  define: { __APP_VERSION__: JSON.stringify(packageJson.version) },
  build: {
    outDir: process.env.OUT_DIR ?? here('./dist'),
    emptyOutDir: true,
    // What the phones' shells let in: see `minWebViewVersion` in capacitor.config.ts, and the iOS project.
    target: ['chrome92', 'safari16'],
    reportCompressedSize: false,
    chunkSizeWarningLimit: 1000,
    rolldownOptions: { checks: { bundlerTimings: false }, output: { codeSplitting: { groups: bundles } } },
  },
  test: {
    root: here('.'),
    include: ['{app,backend,contract,scripts}/**/*.test.ts'],
    env: { TZ: 'Asia/Shanghai' },
    // Against a test that hangs. The longest takes a few seconds, and a busy machine is many times slower.
    testTimeout: 60_000,
  },
})
