import type { Page, Route } from '@playwright/test'
import { testPassword } from '../../local-backend/testPeople.ts'
import { countStored, cutNetwork, expireToken, putIntoOutbox } from './device.ts'
import { expect, test } from './fixtures.ts'
import { fillSignIn, tapSignOut } from './steps.ts'

async function typeSignIn(page: Page, code: string, login: string, password = testPassword) {
  await page.goto('/login')
  await fillSignIn(page, code, login, password)
}

async function loseAnswer(route: Route) {
  await route.fetch()
  await route.abort()
}

const stored = (page: Page, key: string) => page.evaluate((name) => JSON.parse(localStorage.getItem(name) ?? 'null'), key)

test('a manager signs in, and finds his home again without a network', async ({ page, pharmacy: { id, code } }) => {
  await page.goto('/login')
  await expect(page.getByText('Dorixona boshqaruv tizimiga kirish')).toBeVisible()

  await page.getByLabel('Dorixona ID').fill(code.slice(0, 5))
  await page.getByLabel('Login').fill(' Menejer ')
  await page.getByLabel('Parol', { exact: true }).fill('boshqa')
  await page.getByRole('button', { name: 'Eslab qolish' }).click()
  const submit = page.getByRole('button', { name: 'Kirish' })
  await submit.click()
  await expect(page.getByText("Dorixona ID 6 xonali raqam (ro'yxatdan o'tganda berilgan)")).toBeVisible()
  await expect(page.getByRole('textbox', { name: 'Dorixona ID' })).toBeFocused()

  await page.getByLabel('Dorixona ID').fill(code)
  await expect(page.getByLabel('Dorixona ID')).toHaveValue(`${code.slice(0, 3)} ${code.slice(3)}`)
  await submit.click()
  await expect(page.getByText("Dorixona ID, login yoki parol noto'g'ri")).toBeVisible()
  await expect(page.getByLabel('Parol', { exact: true })).toBeFocused()
  expect(await stored(page, 'vl_remember_login')).toBeNull()

  await page.getByLabel('Parol', { exact: true }).fill(testPassword)
  await submit.click()
  await expect(page).toHaveURL('/manager')
  expect(await stored(page, 'vl_remember_login')).toEqual({ code, login: 'menejer' })
  expect(await stored(page, 'vl_pharmacy')).toEqual({ id, name: 'Shifo', code, director: expect.stringMatching(/^direktor /) })

  await expect.poll(() => stored(page, 'qx:profile:v1')).toMatchObject({ role: 'menejer' })
  await expireToken(page)
  await cutNetwork(page)
  await page.goto('/')
  await expect(page).toHaveURL('/manager')
  await expect(page.getByRole('button', { name: 'Amallar menyusi' })).toBeVisible()
  await page.waitForTimeout(2000) // by now the client has said that it cannot renew the session, and nothing may come of it
  await expect(page).toHaveURL('/manager')
})

test('a new pharmacy registers and signs in with its ID', async ({ page, browser, baseURL }) => {
  await page.goto('/register')
  const submit = page.getByRole('button', { name: "Ro'yxatdan o'tish" })
  await submit.click()
  await expect(page.getByLabel('Dorixona nomi')).toBeFocused()
  await page.getByLabel('Dorixona nomi').fill('Shifo')
  await page.getByLabel('STIR (INN)').fill('3051234567')
  await page.getByLabel('Telefon').pressSequentially('901234567')
  for (const key of ['ArrowLeft', 'ArrowLeft', 'ArrowLeft', 'Backspace', '9']) await page.getByLabel('Telefon').press(key)
  await expect(page.getByLabel('Telefon')).toHaveValue('+998 90 123 49 67')
  await page.getByLabel('Direktor (F.I.Sh.)').fill('Aziza Karimova')
  await page.getByLabel('Direktor logini').pressSequentially('Aziza 1')
  await page.getByLabel('Parol', { exact: true }).fill('Maxfiy-2026')
  await page.getByLabel('Parolni takrorlang').fill('Maxfiy-2026')
  await submit.click()
  await expect(page.getByText('Foydalanish shartlariga rozilikni belgilang')).toBeVisible()
  await page.getByRole('checkbox').check()
  await page.route('**/volmira-register', loseAnswer, { times: 1 })
  await submit.click()
  await expect(page.getByText("Ro'yxatdan o'tishda xatolik")).toBeVisible()
  await submit.click()

  await expect(page.getByText("Dorixona ro'yxatdan o'tdi!")).toBeVisible()
  const code = (await page.getByText(/^\d{3} \d{3}$/).innerText()).replace(' ', '')
  await page.getByRole('button', { name: 'Boshlash' }).click()
  await expect(page).toHaveURL('/admin')

  const other = await browser.newPage({ baseURL })
  await typeSignIn(other, code, 'aziza1', 'Maxfiy-2026')
  await expect(other).toHaveURL('/admin')
  await other.close()

  await page.goto('/sales-history')
  await page.getByRole('link', { name: 'Filial qo‘shish' }).click() // no sale without one
  await expect(page.getByRole('dialog').getByLabel('Nomi')).toBeVisible()
})

async function openAccount(page: Page) {
  await page.getByRole('button', { name: 'Amallar menyusi' }).click()
  await page.getByRole('menuitem', { name: 'Login va parol' }).click()
}

