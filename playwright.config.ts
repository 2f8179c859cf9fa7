import { defineConfig } from '@playwright/test'
import { browserLaunchOptions } from './tools/findBrowser'

export default defineConfig({
  testMatch: '{apps,shared}/**/*.browser.ts',
  outputDir: '.cache/browser-tests',
  fullyParallel: true,
  forbidOnly: Boolean(process.env.CI),
  globalSetup: './tools/browserSetup.ts',
  // A busy machine is slow, not wrong.
  timeout: 300_000,
  expect: { timeout: 15_000 },
  use: {
    launchOptions: browserLaunchOptions(),
    locale: 'zh-CN',
    // A covered button would otherwise hold its test until the very end, and nothing would say which one it was.
    actionTimeout: 30_000,
  },
})
