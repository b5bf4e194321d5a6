import { execFileSync } from 'node:child_process'
import { availableParallelism } from 'node:os'
import { defineConfig, devices } from '@playwright/test'

// The workers read this file too and find the answer in their environment.
process.env.CHROMIUM ??= execFileSync('node', ['tools/chromium.mjs'], { encoding: 'utf8' }).trim()

export default defineConfig({
  testDir: 'tests',
  outputDir: 'test-results',
  globalSetup: './tests/prepare.ts',
  fullyParallel: true,
  workers: Number(process.env.TEST_WORKERS ?? availableParallelism()), // page, backend and test of one worker wait for each other
  reporter: 'list',
  timeout: 90_000,
  expect: { timeout: 30_000 }, // a busy machine is no fault
  retries: 1, // a message is gone after four seconds, which a busy machine may spend between two looks at the page
  use: {
    ...devices['Pixel 7'],
    locale: 'uz-UZ',
    extraHTTPHeaders: { 'accept-encoding': 'identity' }, // each worker would compress the whole application for itself
    timezoneId: 'Asia/Tashkent',
    deviceScaleFactor: 1, // a seventh of the phone's pixels to draw
    contextOptions: { reducedMotion: 'reduce' }, // nor what moves
    launchOptions: {
      executablePath: process.env.CHROMIUM,
      // For all: a test with options of its own costs a browser and a backend of its own.
      // No page lives long enough to earn back what the optimising compilers cost.
      args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream', '--js-flags=--no-opt --no-maglev'],
    },
    trace: 'on-first-retry',
  },
})
