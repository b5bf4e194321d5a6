import { expect, test } from './fixtures.ts'

test('the built application opens at any address and reaches its backend', async ({ page, signIn, pharmacy }) => {
  await signIn(page, pharmacy.director)
  await page.goto('/login?from=/sales')
  await expect(page.locator('#root')).not.toBeEmpty()
  const answer = await page.evaluate(async () => {
    const { access_token } = JSON.parse(localStorage.getItem('sb-127-auth-token') ?? '{}')
    const read = await fetch('/rest/v1/branches?select=nom&order=nom', { headers: { authorization: `Bearer ${access_token}` } })
    return read.json()
  })
  expect(answer).toEqual([{ nom: 'Chilonzor' }, { nom: 'Yunusobod' }])
})
