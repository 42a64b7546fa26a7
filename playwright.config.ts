import { defineConfig } from '@playwright/test'
import { findChromium } from './scripts/browser.mjs'

// The stores of the demo world live in this time zone, the test's phones too.
process.env.TZ = 'Asia/Shanghai'

export default defineConfig({
  testDir: 'tests',
  outputDir: '.cache/tests',
  globalSetup: './tests/support/buildApp.ts',
  fullyParallel: true,
  forbidOnly: !!process.env.CI,
  // On an unknown machine one more try tells a fault from a race within the test; the report names those as flaky.
  retries: process.env.CI ? 1 : 0,
  // Against a test that hangs. The longest takes some ten seconds, and a busy machine is many times slower.
  timeout: 90_000,
  // As long as a tap may take: what a slow machine needs to draw isn't a fault.
  expect: { timeout: 15_000 },
  reporter: [['list']],
  use: {
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    hasTouch: true,
    isMobile: true,
    actionTimeout: 15_000,
    locale: 'zh-CN',
    timezoneId: process.env.TZ,
    launchOptions: { executablePath: findChromium() },
    screenshot: 'only-on-failure',
  },
})
