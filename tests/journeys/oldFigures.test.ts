import { expect, test } from './fixtures.ts'

const BACKEND = /\/(rest|functions)\/v1\//

for (const [role, path] of [
  ['director', '/admin'],
  ['director', '/branches'],
  ['manager', '/manager'],
  ['employee', '/dashboard'],
] as const) {
  test(`figures that cannot be renewed say of when they are, for the ${role} at ${path}`, async ({ page, pharmacy, signIn }) => {
    await signIn(page, pharmacy[role], path)
    await expect(page.locator('main [data-unit]').first()).toBeVisible()
    // The phone has "a network", but nobody answers.
    await page.route(BACKEND, (route) => route.abort())
    await page.evaluate(() => window.dispatchEvent(new Event('online')))
    const line = page.getByRole('status').filter({ hasText: /^Raqamlar \d\d\.\d\d \d\d:\d\d holatiga ko'ra/ })
    await expect(line).toBeVisible()

    await page.unroute(BACKEND)
    await line.getByRole('button', { name: 'Qayta urinish' }).tap()
    await expect(line).toHaveCount(0)
  })
}