test('a user changes his login and his password', async ({ page, browser, baseURL, pharmacy: { code } }) => {
  await page.goto('/login')
  await page.getByRole('button', { name: 'Eslab qolish' }).click()
  await fillSignIn(page, code, 'xodim')
  await expect(page).toHaveURL('/dashboard')
  const other = await browser.newPage({ baseURL })
  await typeSignIn(other, code, 'xodim')
  await expect(other).toHaveURL('/dashboard')

  await openAccount(page)
  const login = page.getByLabel('Login', { exact: true })
  await expect(login).toHaveValue('xodim')
  await login.fill('menejer')
  await page.getByRole('button', { name: 'Loginni saqlash' }).click()
  await expect(page.getByText('Bu login allaqachon band')).toBeVisible()
  await login.fill('Kassa_1')
  await page.route(/profiles\?.*select=id$/, loseAnswer, { times: 1 })
  await page.getByRole('button', { name: 'Loginni saqlash' }).click()
  await expect(page.getByText('Loginni saqlashda xatolik')).toBeVisible()
  await page.getByRole('button', { name: 'Loginni saqlash' }).click()
  await expect(page.getByText('Endi "kassa_1" bilan kirasiz')).toBeVisible()
  await expect(page.getByText('Bu login allaqachon band')).toBeHidden()
  expect(await stored(page, 'vl_remember_login')).toEqual({ code, login: 'kassa_1' })

  await page.getByRole('button', { name: 'Kuchli parol yaratish' }).click()
  const password = await page.getByLabel('Yangi parol').inputValue()
  await page.getByLabel('Parolni takrorlang').fill(password)
  await page.getByRole('button', { name: 'Parolni yangilash' }).click()
  await expect(page.getByText('Parol yangilandi ✅')).toBeVisible()

  await expireToken(other)
  await other.reload()
  await expect(other).toHaveURL('/login')
  await typeSignIn(other, code, 'kassa_1')
  await expect(other.getByText("Dorixona ID, login yoki parol noto'g'ri")).toBeVisible()
  await typeSignIn(other, code, 'kassa_1', password)
  await expect(other).toHaveURL('/dashboard')
  await other.close()
})

test('maintenance covers the open application and lifts by itself', async ({ page }) => {
  let maintenance = { enabled: false, message: 'Bazani yangilayapmiz', until: '2026-10-01T13:30:00Z' }
  await page.route('**/app-updates/config.json*', (route) => route.fulfill({ json: { maintenance } }))
  const comeBack = () => page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await page.goto('/login')
  await expect(page.getByLabel('Login')).toBeVisible()

  maintenance = { ...maintenance, enabled: true }
  await comeBack()
  await expect(page.getByRole('alertdialog', { name: 'Texnik ishlar' })).toContainText(
    'Bazani yangilayapmizTaxminiy tugash: 01.10.2026, 18:30',
  )
  maintenance = { ...maintenance, enabled: false }
  await comeBack()
  await expect(page.getByRole('alertdialog')).toBeHidden()
})

/** What the outbox and the saved cache of the device hold. */
const countOfflineData = async (page: Page) => [await countStored(page, 'offline_queue'), await countStored(page, 'offline_snapshots')]

/** A sale that cannot be sent for now. */
const stuckSale = { id: 'sale', operation_type: 'CREATE_SALE', status: 'pending', payload: {}, created_at: 1, next_attempt_at: 1 }

for (const network of ['with', 'without']) {
  test(`signing out ${network} a network leaves nothing of the user`, async ({ page, pharmacy: { code, director } }) => {
    await typeSignIn(page, code, 'direktor')
    await expect(page).toHaveURL('/admin')
    await expect.poll(() => countOfflineData(page)).toEqual([0, 1])
    await page.evaluate((id) => localStorage.setItem(`form_draft_${id}_expense`, '{}'), director.id)
    await putIntoOutbox(page, stuckSale)
    if (network === 'without') await cutNetwork(page)

    const signOut = page.getByRole('button', { name: 'Chiqish' })
    await page.getByRole('button', { name: 'Menyuni ochish' }).click()
    await signOut.click()
    await expect(page.getByRole('dialog', { name: '1 ta yozuv hali yuborilmadi' })).toBeVisible()
    await page.getByRole('button', { name: 'Hisobda qolish' }).click()
    await expect(page).toHaveURL('/admin')
    expect(await countOfflineData(page)).toEqual([1, 1])

    await signOut.click()
    await page.getByRole('button', { name: "O'chirib, chiqish" }).click()
    await expect(page).toHaveURL('/login')
    expect(await countOfflineData(page)).toEqual([0, 0])
    const keys = await page.evaluate(() => Object.keys(localStorage).filter((key) => /^(sb-|form_draft_|qx:profile)/.test(key)))
    expect(keys).toEqual([])
    await page.reload()
    await expect(page.getByLabel('Dorixona ID')).toHaveValue(`${code.slice(0, 3)} ${code.slice(3)}`)
  })
}

test('a sign-out that is answered late ends this session on every page, and not the next one', async ({ page, pharmacy: { code } }) => {
  let answer = () => Promise.resolve()
  await page.route('**/auth/v1/logout*', (route) => {
    answer = () => route.fulfill({ status: 204 })
  })
  await page.goto('/login')
  await page.getByRole('button', { name: 'Eslab qolish' }).click()
  await fillSignIn(page, code, 'xodim')
  await expect(page).toHaveURL('/dashboard')
  const other = await page.context().newPage()
  await other.goto('/')
  await expect(other).toHaveURL('/dashboard')

  await tapSignOut(page)
  await expect(other).toHaveURL('/login')
  await fillSignIn(page, code, 'menejer')
  await expect(page).toHaveURL('/manager')
  await answer()
  await page.reload()
  await expect(page).toHaveURL('/manager')
})

test('a session of the backend that an earlier version used leads to the sign-in', async ({ page }) => {
  await page.goto('/auth/v1/health')
  await page.evaluate(() => localStorage.setItem('sb-former-auth-token', JSON.stringify({ user: { id: 'ali' } })))
  await page.goto('/')
  await expect(page).toHaveURL('/login')
})
