import type { Page } from '@playwright/test'
import type { Pharmacy } from '../../local-backend/testPeople.ts'
import { dayAfter, inUzbek } from './days.ts'
import { cutNetwork, loseAnswer, restoreNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'

const today = dayAfter(0)
const yesterday = dayAfter(-1)

/** 100 000 more left the second cash of the first branch today than came in. Its reserve holds 700 000. */
async function fallShort({ branches: [branch_id], director, employee }: Pharmacy) {
  await director.client.rpc('asset_action', { _branch: branch_id, _action: 'init', _amount: 2_000_000, _note: null }).throwOnError()
  const expense = { branch_id, sana: today, miqdor: 400_000, turi: 'Transport', created_by: employee.id }
  await employee.client.from('expenses').insert(expense).throwOnError()
  const takings = { naxt: 1_000_000, haqiqiy_naxt: 1_000_000, uyga_pul: 300_000 }
  await employee.client
    .from('sales')
    .insert({ user_id: employee.id, branch_id, sana: today, ...takings })
    .throwOnError()
}

async function money({ branches: [branch_id], director: { client } }: Pharmacy) {
  const { data: cash } = await client
    .from('cash_ledger_balances')
    .select('current_balance')
    .eq('branch_id', branch_id)
    .single()
    .throwOnError()
  const { data: reserve } = await client.from('branch_assets').select('current_balance').eq('branch_id', branch_id).single().throwOnError()
  return { cash: cash.current_balance, reserve: reserve.current_balance }
}

const openFill = (page: Page) => page.getByRole('button', { name: 'To‘ldirish' }).tap()
const send = (page: Page) => page.getByRole('button', { name: 'Yuborish' }).tap()

test('a manager fills a part of a shortage, the director agrees and writes the rest to an employee', async ({
  page,
  browser,
  pharmacy,
  signIn,
}) => {
  await fallShort(pharmacy)
  await signIn(page, pharmacy.manager, '/muammolar')
  await expect(page.getByRole('button', { name: 'Kamomadli kunlar' })).toContainText("1100 000 so'm")
  await expect(page.getByRole('button', { name: 'Tasdiq kutayotganlar' })).toHaveCount(0)
  await expect(page.getByRole('listitem').filter({ hasText: 'eng katta to‘lovlari' })).toContainText("Xarajat400 000 so'm")
  await openFill(page)
  await page.getByLabel('Summa').fill('60000')
  await expect(page.getByText("kassa qoldig‘i -100 000 so'm → -40 000 so'm, qoldiqdan −60 000 so'm")).toBeVisible()
  await send(page)
  await expect(page.getByText('Direktor tasdig‘iga yuborildi')).toBeVisible()
  await openFill(page)
  await expect(page.getByText("Maksimum: 40 000 so'm")).toBeVisible()

  const directorsPage = await browser.newPage({ hasTouch: true })
  await signIn(directorsPage, pharmacy.director, '/muammolar')
  await directorsPage.getByRole('button', { name: 'Tasdiq kutayotganlar' }).tap()
  await directorsPage.getByRole('button', { name: 'Tasdiqlash' }).tap()
  await expect(directorsPage.getByText('Tasdiqlandi')).toBeVisible()
  expect(await money(pharmacy)).toEqual({ cash: -40_000, reserve: 640_000 })

  await directorsPage.getByRole('button', { name: 'Kamomadli kunlar' }).tap()
  await openFill(directorsPage)
  await directorsPage.getByRole('radio', { name: 'Xodim qarzi' }).tap()
  await expect(directorsPage.getByLabel('Xodimni qidirish')).toBeVisible()
  await send(directorsPage)
  await expect(directorsPage.getByText('Shu filialning faol xodimini tanlang')).toBeVisible()
  await directorsPage.getByRole('button', { name: 'xodim', exact: false }).first().tap()
  await send(directorsPage)
  await expect(directorsPage.getByRole('dialog')).toHaveCount(0)
  await expect(directorsPage.getByRole('button', { name: 'To‘ldirish' })).toHaveCount(0)
  expect(await money(pharmacy)).toEqual({ cash: -40_000, reserve: 640_000 })
  const { data: loans } = await pharmacy.employee.client.from('employee_loans').select('qoldiq').throwOnError()
  expect(loans).toEqual([{ qoldiq: 40_000 }])
  await directorsPage.close()

  await page.getByRole('button', { name: 'Orqaga' }).tap()
  await page.getByRole('button', { name: 'So‘rovlarim tarixi' }).tap()
  await expect(page.getByText('1 kunni to‘ldirdi')).toBeVisible()
})

test('a resolution is stored once, whatever the network loses', async ({ page, pharmacy, signIn }) => {
  await fallShort(pharmacy)
  await signIn(page, pharmacy.director, '/muammolar')
  await openFill(page)
  await page.getByLabel('Izoh (ixtiyoriy)').fill('Seyfdan')

  const failure = page.getByText('Server bilan aloqa yo‘q. Qayta urinib ko‘ring')
  await cutNetwork(page)
  await send(page)
  await expect(failure.first()).toBeVisible()
  await restoreNetwork(page)
  await loseAnswer(page, 'rpc/kamomad_submit')
  await send(page)
  await expect(page.locator('button', { hasText: 'Kamomadli kunlar' })).toContainText('Muammo yo‘q')
  await expect(failure.first()).toBeVisible()
  await expect(page.getByLabel('Izoh (ixtiyoriy)')).toHaveValue('Seyfdan')
  await page.getByLabel('Summa').fill('70000')
  await send(page)
  await expect(page.getByText("Avval yuborilgan yozuv saqlangan: 100 000 so'm")).toBeVisible()
  expect(await money(pharmacy)).toEqual({ cash: 0, reserve: 600_000 })
})

test('the rest of a shortage stays in the list, though an answer got lost', async ({ page, pharmacy, signIn }) => {
  await fallShort(pharmacy)
  await signIn(page, pharmacy.director, '/muammolar')
  await openFill(page)
  await page.getByLabel('Summa').fill('60000')
  await loseAnswer(page, 'rpc/kamomad_submit')
  await send(page)
  await expect(page.locator('button', { hasText: 'Kamomadli kunlar' })).toContainText("40 000 so'm")
  await send(page)
  await expect(page.getByText("Avval yuborilgan yozuv saqlangan: 60 000 so'm")).toBeVisible()
  await openFill(page)
  await expect(page.getByText("Maksimum: 40 000 so'm")).toBeVisible()
})

test('two directors decide at once, and the second one reads why he cannot', async ({ page, pharmacy, signIn }) => {
  await fallShort(pharmacy)
  const { manager, director, branches } = pharmacy
  const resolution = {
    _branch_id: branches[0],
    _sana: today,
    _action: 'fill',
    _amount: 60_000,
    _source: 'filial',
    _employee_id: null,
    _izoh: null,
  }
  const { data: id } = await manager.client.rpc('kamomad_submit', resolution).throwOnError()
  const refused = await manager.client.rpc('kamomad_decide', { _id: id, _approve: true })
  expect(refused.error?.message).toBe('Bu amal uchun ruxsat yo‘q')

  await signIn(page, director, '/muammolar')
  await page.getByRole('button', { name: 'Tasdiq kutayotganlar' }).tap()
  await page.getByRole('button', { name: 'Rad etish' }).tap()
  const dialog = page.getByRole('dialog', { name: 'Rad etish' })
  await expect(dialog).toContainText('Chilonzor')
  await expect(dialog.getByRole('button', { name: 'Rad etish' })).toBeDisabled()
  await dialog.getByLabel('Sabab (majburiy)').fill('Chek yo‘q')
  await director.client.rpc('kamomad_decide', { _id: id, _approve: true }).throwOnError()
  await dialog.getByRole('button', { name: 'Rad etish' }).tap()
  await expect(page.getByText('Bu so‘rov bo‘yicha qaror qabul qilingan')).toBeVisible()
  await expect(page.getByText('Yo‘q', { exact: true })).toBeVisible()
})

test('no shortage is decided that has just moved under the finger', async ({ page, pharmacy, signIn }) => {
  await fallShort(pharmacy)
  const resolution = { _branch_id: pharmacy.branches[0], _sana: today, _action: 'fill', _source: 'filial', _employee_id: null, _izoh: null }
  for (const _amount of [60_000, 40_000]) await pharmacy.manager.client.rpc('kamomad_submit', { ...resolution, _amount }).throwOnError()
  await signIn(page, pharmacy.director, '/muammolar')
  await page.getByRole('button', { name: 'Tasdiq kutayotganlar' }).tap()
  await expect(page.getByRole('listitem').locator('.resting')).toHaveCount(0)
  await page.getByRole('button', { name: 'Tasdiqlash' }).first().tap()
  const moved = await page.waitForFunction(() => {
    const [button, other] = [...document.querySelectorAll('button')].filter(({ textContent }) => textContent === 'Tasdiqlash')
    return button && !other && { rests: button.closest('.resting') !== null }
  })
  expect(await moved.jsonValue()).toEqual({ rests: true })
})

test('a dismissed payment is gone at once, and the menu counts one less', async ({ page, pharmacy, signIn }) => {
  const { director, branches } = pharmacy
  const [branch_id] = branches
  const supplier = await director.client.from('suppliers').insert({ nom: 'Toshkent Farm' }).select('id').single().throwOnError()
  const payment = { supplier_id: supplier.data.id, branch_id, sana: today, miqdor: 50_000_000, tur: 'tolov', payment_source: 'director' }
  await director.client
    .from('supplier_transactions')
    .insert({ ...payment, created_by: director.id })
    .throwOnError()
  await signIn(page, director, '/muammolar')
  await page.getByRole('button', { name: 'Menyuni ochish' }).tap()
  await expect(page.getByLabel('1 ta muammo')).toBeVisible()
  await page.getByRole('button', { name: 'Menyuni yopish' }).tap()
  await page.getByRole('button', { name: 'Katta to‘lovlar (50 mln+)' }).tap()
  await page.getByRole('button', { name: 'E’tiborsiz qoldirish' }).tap()
  await expect(page.getByRole('dialog')).toContainText(`Toshkent Farm — 50 000 000 so'mChilonzor · ${inUzbek(today)}`)
  await page.getByRole('button', { name: 'Tasdiqlash' }).tap()
  await expect(page.getByText('E’tiborsiz qoldirildi')).toBeVisible()
  await expect(page.getByRole('link', { name: 'Distribyutorga o‘tish' })).toHaveCount(0)
  await page.getByRole('button', { name: 'Menyuni ochish' }).tap()
  await expect(page.getByLabel('ta muammo')).toHaveCount(0)
})

test('the history of a till below 0 says why its balance is above', async ({ page, pharmacy, signIn }) => {
  const { branches, director, employee } = pharmacy
  const day = { branch_id: branches[0], sana: yesterday }
  await employee.client
    .from('sales')
    .insert({ ...day, user_id: employee.id, uyga_pul: 900_000 })
    .throwOnError()
  const close = { _gacha: yesterday, _branch_id: null, _payment_type: null, _izoh: null }
  await director.client.rpc('inkassatsiya_eski_yopish', close).throwOnError()
  const expense = { ...day, sana: today, miqdor: 100_000, turi: 'Transport', created_by: employee.id }
  await employee.client.from('expenses').insert(expense).throwOnError()

  // It may have been paid out of today's takings, until these are entered.
  await signIn(page, pharmacy.manager, '/muammolar')
  await expect(page.getByRole('button', { name: 'Ikkinchi kassa minusda' })).toContainText('Muammo yo‘q')
  await employee.client
    .from('sales')
    .insert({ ...day, sana: today, user_id: employee.id, naxt: 900_000 })
    .throwOnError()
  await page.getByRole('button', { name: 'Yangilash' }).tap()
  await page.getByRole('button', { name: 'Ikkinchi kassa minusda' }).tap()
  await page.getByRole('button', { name: "-100 000 so'm" }).tap()
  const history = page.getByRole('dialog', { name: 'Kassa tarixi' })
  await expect(history).toContainText("900 000 so'm → 800 000 so'm")
  await expect(history).toContainText("900 000 so'm eski davr bilan yopilgan. Kassada jami: -100 000 so'm")
})

test('an employee has no problems centre', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.employee, '/muammolar')
  await expect(page).toHaveURL(/\/dashboard$/)
})
