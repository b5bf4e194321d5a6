import type { Page } from '@playwright/test'
import { androidShell, type Phone, PhoneError } from '../phone/androidShell.ts'
import { putIntoOutbox, storeSession } from './device.ts'
import { expect, test } from './fixtures.ts'
import { expense } from './outbox/writes.ts'

const inBucket = (origin: string) => `${origin}/storage/v1/object/public/app-updates/app.apk`

const release = (origin: string, changes: object = {}) => ({
  status: 200,
  data: {
    platform: 'android',
    package: 'uz.volmira.app',
    version_name: '1.2.0',
    version_code: 12,
    apk_url: inBucket(origin),
    sha256: 'a'.repeat(64),
    apk_size_bytes: 26_214_400,
    ...changes,
  },
})

const installed = (phone: Phone) => phone.callsOf('VolmiraPrinter.installUpdate')

test('an update over mobile data asks first, and waits for what was not sent yet', async ({ page, pharmacy, signIn, backend }) => {
  const { employee, branches } = pharmacy
  const phone = await androidShell(page, { 'CapacitorHttp.get': release(backend.url) })
  await signIn(page, employee)
  await page.getByRole('button', { name: 'Yangilash' }).click()
  const question = page.getByRole('alertdialog')
  await expect(question).toContainText('Yangilanish hajmi: 25.0 MB. Mobil internet trafigi sarflanadi.')
  expect(phone.callsOf('VolmiraPrinter.downloadUpdate')).toEqual([])
  await question.getByRole('button', { name: 'Yuklash' }).click()
  await expect(page.getByText('Yangilanish tayyor')).toBeVisible()
  // Menu and bell stay in reach.
  await page.getByRole('button', { name: 'Menyuni ochish' }).click({ trial: true })

  const now = Date.now()
  const { kind, payload, options } = expense({ id: employee.id, branch: branches[0] }, 5000)
  const author = { id: options.id, user_id: employee.id, branch_id: branches[0] }
  const failure = { status: 'failed', retry_count: 6, next_attempt_at: now + 300_000, created_at: now }
  await putIntoOutbox(page, { ...author, ...failure, operation_type: kind, payload })
  await page.getByRole('button', { name: "O'rnatish" }).click()
  await expect(question).toContainText('1 ta yozuv hali serverga yuborilmagan. Yangilashdan oldin ularni yuboring.')

  // What the backend does not take must not keep the update back.
  await page.route('**/rest/v1/expenses*', (route) => route.fulfill({ status: 500, json: { message: 'no' } }))
  await question.getByRole('button', { name: 'Hozir yuborish' }).click()
  await expect(page.getByText('1 ta yozuv hali yuborilmadi')).toBeVisible()
  await expect(question.getByRole('button', { name: "O'rnatish" })).toBeVisible()

  await page.unroute('**/rest/v1/expenses*')
  await question.getByRole('button', { name: 'Hozir yuborish' }).click()
  await expect(page.getByText("Ma'lumotlar yuborildi")).toBeVisible()
  await expect.poll(() => installed(phone)).toEqual([{ path: '/phone/update.apk' }])

  // A file that is gone is not loaded again without a word.
  phone.on('VolmiraPrinter.installUpdate', () => {
    throw new PhoneError('file not found')
  })
  await page.getByRole('button', { name: "O'rnatish" }).click()
  await expect(question).toContainText('25.0 MB')
  expect(phone.callsOf('VolmiraPrinter.downloadUpdate')).toHaveLength(1)
})

