import { fileURLToPath } from 'node:url'
import packageJson from './package.json' with { type: 'json' }
import vue from '@vitejs/plugin-vue'
import { VantResolver } from '@vant/auto-import-resolver'
import components from 'unplugin-vue-components/vite'
import { defineConfig } from 'vitest/config'

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

export default defineConfig({
  root: here('./app'),
  envDir: here('.'),
  cacheDir: here('./node_modules/.vite'),
  resolve: { alias: { '@contract': here('./contract'), '@': here('./app') } },
  // A template may use any control of the kit; only those that are used end up in the bundle.
  plugins: [vue(), components({ dirs: [], dts: false, resolvers: [VantResolver()] })],
  define: { __APP_VERSION__: JSON.stringify(packageJson.version) },
  build: {
    outDir: process.env.OUT_DIR ?? here('./dist'),
    emptyOutDir: true,
    target: 'es2022',
    reportCompressedSize: false,
    chunkSizeWarningLimit: 1000,
  },
  test: { root: here('.'), include: ['{app,backend,contract}/**/*.test.ts'], env: { TZ: 'Asia/Shanghai' } },
})
