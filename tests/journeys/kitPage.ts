import { test as base } from '@playwright/test'
import { preview } from 'vite'
import { buildPage } from './buildPage.ts'

/** Opens the page of the screen kit, which no build of the application holds. */
export const test = base.extend<{ kitPage: void }, { kitUrl: string }>({
  kitUrl: [
    async ({}, use) => {
      const outDir = await buildPage('kit.html')
      const server = await preview({ build: { outDir }, preview: { host: '127.0.0.1', port: 0 } })
      await use(`${server.resolvedUrls?.local[0]}kit.html`)
      await server.close()
    },
    { scope: 'worker', timeout: 60_000 },
  ],
  kitPage: [
    async ({ page, kitUrl }, use) => {
      await page.goto(kitUrl)
      await use()
    },
    { auto: true },
  ],
})
