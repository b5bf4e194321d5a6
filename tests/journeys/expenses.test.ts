import type { Page } from '@playwright/test'
import { dayAfter, inUzbek, today } from './days.ts'
import { cutNetwork, endDatabases, restoreNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'
import { amount } from './steps.ts'

const storedUnder = (day: string, source = 'Filial kassasi') => `Xarajat kiritildi (${source}). ${inUzbek(day)} smenasiga yozildi.`

const money = (page: Page) => amount(page, "Miqdor (so'm) *")
const save = (page: Page) => page.getByRole('button', { name: 'Saqlash', exact: true }).tap()

async function choose(page: Page, field: string, option: string) {
  await page.getByLabel(field, { exact: true }).tap()
  await page.getByRole('option', { name: option, exact: true }).tap()
}

async function enter(page: Page, category: string, sum: string) {
  await choose(page, 'Turi *', category)
  await money(page).fill(sum)
  await save(page)
}

test('an employee spends the money of his branch, and directors hear of a big expense', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.employee, '/expenses')
  await page.getByLabel('Filial / manba *').tap()
  await expect(page.getByRole('option')).toHaveText(['Chilonzor'])
  await page.keyboard.press('Escape')
  await expect(page.getByText('Xarajatlar tarixi')).toBeHidden()

  const { client } = pharmacy.director
  const notices = async () => (await client.from('notifications').select('title, message, link')).data
  await money(page).fill('1000000')
  const overdraft = page.getByText(/kassa qoldig'i minusga o'tadi/)
  await expect(overdraft).toContainText("(hozir: 0 so'm)")
  await enter(page, 'Transport', '1000000')
  await expect(page.getByText(storedUnder(today()))).toBeVisible()
  await expect(money(page)).toHaveValue('')
  await expect(overdraft).toBeHidden()
  expect(await notices()).toEqual([])
  await enter(page, 'Transport', '1000001')
  const message = expect.stringContaining("Chilonzor filialida 1\u00a0000\u00a0001 so'm (Transport) xarajat kiritdi")
  await expect.poll(notices).toEqual([{ title: 'Katta xarajat kiritildi', message, link: '/expenses' }])
  const { data: expenses } = await client.from('expenses').select('miqdor, turi, sana, source, created_by').order('miqdor')
  const stored = { turi: 'Transport', sana: today(), source: 'branch', created_by: pharmacy.employee.id }
  expect(expenses).toEqual([
    { ...stored, miqdor: 1_000_000 },
    { ...stored, miqdor: 1_000_001 },
  ])
})

test('the next expense can be begun as soon as the form is empty', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.employee, '/expenses')
  await enter(page, 'Transport', '1000')
  const isEmpty = (field: Node | null) =>
    field instanceof HTMLInputElement && !field.value && { isAtRest: field.closest('[inert]') !== null }
  const emptied = await page.waitForFunction(isEmpty, await money(page).elementHandle(), { polling: 'raf' })
  expect(await emptied.jsonValue()).toEqual({ isAtRest: false })
})

test('who taps once too often still reads that his expense is stored', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.employee, '/expenses')
  await enter(page, 'Transport', '1000')
  await expect(money(page)).toHaveValue('')
  await save(page)
  await page.waitForTimeout(300) // another message would come just after
  expect(await page.getByText('Xarajat turini tanlang').count()).toBe(1) // at its field
  expect(await page.getByText(storedUnder(today())).isVisible()).toBe(true)
})

test('an expense waits for the network, and stands in the history without a reload', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.manager, '/expenses')
  await expect(page.getByText('Xarajat topilmadi')).toBeVisible()
  await cutNetwork(page)
  await enter(page, 'Kommunal', '30000')
  await expect(page.getByText('Qurilmada saqlandi')).toBeVisible()
  await expect(page.getByText('Internet qaytganda avtomatik yuboriladi')).toBeVisible()
  await expect(money(page)).toHaveValue('')
  await restoreNetwork(page)
  await expect(page.getByRole('button', { name: /^Bugun \(1 ta\)/ })).toBeVisible()
  await expect(page.getByRole('listitem').filter({ hasText: 'Kommunal' })).toBeVisible()
  expect((await pharmacy.director.client.from('expenses').select('miqdor')).data).toEqual([{ miqdor: 30_000 }])
})

