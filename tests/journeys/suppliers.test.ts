import type { Page } from '@playwright/test'
import exceljs from 'exceljs'
import type { Pharmacy, SignedIn } from '../../local-backend/testPeople.ts'
import { inUzbek, today } from './days.ts'
import { countStored, cutNetwork, loseAnswer, restoreNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'
import { choose, press, pressInRow, sign } from './steps.ts'

const amount = (page: Page, label: string) => page.getByRole('textbox', { name: label })
const inDialog = (page: Page) => page.getByRole('dialog')

// The browser of the tests has no printer, and does not outlive the attempt.
test.beforeEach(({ context }) => context.addInitScript(() => (window.print = () => {})))

/** A distributor that everybody knows, and his ledger page. */
async function addSupplier({ director }: Pharmacy, more: object = {}) {
  const row = { id: crypto.randomUUID(), nom: 'Toshkent Farm', initial_debt: 500_000, supplier_type: 'expense_based', ...more }
  await director.client.from('suppliers').insert(row).throwOnError()
  return { ...row, address: `/suppliers?supplier=${row.id}` }
}

const startReserve = ({ director, branches }: Pharmacy) =>
  director.client.rpc('asset_action', { _branch: branches[0], _action: 'init', _amount: 10_000_000, _note: null }).throwOnError()

/** What the first branch has: its goods at sale price, and its second cash. */
async function balancesOf({ director, branches }: Pharmacy) {
  const read = async (table: string) =>
    (await director.client.from(table).select('current_balance').eq('branch_id', branches[0]).single()).data?.current_balance
  return { reserve: await read('branch_assets'), secondCash: await read('cash_ledger_balances') }
}

const allowPayments = ({ director }: Pharmacy, { id }: SignedIn, sources: object) =>
  director.client
    .from('user_permissions')
    .insert({ user_id: id, permission_key: 'supplier_payment', enabled: true, config: { sources, branch_scope: 'own' } })
    .throwOnError()

test('a director adds a distributor, receives goods and pays', async ({ page, pharmacy, signIn }) => {
  const { client } = pharmacy.director
  await startReserve(pharmacy)
  await signIn(page, pharmacy.director, '/suppliers')
  await page.getByRole('button', { name: '2-Variant Distribyutor' }).click()
  await press(page, 'Distribyutor')
  await page.getByLabel('Nomi').fill('Toshkent Farm')
  await page.getByRole('textbox', { name: 'Telefon', exact: true }).fill('+998 90 123 45')
  await amount(page, "Boshlang'ich qarz").fill('200000')
  await press(page, "Qo'shish")
  await expect(page.getByText("Distribyutor qo'shildi")).toBeVisible()
  const card = page.getByRole('listitem').filter({ hasText: /Toshkent Farm.*Keltirilgan/s })
  await expect(card).toContainText("Qarz:200 000 so'm")

  await press(page, 'Tovar')
  await choose(page, 'Filial', 'Chilonzor')
  await choose(page, 'Distribyutor', 'Toshkent Farm')
  await amount(page, "Summa (so'm)").fill('1000000')
  await press(page, '25%')
  await expect(page.getByText("Qoldiqqa sotuv narxida qo'shiladi: 1 250 000 so'm")).toBeVisible()
  await press(page, 'Saqlash')
  await expect(page.getByText('🫡 Tovar kirim qilindi')).toBeVisible()
  await expect(card).toContainText("Qarz:1 200 000 so'm")
  expect(await balancesOf(pharmacy)).toEqual({ reserve: 11_250_000, secondCash: 0 })
  await page.getByPlaceholder('Ism, telefon').fill('ТОШКЕНТ')
  await expect(page.getByText('Topildi: 1')).toBeVisible()

  await card.getByRole('button', { name: /^Toshkent Farm/ }).click()
  await press(page, "To'lov")
  await choose(page, 'Filial', 'Chilonzor')
  await amount(page, "To'lov summasi (so'm)").fill('300000')
  await expect(page.getByText("Diqqat: kassa qoldig'i minusga o'tadi (hozir: 0 so'm). To'lov qilish mumkin.")).toBeVisible()
  await sign(page)
  await page.context().addInitScript(() => (window.close = () => {})) // a printed receipt would be gone before it is looked at
  const printed = page.waitForEvent('popup')
  await press(page, "To'lovni tasdiqlash")
  await expect(page.getByText(`To'lov Chilonzor filial kassasidan yozildi. ${inUzbek(today())} smenasiga yozildi.`)).toBeVisible()
  await expect((await printed).getByAltText('QR')).toBeVisible()
  await expect(inDialog(page)).toBeHidden()
  const { data: receipts } = await client.from('receipts').select('amount, remaining_balance, receipt_html')
  expect(receipts).toEqual([{ amount: 300_000, remaining_balance: 900_000, receipt_html: expect.stringMatching(/1.200.000 so/) }])
  expect(await balancesOf(pharmacy)).toMatchObject({ secondCash: -300_000 })
})

test('who adds a distributor without an answer adds the next one beside it', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.director, '/suppliers')
  await page.getByRole('button', { name: '2-Variant Distribyutor' }).click()
  const add = async (name: string) => {
    await press(page, 'Distribyutor')
    await page.getByLabel('Nomi').fill(name)
    await press(page, "Qo'shish")
  }
  await loseAnswer(page, 'suppliers')
  await add('Buloq')
  await expect(page.getByText('Server bilan aloqa yo‘q')).toBeVisible()
  await page.unrouteAll()
  await page.keyboard.press('Escape')
  await add('Shifo Farm')
  await expect(inDialog(page)).toBeHidden()
  const { data } = await pharmacy.director.client.from('suppliers').select('nom').order('nom')
  expect(data).toEqual([{ nom: 'Buloq' }, { nom: 'Shifo Farm' }])
})

