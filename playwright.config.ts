import { execFileSync } from 'node:child_process'
import { defineConfig, devices } from '@playwright/test'

// The workers read this file too and find the answer in their environment.
process.env.CHROMIUM ??= execFileSync('node', ['tools/chromium.mjs'], { encoding: 'utf8' }).trim()

export default defineConfig({
  testDir: 'tests',
  outputDir: 'test-results',
  globalSetup: './tests/prepare.ts',
  fullyParallel: true,
  // The longest tests start first, so that the others fill the time beside them.
  projects: [
    { name: 'long', grep: /@long/ },
    { name: 'others', grepInvert: /@long/ },
  ],
  workers: Number(process.env.TEST_WORKERS ?? 4),
  reporter: 'list',
  timeout: 30_000,
  expect: { timeout: 10_000 }, // a busy machine is no fault
  retries: process.env.CI ? 1 : 0,
  use: {
    ...devices['Pixel 7'],
    locale: 'uz-UZ',
    timezoneId: 'Asia/Tashkent',
    launchOptions: { executablePath: process.env.CHROMIUM },
    trace: 'on-first-retry',
  },
})