test('an expense that comes after the day’s sale says its day, also from a phone without a network', async ({ page, pharmacy, signIn }) => {
  const { manager, branches } = pharmacy
  const earlier = { user_id: manager.id, branch_id: branches[0], sana: dayAfter(-1), uyga_pul: 100_000 }
  await manager.client.from('sales').insert(earlier).throwOnError()
  // What the branch has spent today cannot be read.
  await page.route(/\/(cash_ledger\?select=direction|supplier_transactions\?select=miqdor)/, (route) => route.abort())
  await signIn(page, manager, '/sales')
  await expect(page.getByText("Kassada jami: 100 000 so'm")).toBeVisible()
  const open = (name: string) => page.getByRole('navigation').getByRole('link', { name, exact: true }).tap()
  await open('Xarajatlar')
  await expect(page.getByLabel('Filial / manba *')).toHaveText('Chilonzor')
  await cutNetwork(page)
  await enter(page, 'Kommunal', '30000')
  await expect(page.getByText('Qurilmada saqlandi')).toBeVisible()
  await open('Savdo')
  await expect(page.getByText("Sizda -30 000 so'm qoldi")).toBeVisible()
  await expect(page.getByText("Kassada jami: 70 000 so'm")).toBeVisible()
  // It may well have been entered, and this expense need not be the only one.
  await expect(page.getByText(/Bugun uchun|Bugungi xarajatlar/)).toHaveCount(0)

  // Somebody else closes the day, of which this phone cannot know.
  await manager.client.from('sales').insert({ user_id: manager.id, branch_id: branches[0], sana: today(), humo: 5000 }).throwOnError()
  await restoreNetwork(page)
  await expect(page.getByText(`Xarajat ${inUzbek(dayAfter(1))} smenasiga yozildi`)).toBeVisible()
})

test('the director without a branch spends his own money for one that he names', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.director, '/expenses')
  await choose(page, 'Filial / manba *', 'Direktordan')
  await enter(page, 'Ijara', '40000')
  await expect(page.getByText('Filialni tanlang yoki "Direktordan"ni tanlang').first()).toBeVisible()
  await choose(page, 'Filial *', 'Yunusobod')
  await save(page)
  await expect(page.getByText(storedUnder(today(), 'Direktordan'))).toBeVisible()
  const { data } = await pharmacy.director.client.from('expenses').select('branch_id, source')
  expect(data).toEqual([{ branch_id: pharmacy.branches[1], source: 'director' }])
})

test('an employee reads which of his expenses was refused later', async ({ page, pharmacy, signIn, backend }) => {
  const { branches, employee } = pharmacy
  await signIn(page, employee, '/expenses')
  await expect(page.getByLabel('Filial / manba *')).toHaveText('Chilonzor')
  await cutNetwork(page)
  await enter(page, 'Kommunal', '30000')
  await expect(page.getByText('Qurilmada saqlandi')).toBeVisible()
  await backend.database.owner.query('update profiles set branch_id = $1 where user_id = $2', [branches[1], employee.id])
  // Nothing tells any more that he belonged to the other branch today.
  await backend.database.owner.query(`update profiles set former_hours = '[]'`)
  await restoreNetwork(page)
  const notice = page.getByRole('note').filter({ hasText: 'Bu amal uchun ruxsat yo‘q' })
  await expect(notice).toContainText(`telefonda kiritilgan 30 000 so'm xarajat (Kommunal) yozilmadi. Direktorga ayting.`)
})

