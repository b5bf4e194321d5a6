import type { Page } from '@playwright/test'
import { founders } from '../../local-backend/testDatabase.ts'
import { cutNetwork, loseAnswer, restoreNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'
import { choose, chooseFromMenu, fillSignIn, press, pressInRow } from './steps.ts'

/** Of the list of accounts. */
const rowOf = (page: Page, name: string) =>
  page.getByRole('listitem').filter({ hasText: name, has: page.getByRole('button', { name: 'Amallar' }) })

async function fillNewAccount(page: Page) {
  await press(page, "Qo'shish")
  const form = page.getByRole('dialog')
  await form.getByLabel('Ism').fill('Sardor Aliyev')
  await form.getByLabel('Login').fill('Sardor_01')
  await form.getByRole('textbox', { name: 'Parol' }).fill('kassa1')
  await choose(page, 'Filial', 'Chilonzor')
  await form.getByLabel('Baza maosh').fill('3000000')
}

test('a director gives somebody an account, and he signs in', async ({ page, browser, baseURL, pharmacy, signIn }) => {
  await signIn(page, pharmacy.director, '/users')
  await fillNewAccount(page)
  await expect(page.getByText("Login bo'sh ✓")).toBeVisible()
  await press(page, "Foydalanuvchi qo'shish")
  await expect(page.getByText('Sardor Aliyev — login: sardor_01')).toBeVisible()
  await expect(rowOf(page, 'Sardor Aliyev')).toContainText(/Baza maosh3.000.000/)

  const phone = await browser.newPage({ baseURL })
  await phone.goto('/login')
  await fillSignIn(phone, pharmacy.code, 'sardor_01', 'kassa1')
  await expect(phone).toHaveURL(/\/dashboard$/)
  await phone.close()

  await fillNewAccount(page)
  await expect(page.getByText('Bu login band — boshqasini tanlang')).toBeVisible()
  await expect(page.getByRole('button', { name: "Foydalanuvchi qo'shish" })).toBeDisabled()
})

test('an account whose answer got lost is not made twice', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.director, '/users')
  await loseAnswer(page, 'create-user')
  await fillNewAccount(page)
  await expect(page.getByText("Login bo'sh ✓")).toBeVisible()
  await press(page, "Foydalanuvchi qo'shish")
  await expect(page.getByText('Sardor Aliyev — login: sardor_01')).toBeVisible()
})

test('a registration is approved, and one that another director has decided stays decided', async ({ page, backend, pharmacy, signIn }) => {
  const { insert } = founders(backend.database)
  const register = (ism: string, username: string) => {
    const person = { user_id: crypto.randomUUID(), ism, username, role: 'xodim', status: 'pending', branch_id: pharmacy.branches[0] }
    return insert('profiles', { ...person, pharmacy_id: pharmacy.id, submitted_at: new Date() }).then(() => person.user_id)
  }
  await register('Sevinch Jo‘rayeva', 'sevinch')
  await signIn(page, pharmacy.director, '/users')
  await expect(page.getByRole('heading', { name: 'Tasdiqlash kutilayotganlar 1' })).toBeVisible()
  await pressInRow(page, "Ko'rish")
  await page.getByRole('dialog').getByRole('button', { name: 'Tasdiqlash' }).click()
  await expect(page.getByText('Sevinch Jo‘rayeva faollashtirildi')).toBeVisible()
  await expect(page.getByText("So'rovlar yo'q")).toBeVisible()
  await expect(rowOf(page, 'Sevinch Jo‘rayeva')).toContainText('@sevinch')

  const second = await register('Jamshid Rahmonov', 'jamshid')
  await page.getByRole('button', { name: 'Rad etish' }).click()
  await pharmacy.director.client.rpc('approve_pending_user', { _user_id: second }).throwOnError()
  await expect(rowOf(page, 'Jamshid Rahmonov')).toContainText('@jamshid')
})