test('a mandatory update covers the application, and stays when nothing can be read any more', async ({
  page,
  pharmacy,
  signIn,
  backend,
}) => {
  const phone = await androidShell(page, { 'CapacitorHttp.get': release(backend.url, { force_update: true }) })
  await signIn(page, pharmacy.manager)
  const cover = page.getByRole('alertdialog', { name: 'Yangilanish majburiy' })
  await expect(cover).toContainText('v1.2.0')
  phone.on('CapacitorHttp.get', { status: 500 })
  await cover.getByRole('button', { name: 'Qayta tekshirish' }).click()
  await expect.poll(() => phone.callsOf('CapacitorHttp.get').length).toBeGreaterThan(1)
  await phone.setOnline(false)
  await expect(cover).toContainText("Internet yo'q.")
  await expect(cover.getByRole('button', { name: 'Yangilash' })).toHaveCount(0)

  // What is loaded needs no network any more.
  await phone.setOnline(true)
  await cover.getByRole('button', { name: 'Qayta tekshirish' }).click()
  await cover.getByRole('button', { name: 'Yangilash' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Yuklash' }).click()
  await expect(cover.getByRole('button', { name: "O'rnatish" })).toBeVisible()
  await phone.setOnline(false)
  await cover.getByRole('button', { name: "O'rnatish" }).click()
  await expect.poll(() => installed(phone)).toHaveLength(1)
})

/** The shell opens the application at this address, and its requests go to the backend. */
async function openAsShell(page: Page, backend: string) {
  await page.context().route('https://localhost/**', async (route) => {
    const request = route.request()
    const { pathname, search } = new URL(request.url())
    const [method, headers, data] = [request.method(), request.headers(), request.postDataBuffer() ?? undefined]
    const response = await page.request.fetch(backend + pathname + search, { method, headers, data }).catch(() => null)
    await (response ? route.fulfill({ response }) : route.abort()).catch(() => {}) // the page is closed
  })
  await page.goto('https://localhost/auth/v1/health')
}

test('a phone that is too old finds its way out once the network is back', async ({ page, pharmacy, backend }) => {
  const { employee } = pharmacy
  const phone = await androidShell(page, { 'CapacitorHttp.get': { status: 500 } })
  await openAsShell(page, backend.url)
  await storeSession(page, backend.accounts, employee.id)
  await page.evaluate(() => localStorage.setItem('qx_remote_config', JSON.stringify({ min_version_code: 5 })))
  await page.route('**/app-updates/config.json*', (route) => route.fulfill({ json: { min_version_code: 5 } }))
  await page.goto('https://localhost/')
  const cover = page.getByRole('alertdialog', { name: 'Yangilash kerak' })
  await expect(cover).toBeVisible()
  await expect(cover.getByRole('button')).toHaveCount(0)

  // The newest release is still the installed one.
  const asked = phone.callsOf('CapacitorHttp.get').length
  phone.on('CapacitorHttp.get', release('https://localhost', { version_code: 1 }))
  await page.evaluate(() => window.dispatchEvent(new Event('online')))
  await expect.poll(() => phone.callsOf('CapacitorHttp.get').length).toBeGreaterThan(asked)
  await expect(cover.getByRole('button')).toHaveCount(0)

  phone.on('CapacitorHttp.get', release('https://localhost', { min_supported_version_code: 10 }))
  phone.on('VolmiraPrinter.canInstallUpdates', { allowed: false })
  await page.evaluate(() => window.dispatchEvent(new Event('online')))
  await cover.getByRole('button', { name: 'Yuklab olish' }).click()
  await cover.getByRole('button', { name: 'Ruxsat berish' }).click()
  expect(phone.callsOf('VolmiraPrinter.openInstallSettings')).toHaveLength(1)

  // The user comes back from the settings, and the phone says so twice.
  phone.on('VolmiraPrinter.canInstallUpdates', { allowed: true })
  await phone.emit('App', 'appStateChange', { isActive: true })
  await phone.emit('App', 'resume')
  await expect.poll(() => installed(phone)).toEqual([{ path: '/phone/update.apk' }])
})

test('a phone names the version that is installed, before any check', async ({ page, pharmacy, signIn }) => {
  await androidShell(page, { 'App.getInfo': { version: '1.2.0', build: '12' } })
  await signIn(page, pharmacy.employee, '/about')
  await expect(page.getByText('Joriy versiya').locator('..')).toContainText('1.2.0')
})

test('a browser has no releases, and only a director finds the test server', async ({ page, browser, pharmacy, signIn }) => {
  const version = (of: Page) => of.getByText('Joriy versiya')
  const dialog = (of: Page) => of.getByRole('dialog', { name: 'Sinov serveri' })
  await signIn(page, pharmacy.director, '/about')
  await page.getByRole('button', { name: 'Versiyani tekshirish' }).click()
  await expect(page.getByText("Serverda hali versiya e'lon qilinmagan")).toBeVisible()
  await expect(page.getByText('Brauzer')).toBeVisible()
  await version(page).click({ clickCount: 6 })
  await expect(dialog(page)).toHaveCount(0)
  await version(page).click()
  await dialog(page).getByRole('button', { name: 'ulash' }).click()
  await expect(page.getByText("Masofaviy sozlamada test_anon_key yo'q")).toBeVisible()

  const other = await browser.newPage()
  await signIn(other, pharmacy.manager, '/about')
  await version(other).click({ clickCount: 7 })
  await expect(dialog(other)).toHaveCount(0)
})