test('an expense whose answer gets lost is stored once, also when the page is closed', async ({ page, context, pharmacy, signIn }) => {
  await signIn(page, pharmacy.manager, '/expenses')
  const arrived = new Promise<void>((resolve) => {
    void page.route('**/rest/v1/expenses?*', async (route) => {
      if (route.request().method() !== 'POST') return route.fallback()
      await route.fetch()
      resolve()
    })
  })
  await choose(page, 'Turi *', 'Transport')
  await money(page).fill('50000')
  await expect(page.getByText('Avto-saqlandi', { exact: true })).toBeVisible()
  await page.getByRole('button', { name: 'Saqlash', exact: true }).dblclick()
  await arrived
  await page.close()

  const reopened = await context.newPage()
  await reopened.goto('/expenses')
  await expect(reopened.getByRole('button', { name: /^Bugun \(1 ta\)/ })).toBeVisible()
  await expect(reopened.getByRole('img', { name: "Barcha ma'lumotlar saqlandi" })).toBeVisible()
  await expect(reopened.getByText("Saqlanmagan ma'lumot topildi")).toBeHidden()
  expect((await pharmacy.director.client.from('expenses').select('miqdor')).data).toEqual([{ miqdor: 50_000 }])
})

test('who closed the page at the tap reads that it is saved, and enters the second taxi without a network', async ({
  page,
  context,
  pharmacy,
  signIn,
}) => {
  await signIn(page, pharmacy.employee, '/expenses')
  const sent = new Promise<void>((resolve) => {
    void page.route('**/rest/v1/expenses?*', (route) => (route.request().method() === 'POST' ? resolve() : route.fallback()))
  })
  await enter(page, 'Transport', '20000')
  await sent
  await cutNetwork(page)
  await page.close()

  const reopened = await context.newPage()
  await reopened.goto('/expenses')
  await expect(reopened.getByText("Avval kiritilgan xarajat saqlangan: 20 000 so'm (Transport)")).toBeVisible()
  await enter(reopened, 'Transport', '20000')
  await expect(reopened.getByText('Qurilmada saqlandi')).toBeVisible()
  await restoreNetwork(reopened)
  const stored = async () => (await pharmacy.director.client.from('expenses').select('miqdor')).data
  await expect.poll(stored).toEqual([{ miqdor: 20_000 }, { miqdor: 20_000 }])
})

test('after the day’s sale an expense belongs to tomorrow, as the form has said', async ({ page, pharmacy, signIn }) => {
  const { client, id: user_id } = pharmacy.manager
  await client.from('sales').insert({ user_id, branch_id: pharmacy.branches[0], sana: today(), humo: 5000 })
  await signIn(page, pharmacy.manager, '/expenses')
  const warning = `Bu kunning savdosi kiritilgan — smena yopilgan. Yozuv ${inUzbek(dayAfter(1))} smenasiga tushadi.`
  await expect(page.getByText(warning)).toBeVisible()
  await choose(page, 'Filial / manba *', 'Direktordan')
  await enter(page, 'Ijara', '40000')
  await expect(page.getByText(storedUnder(dayAfter(1), 'Direktordan'))).toBeVisible()
  await expect(page.getByRole('button', { name: /^Shu hafta \(1 ta\)/ })).toBeVisible()
})

test('the director deletes an expense, and finds it among the deleted records', async ({ page, pharmacy, signIn }) => {
  const { client, id } = pharmacy.director
  const expense = { branch_id: pharmacy.branches[1], sana: today(), source: 'branch', created_by: id }
  await client.from('expenses').insert([
    { ...expense, miqdor: 70_000, turi: 'Transport', sabab: 'Taksi' },
    { ...expense, miqdor: 5000, turi: 'Reklama', sabab: null },
  ])
  await signIn(page, pharmacy.director, '/expenses')
  await expect(page.getByText("Jami: 75 000 so'm")).toBeVisible()
  const card = page.getByRole('listitem').filter({ hasText: 'Taksi' })
  await card.getByRole('button', { name: "O'chirish" }).tap()
  const dialog = page.getByRole('dialog', { name: "Xarajatni o'chirish?" })
  await expect(dialog).toContainText(`70 000 so'm · Transport · TaksiYunusobod · ${inUzbek(today())}`)
  await expect(dialog).toContainText(`to'g'risini bugun o'zingiz ${inUzbek(today())} sanasi bilan kiriting`)
  await dialog.getByLabel('Sabab').fill('xato yozuv')
  await dialog.getByRole('button', { name: "O'chirish" }).tap()
  await expect(page.getByText("Xarajat o'chirildi va audit jurnalga yozildi")).toBeVisible()
  await expect(page.getByText("Jami: 5 000 so'm")).toBeVisible()

  await page.goto('/deleted-transactions')
  const entry = page.getByRole('listitem')
  const { data: director } = await client.from('profiles').select('ism').eq('user_id', id).single()
  for (const text of ['Xarajat', 'Sabab: xato yozuv', 'Izoh: Taksi', director?.ism]) await expect(entry).toContainText(text)
})

