import { gzipSync } from 'node:zlib'
import type { Route } from '@playwright/test'
import { cutNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'
import { follow, waitForCode } from './steps.ts'

test('the built application opens at any address and reaches its backend', async ({ page, signIn, pharmacy }) => {
  await signIn(page, pharmacy.director, '/login?from=/sales')
  await expect(page.locator('#root')).not.toBeEmpty()
  const answer = await page.evaluate(async () => {
    const { access_token } = JSON.parse(localStorage.getItem('sb-127-auth-token') ?? '{}')
    const read = await fetch('/rest/v1/branches?select=nom&order=nom', { headers: { authorization: `Bearer ${access_token}` } })
    return read.json()
  })
  expect(answer).toEqual([{ nom: 'Chilonzor' }, { nom: 'Yunusobod' }])
})

test("a browser may translate the customers' page, and nothing else", async ({ page }) => {
  for (const [path, isTranslated] of [
    ['/login', false],
    ['/client/branch/1', true],
  ] as const) {
    await page.goto(path)
    expect(await page.evaluate(() => document.documentElement.translate)).toBe(isTranslated)
    await expect(page.locator('meta[content=notranslate]')).toHaveCount(isTranslated ? 0 : 1)
  }
})

test('a phone that does not know its user yet asks once who he is', async ({ page, signIn, pharmacy }) => {
  const questions: string[] = []
  page.on('request', (request) => {
    if (/profiles\?select=.*rejection_reason/.test(request.url())) questions.push(request.url())
  })
  await signIn(page, pharmacy.manager)
  await expect(page.getByRole('heading', { name: 'Menejer paneli' })).toBeVisible()
  await expect(page).toHaveURL('/manager')
  expect(questions).toHaveLength(1)
})

test('without a network, missing code costs a message and no more, and comes as soon as it can', async ({ page, signIn, pharmacy }) => {
  const files = /assets\/(AccountSettingsDialog|SalesPage)-/
  await page.route(files, (route) => route.abort())
  await signIn(page, pharmacy.employee)
  await expect(page).toHaveURL('/dashboard')
  await cutNetwork(page)
  const openAccount = async () => {
    await page.getByRole('button', { name: 'Amallar menyusi' }).click()
    await page.getByRole('menuitem', { name: 'Login va parol' }).click()
  }
  await openAccount()
  await expect(page.getByText('Server bilan aloqa yo‘q. Qayta urinib ko‘ring')).toBeVisible()
  await page.getByRole('link', { name: 'Savdo', exact: true }).click()
  // Until then the home stands there, and some of it may have failed too.
  await expect(page.getByRole('main').getByRole('alert').filter({ hasText: 'Sahifa ochilmadi' })).toBeVisible()

  await page.unroute(files)
  await expect(page.getByRole('button', { name: 'Saqlash', exact: true })).toBeVisible()
  await openAccount()
  const account = page.getByRole('dialog', { name: 'Hisob sozlamalari' })
  await expect(account).toBeVisible()
  await page.goBack()
  await expect(account).toBeHidden()
})

test('an application whose first code is gone, or whose styles got lost on the way, comes by itself', async ({ page }) => {
  const signIn = page.getByRole('button', { name: 'Kirish', exact: true })
  const nameOldCode = async (route: Route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: (await response.text()).replace('assets/index-', 'assets/index-old-') })
  }
  await page.route('**/login', nameOldCode, { times: 1 })
  await page.goto('/login')
  await expect(signIn).toBeVisible()

  await page.route(/assets\/style-/, (route) => route.abort(), { times: 1 })
  await page.reload()
  await expect(signIn).toHaveCSS('cursor', 'pointer')
})

test('a page whose code a release has taken away takes nothing from who types above it, and comes afterwards', async ({
  page,
  signIn,
  pharmacy,
}) => {
  const code = /assets\/SalesPage-/
  await page.route(code, (route) => route.fulfill({ status: 404 }))
  await signIn(page, pharmacy.director)
  await page.getByRole('button', { name: 'AI yordamchi' }).click()
  await page.getByLabel('Savol', { exact: true }).fill('Kecha')
  await follow(page, '/sales')
  for (let attempt = 0; attempt < 3; attempt++) await page.waitForRequest(code)
  await expect(page.getByLabel('Savol', { exact: true })).toHaveValue('Kecha')

  page.once('framenavigated', () => page.unroute(code))
  await page.keyboard.press('Escape')
  await expect(page.getByText('Kunlik savdo').first()).toBeVisible()
})

test('who has turned from a page that does not open to another one goes on typing there', async ({ page, signIn, pharmacy }) => {
  await page.route(/assets\/AppAboutPage-/, (route) => route.abort())
  await signIn(page, pharmacy.employee, '/expenses')
  await expect(page.getByLabel("Miqdor (so'm) *")).toBeVisible()
  const question = new Promise<Route>((asked) => page.route('**/auth/v1/health', asked, { times: 1 }))
  await follow(page, '/about')
  const answer = await question
  await follow(page, '/expenses')
  await page.getByLabel("Miqdor (so'm) *").fill('30000')
  await answer.continue()
  await page.waitForTimeout(500)
  await expect(page.getByLabel("Miqdor (so'm) *")).toHaveValue('30,000')
})

test('a page whose code never comes is loaded anew', async ({ page, signIn, pharmacy }) => {
  await page.route(/assets\/SalesPage-/, () => {}, { times: 1 })
  await page.clock.install()
  await signIn(page, pharmacy.employee)
  await page.getByRole('link', { name: 'Savdo', exact: true }).click()
  await waitForCode(page, 180)
  await expect(page.getByRole('button', { name: 'Saqlash', exact: true })).toBeVisible()
})

test.describe('with the code of all pages loaded in idle moments', () => {
  test.use({ warmsUp: true })

  test('a page opens for the first time without a network', async ({ page, context, signIn, pharmacy }) => {
    const code = page.waitForResponse(/assets\/SalesPage-/)
    await signIn(page, pharmacy.employee)
    await (await code).finished()
    await context.setOffline(true)
    await page.getByRole('link', { name: 'Savdo', exact: true }).click()
    await expect(page.getByRole('button', { name: 'Saqlash', exact: true })).toBeVisible()
  })
})

test('the sign-in page waits for little code, however many pages there are', async ({ request }) => {
  const page = await (await request.get('/')).text()
  const scripts = page.match(/\/assets\/[^"]+\.js/g) ?? []
  const sizes = await Promise.all(scripts.map(async (script) => gzipSync(await (await request.get(script)).body()).length))
  expect(sizes.length).toBeGreaterThan(0)
  expect(sizes.reduce((sum, size) => sum + size)).toBeLessThan(190_000)
})
