import { test as base } from './fixtures.ts'

/** Opens the page of the screen kit, which no build of the application holds. */
export const test = base.extend<{ kitPage: void }>({
  kitPage: [
    async ({ page, kitUrl }, use) => {
      await page.goto(kitUrl)
      await use()
    },
    { auto: true },
  ],
})