test('what the form refuses, it says, and keeps', async ({ page, browser, pharmacy, signIn }) => {
  await signIn(page, pharmacy.manager, '/expenses')
  await choose(page, 'Turi *', '+ Yangi tur')
  await page.getByLabel('Turi *').fill('Xodim qarzi')
  await money(page).fill('1000')
  await save(page)
  await expect(page.getByText('Xodimga qarz «Xodim qarzlari» sahifasida beriladi').first()).toBeVisible()
  await page.getByLabel('Turi *').fill('Reklama')
  await page.getByLabel('Sana').fill(dayAfter(1))
  await save(page)
  await expect(page.getByText('Kelajak sanasi tanlanmaydi').first()).toBeVisible()
  await expect(money(page)).toHaveValue('1,000')

  const directorsPage = await browser.newPage()
  await signIn(directorsPage, pharmacy.director, '/expenses')
  await directorsPage.getByLabel('Filial / manba *').click()
  await directorsPage.getByRole('option', { name: 'Direktordan' }).click()
  await directorsPage.getByRole('button', { name: 'Saqlash', exact: true }).click()
  await expect(directorsPage.getByText('Filialni tanlang yoki "Direktordan"ni tanlang').first()).toBeVisible()
  await directorsPage.close()
  expect((await pharmacy.director.client.from('expenses').select('id')).data).toEqual([])
})

test('the search leads to an expense that is older than the list', async ({ page, pharmacy, signIn }) => {
  const { client, id } = pharmacy.director
  const expense = { branch_id: pharmacy.branches[0], source: 'branch', created_by: id, turi: 'Boshqa', miqdor: 1000 }
  const newer = Array.from({ length: 100 }, () => ({ ...expense, sana: '2026-10-05', sabab: 'Yangi' }))
  const older = [{ ...expense, sana: '2026-10-01', sabab: 'Eski muzlatgich' }]
  for (const rows of [older, newer, newer, newer, newer, newer]) await client.from('expenses').insert(rows).throwOnError()
  await signIn(page, pharmacy.director)
  await page.getByRole('button', { name: 'Amallar menyusi' }).tap()
  await page.getByRole('menuitem', { name: 'Qidirish' }).tap()
  await page.getByRole('textbox', { name: 'Qidirish' }).fill('muzlatgich')
  await page.getByRole('button', { name: /Eski muzlatgich/ }).tap()
  await expect(page.getByRole('listitem').filter({ hasText: 'Eski muzlatgich' })).toBeInViewport()
  await expect(page.getByText('Faqat eng yangi 500 ta yozuv hisoblangan')).toBeVisible()
  await expect(page.getByText("Jami: 500 000 so'm")).toBeVisible()
})

test('without a network an expense is kept, although the iPhone has ended what keeps the databases of the open page', async ({
  page,
  pharmacy,
  signIn,
}) => {
  await signIn(page, pharmacy.employee, '/expenses')
  await money(page).fill('1000')
  await endDatabases(page)
  await choose(page, 'Turi *', 'Transport')
  await cutNetwork(page)
  await save(page)
  await expect(page.getByText('Qurilmada saqlandi')).toBeVisible()

  await restoreNetwork(page)
  const stored = async () => (await pharmacy.director.client.from('expenses').select('miqdor')).data
  await expect.poll(stored).toEqual([{ miqdor: 1000 }])
})
