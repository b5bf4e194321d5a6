import { androidShell, PhoneError } from '../phone/androidShell.ts'
import { expect, test } from './fixtures.ts'

test('a manager connects a printer and tests it; the director sees it', async ({ page, browser, baseURL, pharmacy, signIn }) => {
  const phone = await androidShell(page)
  phone.on('VolmiraPrinter.isEnabled', { available: true, permission: true, enabled: false })
  await signIn(page, pharmacy.manager)
  await page.getByRole('button', { name: 'Menyuni ochish' }).tap()
  const menu = page.getByRole('dialog', { name: 'Menyu' })
  await menu.getByRole('button', { name: 'Sozlamalar' }).tap()
  await menu.getByRole('link', { name: 'Printer' }).tap()
  await expect(page.getByText('Hali printer ulanmagan.')).toBeVisible()

  const search = page.getByRole('button', { name: 'Qurilmalarni qidirish' })
  await search.tap()
  await expect(page.getByText('Qidiruv boshlanmadi — Bluetooth yoqilganini tekshiring')).toBeVisible()

  phone.on('VolmiraPrinter.isEnabled', { available: true, permission: true, enabled: true })
  await search.tap()
  await page.getByRole('button', { name: 'MTP-II' }).tap()
  await expect(page.getByText('Ulandi: MTP-II')).toBeVisible()
  await page.getByRole('button', { name: 'Test chek chop etish' }).tap()
  await expect(page.getByText('Test chek yuborildi ✅')).toBeVisible()
  const printed = atob(phone.callsOf('VolmiraPrinter.printRaw')[0].data)
  expect(printed).toContain('PRINTER TEST\n')
  expect(printed).toContain('MTP-II\n')

  // The next start takes the same printer up by itself.
  phone.printer.connected = false
  await page.reload()
  await expect(page.getByText('MTP-II ulangan')).toBeVisible()

  const directorPage = await (await browser.newContext({ baseURL })).newPage()
  await signIn(directorPage, pharmacy.director, '/printer')
  const row = directorPage.locator('.list-row', { hasText: 'MTP-II · 58 mm' })
  await expect(row).toContainText('Chilonzor · menejer')
})

test('a receipt has the name from the settings, and goes out as a PDF; the phone goes back to where it was', async ({
  page,
  pharmacy,
  signIn,
}) => {
  const phone = await androidShell(page)
  await signIn(page, pharmacy.director, '/settings?tab=receipt')
  await page.getByLabel('Kompaniya nomi').fill('Shifo <b>')
  await page.evaluate(() => window.scrollTo(0, 300))
  await page.getByRole('button', { name: 'HTML test (web)' }).tap()

  const receipt = page.frameLocator('#qx-receipt-overlay iframe')
  await expect(receipt.getByText('Shifo <b>', { exact: true })).toBeVisible()
  const position = await page.evaluate(() => window.scrollY)
  await expect(receipt.getByText('TEST CHEK')).toBeVisible()
  await expect(receipt.getByText("125 000 so'm")).toBeVisible()

  await page.getByRole('button', { name: 'PDF sifatida ulashish' }).tap()
  await expect.poll(() => phone.callsOf('Share.share').length).toBe(1)
  const [[name, data] = ['', '']] = phone.files
  expect(name).toMatch(/-chek_\d{4}-\d\d-\d\d\.pdf$/)
  const [, width] = /\/MediaBox \[0 0 ([\d.]+)/.exec(atob(data)) ?? []
  expect((Number(width) / 72) * 25.4).toBeCloseTo(80)

  await page.goBack()
  await expect(page.locator('#qx-receipt-overlay')).toHaveCount(0)
  await expect(page.getByLabel('Kompaniya nomi')).toHaveValue('Shifo <b>')
  expect(await page.evaluate(() => window.scrollY)).toBe(position)

  // The second of two quick taps does not reach the menu below.
  await page.getByRole('button', { name: 'HTML test (web)' }).tap()
  const back = page.getByRole('button', { name: '← Dasturga qaytish' })
  const { x = 0, y = 0 } = (await back.boundingBox()) ?? {}
  await page.touchscreen.tap(x + 20, y + 20)
  await back.waitFor({ state: 'hidden' })
  await page.touchscreen.tap(x + 20, y + 20)
  await expect(page.getByRole('navigation', { name: 'Pastki menyu' }).locator('[aria-current]')).toHaveCount(0)
})

test('a logo that lies on another server, and did not come at first, is in the next PDF', async ({ page, backend, pharmacy, signIn }) => {
  const phone = await androidShell(page)
  await page.route('**/logo.png', (route) => route.abort())
  await signIn(page, pharmacy.director, `/customer-relations/${pharmacy.branches[0]}/qr`)
  await page.getByRole('button', { name: 'Chop etish' }).tap()
  const heights: number[] = []
  async function share() {
    await page.getByRole('button', { name: 'PDF sifatida ulashish' }).tap()
    await expect.poll(() => phone.files.size).toBe(heights.length + 1)
    heights.push(Number(/\/MediaBox \[0 0 \S+ ([\d.]+)/.exec(atob([...phone.files.values()].at(-1) ?? ''))?.[1]))
  }
  await share()
  const location = `${backend.url.replace('127.0.0.1', 'localhost')}/stamp.png`
  await page.route('**/logo.png', (route) => route.fulfill({ status: 302, headers: { location, 'access-control-allow-origin': '*' } }))
  await share()
  expect(heights[1]).toBeGreaterThan(heights[0] ?? 0)
})

test('a browser prints the receipt in a window, or without one where they are blocked', async ({ page, pharmacy, signIn }) => {
  await page.context().addInitScript(() => {
    window.print = () => localStorage.setItem('printed', document.title)
  })
  await signIn(page, pharmacy.director, '/settings?tab=receipt')
  const opening = page.waitForEvent('popup')
  await page.getByRole('button', { name: 'HTML test (web)' }).tap()
  const receipt = await opening
  await expect(receipt.getByText('Test Mijoz')).toBeVisible()
  await receipt.waitForEvent('close')
  const takePrinted = () => page.evaluate(() => [localStorage.getItem('printed'), localStorage.removeItem('printed')][0])
  expect(await takePrinted()).toBe('Kvitansiya')

  await page.evaluate(() => {
    window.open = () => null
  })
  await page.getByRole('button', { name: 'HTML test (web)' }).tap()
  await expect.poll(takePrinted).toBe('Kvitansiya')
})

test('a search may fail for reasons of the phone', async ({ page, pharmacy, signIn }) => {
  await androidShell(page, {
    'VolmiraPrinter.startScan': () => {
      throw new PhoneError('Permission denied')
    },
  })
  await signIn(page, pharmacy.director, '/settings?tab=receipt')
  await page.getByRole('button', { name: 'Qurilmalarni qidirish' }).tap()
  await expect(page.getByText('Bluetooth ruxsati berilmagan')).toBeVisible()
})