test('a return stays within the debt, and the director corrects the ledger', async ({ page, pharmacy, signIn }) => {
  const { client } = pharmacy.director
  const [chilonzor] = pharmacy.branches
  await startReserve(pharmacy)
  const supplier = await addSupplier(pharmacy, { telefon: '+998 90 123 45', initial_debt: 200_000 })
  const row = { supplier_id: supplier.id, branch_id: chilonzor, sana: today() }
  await client
    .from('supplier_transactions')
    .insert({ ...row, tur: 'qarz', miqdor: 1_000_000, ustama_foiz: 25 })
    .throwOnError()
  await client
    .from('supplier_transactions')
    .insert({ ...row, tur: 'tolov', miqdor: 300_000, payment_source: 'branch' })
    .throwOnError()
  await signIn(page, pharmacy.director, supplier.address)

  await press(page, 'Qaytarish')
  await choose(page, 'Filial', 'Chilonzor')
  await amount(page, "Qaytarish summasi (so'm)").fill('900001')
  await expect(page.getByText('Summa mavjud qarzdan oshmasligi kerak').first()).toBeVisible()
  await expect(page.getByRole('button', { name: 'Tasdiqlash' })).toBeDisabled()
  await amount(page, "Qaytarish summasi (so'm)").fill('100000')
  await press(page, 'Tasdiqlash')
  await expect(page.getByText('↩️ Qaytarish yozildi')).toBeVisible()
  await expect(page.getByText('⚠️ Qaytarish saqlandi, ammo SMS yuborilmadi')).toBeVisible()
  await expect(page.getByText("Telefon raqami noto'g'ri")).toBeVisible()

  await page.getByRole('tab', { name: "To'lovlar" }).click()
  await pressInRow(page, "O'chirish")
  await page.getByLabel('Sabab').fill('xato summa')
  await inDialog(page).getByRole('button', { name: "O'chirish" }).click()
  await expect(page.getByRole('button', { name: 'Qolgan qarz' })).toContainText("1 100 000 so'm")

  page.once('dialog', (prompt) => prompt.accept('hisob xatosi'))
  await page.getByRole('tab', { name: 'Tovarlar kelishi' }).click()
  await pressInRow(page, 'Tahrirlash')
  await amount(page, "Summa (so'm)").fill('900000')
  await press(page, 'Saqlash')
  await expect(page.getByRole('button', { name: 'Qolgan qarz' })).toContainText("1 000 000 so'm")
  expect(await balancesOf(pharmacy)).toEqual({ reserve: 11_250_000 - 100_000 - 125_000, secondCash: 0 })

  await press(page, 'Excel Akt-Sverka')
  const download = page.waitForEvent('download')
  await press(page, 'Excel yuklab olish')
  const workbook = new exceljs.Workbook()
  await workbook.xlsx.readFile(await (await download).path())
  const read = (...cells: string[]) => cells.map((cell) => workbook.worksheets[0]?.getCell(cell).value)
  expect(read('H13', 'D16')).toEqual([200_000, 'JAMI'])
  expect(read('F16', 'G16', 'H16')).toEqual([900_000, 100_000, 1_000_000])
  expect(read('B6', 'B7', 'B8')).toEqual([900_000, 100_000, 1_000_000])
})