test('a director gives a new password, blocks somebody and lets him in again', async ({ page, browser, baseURL, pharmacy, signIn }) => {
  const name = `xodim ${pharmacy.employee.id.slice(0, 4)}`
  const phone = await browser.newPage({ baseURL })
  await phone.goto('/login')
  const enter = (password: string) => fillSignIn(phone, pharmacy.code, 'xodim', password)

  await signIn(page, pharmacy.director, '/users')
  const editor = page.getByRole('dialog')
  async function openSecurity() {
    await chooseFromMenu(rowOf(page, name), 'Tahrirlash')
    await editor.getByRole('tab', { name: 'Xavfsizlik' }).click()
  }
  const setStatus = async (label: string) => {
    await press(page, label)
    await press(page, 'Statusni saqlash')
    await press(page, 'Ha, tasdiqlayman')
    await expect(editor.getByRole('button', { name: 'Statusni saqlash' })).toBeDisabled()
    await press(page, 'Close')
  }

  await openSecurity()
  await editor.getByRole('textbox', { name: 'Yangi parol' }).fill('yangi1')
  await press(page, 'Parolni yangilash')
  await press(page, 'Ha, tasdiqlayman')
  await expect(page.getByText('Parol yangilandi ✅')).toBeVisible()
  await enter('parol-123')
  await expect(phone.getByText("Dorixona ID, login yoki parol noto'g'ri")).toBeVisible()

  await setStatus('Vaqtinchalik bloklangan')
  await enter('yangi1')
  await expect(phone.getByText('Hisob bloklangan. Direktorga murojaat qiling.')).toBeVisible()
  await expect(rowOf(page, name)).toContainText('Vaqtinchalik bloklangan')

  await openSecurity()
  await setStatus('Active')
  await phone.goto('/login')
  await enter('yangi1')
  await expect(phone).toHaveURL(/\/dashboard$/)
  await phone.close()
})

test('an editor starts from what is stored now, and keeps what was typed when saving fails', async ({ page, pharmacy, signIn }) => {
  const { director, employee, branches } = pharmacy
  const name = `xodim ${employee.id.slice(0, 4)}`
  const stored = async () => {
    const profile = director.client.from('profiles').select('id, telefon').eq('user_id', employee.id).single().throwOnError()
    const pay = director.client.rpc('staff_pay').eq('user_id', employee.id).single().throwOnError()
    return { ...(await profile).data, pay: (await pay).data }
  }
  await signIn(page, director, '/users')
  await expect(rowOf(page, name)).toBeVisible()
  const change = { _profile_id: (await stored()).id, _ism: name, _role: 'xodim', _branch_id: branches[0], _telefon: null }
  await director.client
    .rpc('admin_update_user', { ...change, _baza: 4_000_000, _start: '09:00', _end: '18:00', _initial_debt: 0, _hired_date: null })
    .throwOnError()

  await chooseFromMenu(rowOf(page, name), 'Tahrirlash')
  const editor = page.getByRole('dialog')
  await editor.getByRole('textbox', { name: 'Telefon' }).fill('+998 90 123 45 67')
  await cutNetwork(page)
  await press(page, 'Saqlash')
  await expect(page.getByText('Server bilan aloqa yo‘q. Qayta urinib ko‘ring')).toBeVisible()
  await restoreNetwork(page)
  await press(page, 'Saqlash')
  await expect(page.getByText(`${name} ma'lumotlari yangilandi`)).toBeVisible()
  expect(await stored()).toMatchObject({ telefon: '+998901234567', pay: { baza_maosh: 4_000_000 } })
})

test('a salary mistyped at hiring is corrected for the period that ended unpaid, too', async ({ page, pharmacy, signIn, backend }) => {
  const { director, employee } = pharmacy
  await backend.database.owner.query(
    `update profiles set baza_maosh = 30000000, hired_at = now() - interval '40 days', created_at = now() - interval '40 days' where user_id = $1`,
    [employee.id],
  )
  await signIn(page, director, '/users')
  await chooseFromMenu(rowOf(page, `xodim ${employee.id.slice(0, 4)}`), 'Tahrirlash')
  await page.getByRole('dialog').getByLabel('Baza maosh (oylik)').fill('3000000')
  await expect(page.getByText("Tugagan, lekin to'lanmagan davrlar (1 ta)")).toBeVisible()
  await press(page, 'Saqlash')
  await expect(page.getByRole('dialog').getByText('Yangi yoki eski maoshni tanlang')).toBeVisible()
  await choose(page, "Tugagan, lekin to'lanmagan davrlar", 'Yangi maosh bilan')
  await press(page, 'Saqlash')
  await expect(page.getByText("ma'lumotlari yangilandi")).toBeVisible()
  const { data } = await director.client
    .from('salary_cycles')
    .select('base_salary')
    .eq('user_id', employee.id)
    .eq('is_deleted', false)
    .throwOnError()
  expect(data).toEqual([{ base_salary: 3_000_000 }, { base_salary: 3_000_000 }])
})

test('a manager has no way to the accounts', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.manager, '/users')
  await expect(page).toHaveURL(/\/manager$/)
})
