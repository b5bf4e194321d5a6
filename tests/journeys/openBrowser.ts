import { execFileSync } from 'node:child_process'
import { type Browser, chromium } from '@playwright/test'

/** For what measures the application outside the tests. */
export const openBrowser = (): Promise<Browser> =>
  chromium.launch({ executablePath: execFileSync('node', ['tools/chromium.mjs'], { encoding: 'utf8' }).trim() })