test("the phone's back button leads from a distributor to the list, and what was typed for one is not there for the next", async ({
  page,
  pharmacy,
  signIn,
}) => {
  const supplier = await addSupplier(pharmacy)
  await addSupplier(pharmacy, { nom: 'Buloq' })
  await signIn(page, pharmacy.manager, '/suppliers')
  await page.getByRole('button', { name: '2-Variant Distribyutor' }).click()
  const [title, list] = [page.getByRole('heading', { level: 1 }), '2-Variant Distribyutorlar']
  const open = (nom: string) =>
    page
      .getByRole('listitem')
      .getByRole('button', { name: new RegExp(`^${nom}`) })
      .click()
  await open('Toshkent Farm')
  await press(page, 'Excel Akt-Sverka')
  await page.getByLabel('Boshlanish sanasi').fill('2026-03-06')
  await page.goBack()
  await expect(inDialog(page)).toBeHidden()
  await page.goBack()
  await expect(title).toHaveText(list)
  await open('Buloq')
  await press(page, 'Excel Akt-Sverka')
  await expect(page.getByLabel('Boshlanish sanasi')).toHaveValue('')
  await page.keyboard.press('Escape')
  await press(page, 'Orqaga')
  await expect(title).toHaveText(list)
  await page.goBack()
  await expect(title).toHaveText('Distribyutorlar')

  await page.goto(supplier.address)
  await expect(title).toContainText('Toshkent Farm')
  await press(page, 'Orqaga')
  await expect(title).toHaveText(list)
  await press(page, 'Orqaga')
  await expect(title).toHaveText('Distribyutorlar')
})

test('who removes a distributor reads first what he is owed', async ({ page, pharmacy, signIn }) => {
  await addSupplier(pharmacy)
  await signIn(page, pharmacy.director, '/suppliers')
  await page.getByRole('button', { name: '2-Variant Distribyutor' }).click()
  await page.getByRole('listitem').getByRole('button', { name: "O'chirish" }).click()
  await expect(page.getByRole('alertdialog')).toContainText("Unga qarzingiz bor: 500 000 so'm")
})

test('a manager pays the distributors of now, however old his list is', async ({ page, pharmacy, signIn }) => {
  const { client } = pharmacy.director
  const archive = (_entity_id: string) =>
    client.rpc('archive_entity', { _entity_type: 'supplier', _entity_id, _reason: null }).throwOnError()
  const [first, second] = [await addSupplier(pharmacy, { nom: 'Birinchi' }), await addSupplier(pharmacy, { nom: 'Ikkinchi' })]
  await allowPayments(pharmacy, pharmacy.manager, { uyga: true })
  await page.routeWebSocket('**', () => {}) // he is told of no change
  await signIn(page, pharmacy.manager, '/suppliers')
  await page.getByRole('button', { name: '2-Variant Distribyutor' }).click()
  const names = page.getByRole('listitem').getByRole('button', { name: /^(Birinchi|Ikkinchi|Uchinchi)/ })
  await expect(names).toHaveText([/Birinchi/, /Ikkinchi/])

  await archive(first.id)
  await press(page, "To'lov")
  await choose(page, 'Distribyutor', 'Birinchi')
  await amount(page, "To'lov summasi (so'm)").fill('70000')
  await sign(page)
  await press(page, "To'lovni tasdiqlash")
  await expect(page.getByText('"Birinchi" arxivga olingan')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(names).toHaveText([/Ikkinchi/])

  await archive(second.id)
  await addSupplier(pharmacy, { nom: 'Uchinchi' })
  await page.reload()
  await expect(names).toHaveText([/Uchinchi/])
  expect((await client.from('supplier_transactions').select('id')).data).toEqual([])

  // As from the archive.
  await page.goto(`/suppliers?highlight=${second.id}`)
  await expect(page.getByRole('heading', { name: 'Ikkinchi' })).toContainText('Arxiv')
  await expect(page.getByRole('button', { name: "To'lov", exact: true })).toBeHidden()
})

test('what is owed stands before the history of the ledger, and without it', async ({ page, pharmacy, signIn }) => {
  await addSupplier(pharmacy)
  await page.route('**/rest/v1/supplier_transactions?*', (route) => route.fulfill({ status: 500, json: {} }))
  await signIn(page, pharmacy.director, '/suppliers')
  await expect(page.getByRole('button', { name: '2-Variant Distribyutor' })).toContainText('500 000')
  await page.getByRole('button', { name: '2-Variant Distribyutor' }).click()
  await expect(page.getByText('Operatsiyalar yuklanmadi')).toBeVisible()
  await expect(page.getByRole('listitem').filter({ hasText: 'Toshkent Farm' })).toContainText("Qarz:500 000 so'm")
})

test('branches that could not be read are read again where the director pays', async ({ page, pharmacy, signIn }) => {
  const supplier = await addSupplier(pharmacy)
  await page.route('**/rest/v1/branches?*', (route) => route.fulfill({ status: 500, json: {} }))
  await signIn(page, pharmacy.director, supplier.address)
  await press(page, "To'lov")
  await expect(page.getByText("Filiallar o'qilmadi")).toBeVisible()
  await page.unroute('**/rest/v1/branches?*')
  await press(page, 'Qayta urinish')
  await choose(page, 'Filial', 'Chilonzor')
})

test('a manager pays as far as his right goes, and reads when it no longer covers what he had chosen', async ({
  page,
  pharmacy,
  signIn,
}) => {
  const supplier = await addSupplier(pharmacy)
  await signIn(page, pharmacy.manager, supplier.address)
  await press(page, "To'lov")
  await expect(page.getByText("Sizda distribyutorga to'lov qilish huquqi yo'q")).toBeVisible()
  await page.keyboard.press('Escape')

  await allowPayments(pharmacy, pharmacy.manager, { uyga: true, director: true })
  await press(page, "To'lov")
  await page.getByRole('button', { name: /Direktor/ }).click()
  await amount(page, "To'lov summasi (so'm)").fill('70000')
  await expect(page.getByText('Avto-saqlandi', { exact: true })).toBeVisible()
  const rights = pharmacy.director.client.from('user_permissions')
  await rights
    .update({ config: { sources: { uyga: true }, branch_scope: 'own' } })
    .match({ user_id: pharmacy.manager.id })
    .throwOnError()
  await page.reload()
  await press(page, "To'lov")
  await press(page, 'Davom ettirish')
  await expect(page.getByText("Tiklanmadi: To'lov manbai")).toBeVisible()
  await expect(page.getByRole('button', { name: /Filial kassasi/ })).toBeVisible()
  await expect(page.getByRole('button', { name: /Click|Direktor/ })).toHaveCount(0)
  await expect(page.getByText('Chilonzor(avto-tanlangan)')).toBeVisible()
  await sign(page)
  await press(page, "To'lovni tasdiqlash")
  await expect(page.getByText("👍 To'lov tasdiqlandi")).toBeVisible()
  const { data } = await pharmacy.director.client.from('supplier_transactions').select('payment_source, branch_id, created_by')
  expect(data).toEqual([{ payment_source: 'branch', branch_id: pharmacy.branches[0], created_by: pharmacy.manager.id }])
})

test('a second delivery with the same invoice and a payment beyond the Click money are refused', async ({ page, pharmacy, signIn }) => {
  const supplier = await addSupplier(pharmacy, { supplier_type: 'debt_only' })
  const [chilonzor] = pharmacy.branches
  const { client, id: user_id } = pharmacy.director
  await client.from('sales').insert({ user_id, branch_id: chilonzor, sana: '2026-01-05', click: 500_000 }).throwOnError()
  await signIn(page, pharmacy.director, supplier.address)
  const receive = async () => {
    await press(page, 'Tovar kelishi')
    await choose(page, 'Filial', 'Chilonzor')
    await page.getByLabel('Faktura raqami').fill(' inv-7 ')
    await amount(page, "Summa (so'm)").fill('40000')
    await press(page, 'Saqlash')
  }
  await receive()
  await expect(page.getByText('INV-7', { exact: true })).toBeVisible()
  await receive()
  await expect(page.getByText('Faktura takrorlanmoqda')).toBeVisible()
  await expect(amount(page, "Summa (so'm)")).toHaveValue('40,000')
  await page.keyboard.press('Escape')

  await press(page, "To'lov")
  await page.getByRole('button', { name: /Click/ }).click()
  await choose(page, 'Filial', 'Chilonzor')
  await amount(page, "To'lov summasi (so'm)").fill('600000')
  await sign(page)
  await expect(page.getByText("Click qoldig'i yetarli emas (mavjud: 500 000 so'm)")).toBeVisible()
  await expect(page.getByRole('button', { name: "To'lovni tasdiqlash" })).toBeDisabled()
})

test('who is about to pay a distributor reads that a colleague has just done so', async ({ page, pharmacy, signIn }) => {
  const supplier = await addSupplier(pharmacy)
  const { client } = pharmacy.director
  const row = { supplier_id: supplier.id, branch_id: pharmacy.branches[0], tur: 'tolov', sana: today(), payment_source: 'director' }
  await client
    .from('supplier_transactions')
    .insert({ ...row, miqdor: 100_000 })
    .throwOnError()
  await signIn(page, pharmacy.director, supplier.address)
  await press(page, "To'lov")
  await amount(page, "To'lov summasi (so'm)").fill('300000')
  await client
    .from('supplier_transactions')
    .insert({ ...row, miqdor: 300_000 })
    .throwOnError()
  await expect(page.getByText("Hozirgina to'landi: 300 000 so'm")).toBeVisible()
})

test('a payment whose answer got lost is stored once, and none waits on the phone', async ({ page, pharmacy, signIn }) => {
  const supplier = await addSupplier(pharmacy)
  await signIn(page, pharmacy.director, supplier.address)
  await press(page, "To'lov")
  await choose(page, 'Filial', 'Chilonzor')
  const sum = amount(page, "To'lov summasi (so'm)")
  await sum.fill('300000')
  await sign(page)

  await loseAnswer(page, 'supplier_transactions')
  const pay = page.getByRole('button', { name: "To'lovni tasdiqlash" })
  const noConnection = page.getByText('Server bilan aloqa yo‘q. Qayta urinib ko‘ring').first() // the one before may still be fading
  await pay.click()
  await expect(noConnection).toBeVisible()
  await page.unrouteAll()
  // Closed, corrected and signed anew it is still the same payment.
  await page.keyboard.press('Escape')
  await press(page, "To'lov")
  await expect(pay).toBeDisabled()
  await sum.fill('200000')
  await sign(page)
  await pay.click()
  await expect(page.getByText(/Avval yuborilgan yozuv saqlangan: 300\s000/)).toBeVisible()
  await press(page, 'Tushunarli')
  await expect(inDialog(page)).toBeHidden()
  const { client } = pharmacy.director
  expect((await client.from('supplier_transactions').select('miqdor')).data).toEqual([{ miqdor: 300_000 }])
  expect((await client.from('receipts').select('remaining_balance')).data).toEqual([{ remaining_balance: 200_000 }])

  await press(page, "To'lov")
  await sum.fill('50000')
  await sign(page)
  await cutNetwork(page)
  await pay.click()
  await expect(noConnection).toBeVisible()
  await expect(sum).toHaveValue('50,000')
  await expect(pay).toBeEnabled()
  expect(await countStored(page, 'offline_queue')).toBe(0)

  await restoreNetwork(page)
  await page.keyboard.press('Escape')
  await press(page, "To'lov")
  await sum.fill('60000')
  await sign(page)
  await loseAnswer(page, 'supplier_transactions')
  // The second try looks for itself when it gets no answer.
  await pay.click()
  await expect(page.getByText(/Avval yuborilgan yozuv saqlangan: 60\s000/)).toBeVisible()
  await expect(inDialog(page)).toBeHidden()
  expect((await client.from('receipts').select('amount').order('amount')).data).toEqual([{ amount: 60_000 }, { amount: 300_000 }])
})
