import { randomUUID } from 'node:crypto'
import type { Page } from '@playwright/test'
import type { Pharmacy } from '../../local-backend/testPeople.ts'
import { dayAfter } from './days.ts'
import { cutNetwork, loseAnswer, restoreNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'

const today = dayAfter(0)

/** The first branch has paid 40 000 and 60 000 out of its second cash, and 200 000 are left of it. */
async function closeToday({ branches: [branch_id], employee: { client, id: user_id } }: Pharmacy) {
  await client.from('expenses').insert({ branch_id, sana: today, miqdor: 40_000, turi: 'Transport', created_by: user_id }).throwOnError()
  const takings = { naxt: 1_000_000, haqiqiy_naxt: 1_000_000, humo: 200_000, uyga_pul: 300_000 }
  const sale = await client
    .from('sales')
    .insert({ user_id, branch_id, sana: today, ...takings })
    .select('id')
    .single()
    .throwOnError()
  const back = { branch_id, sana: today, summa: 60_000, sale_id: sale.data.id, created_by: user_id }
  await client.from('customer_returns').insert(back).throwOnError()
}

async function chooseToday(page: Page) {
  await page.goto('/cash-collections')
  await page.getByRole('tab', { name: 'Ikkinchi kassa' }).tap()
  await page.getByRole('button', { name: `${today} topshirilmagan` }).tap()
  await page.getByRole('button', { name: "1 kun · 200 000 so'm — Inkassatsiya qilish" }).tap()
}

const submit = (page: Page) => page.getByRole('button', { name: 'Topshirish', exact: true })

async function sign(page: Page, position?: { x: number; y: number }) {
  await expect(submit(page)).toBeDisabled()
  await page.getByRole('img', { name: 'Imzo' }).click({ position })
}

const storedAmounts = async ({ director }: Pharmacy) =>
  (await director.client.from('cash_collections').select('payment_type, amount').throwOnError()).data

test('a manager hands over the second cash, and whoever comes second is refused', async ({ page, browser, pharmacy, signIn }) => {
  await closeToday(pharmacy)
  await page.context().addInitScript(() => (window.close = () => {})) // a printed receipt would be gone before it is read
  const slowPage = await browser.newPage({ hasTouch: true })
  await signIn(slowPage, pharmacy.manager)
  await chooseToday(slowPage)
  await sign(slowPage, { x: 40, y: 30 }) // nobody signs twice alike

  await signIn(page, pharmacy.manager)
  await chooseToday(page)
  await sign(page)
  const [receipt] = await Promise.all([page.waitForEvent('popup'), submit(page).tap()])
  await expect(page.getByText('Inkassatsiya qabul qilindi')).toBeVisible()
  await expect(receipt.locator('body')).toContainText("JAMI SUMMA 200 000 so'm")
  await expect(page.getByRole('button', { name: `${today} topshirilgan` })).toBeVisible()

  await submit(slowPage).tap()
  await expect(slowPage.getByText('Tanlangan kunlar allaqachon topshirilgan')).toBeVisible()
  expect(await storedAmounts(pharmacy)).toEqual([{ payment_type: 'uyga_pul', amount: 200_000 }])
  await slowPage.close()

  const [copy] = await Promise.all([page.waitForEvent('popup'), page.getByRole('button', { name: 'Chekni qayta chop etish' }).tap()])
  await expect(copy.locator('body')).toContainText('NUSXA')
  const { data: till } = await pharmacy.director.client
    .from('cash_ledger_balances')
    .select('current_balance')
    .eq('branch_id', pharmacy.branches[0])
  expect(till).toEqual([{ current_balance: 0 }])

  await page.goto('/sales')
  await expect(page.getByText("Kassada jami: 0 so'm")).toBeVisible()
  await expect(page.getByText("Sizda 200 000 so'm qoldi (kassadan chiqqani bilan)")).toBeVisible()
})

test('a finger or a wheel that goes on to scroll where the hand-over has opened is heard', async ({ page, pharmacy, signIn }) => {
  await closeToday(pharmacy)
  await page.setViewportSize({ width: 390, height: 640 })
  await signIn(page, pharmacy.manager)
  const phone = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    phone.send('Input.dispatchTouchEvent', { type, touchPoints })
  await chooseToday(page)
  const opener = page.getByRole('button', { name: /Inkassatsiya qilish$/, includeHidden: true })
  const { x = 0, y = 0, width = 0, height = 0 } = (await opener.boundingBox()) ?? {}
  const finger = { x: x + width / 2, y: y + height / 2 }
  const panel = page.locator('.dialog-panel')
  const scrolled = () => panel.evaluate(({ scrollTop }) => scrollTop)
  await panel.waitFor()
  await touch('touchStart', finger)
  for (const moved of [20, 40, 60, 80]) await touch('touchMove', { x: finger.x, y: finger.y - moved })
  await touch('touchEnd')
  await expect.poll(scrolled).toBeGreaterThan(0)

  await page.keyboard.press('Escape')
  await opener.tap()
  await panel.waitFor()
  await page.mouse.move(finger.x, finger.y)
  await page.mouse.wheel(0, 40)
  await expect.poll(scrolled).toBeGreaterThan(0)
})

test('without a network nothing is lost, and the same button books it once', async ({ page, pharmacy, signIn }) => {
  await closeToday(pharmacy)
  await signIn(page, pharmacy.manager)
  await chooseToday(page)
  await sign(page)
  await page.getByPlaceholder('Izoh (ixtiyoriy)').fill('Kuryer Botir')
  await cutNetwork(page)
  await submit(page).tap()
  await expect(page.getByText('Server bilan aloqa yo‘q. Qayta urinib ko‘ring')).toBeVisible()
  await restoreNetwork(page)
  await submit(page).tap()
  await expect(page.getByText('Inkassatsiya qabul qilindi')).toBeVisible()
  const { data } = await pharmacy.director.client.from('cash_collections').select('amount, note')
  expect(data).toEqual([{ amount: 200_000, note: 'Kuryer Botir' }])
})

test('a hand-over whose answer got lost is seen as booked', async ({ page, pharmacy, signIn }) => {
  await closeToday(pharmacy)
  await signIn(page, pharmacy.manager)
  await chooseToday(page)
  await sign(page)
  await loseAnswer(page, 'rpc/inkassatsiya_topshir')
  await submit(page).dblclick()
  await expect(page.getByText('Server bilan aloqa yo‘q. Qayta urinib ko‘ring')).toBeVisible()
  await expect(page.getByRole('dialog').getByText("0 so'm", { exact: true })).toHaveCount(2)
  await page.getByRole('button', { name: 'Bekor qilish' }).tap()
  await expect(page.getByRole('button', { name: `${today} topshirilgan` })).toBeVisible()
  expect(await storedAmounts(pharmacy)).toHaveLength(1)
})

test('an amount that changes under the pen is signed anew', async ({ page, pharmacy, signIn }) => {
  await closeToday(pharmacy)
  await signIn(page, pharmacy.manager)
  await chooseToday(page)
  await sign(page)
  await expect(submit(page)).toBeEnabled()
  await pharmacy.director.client.from('sales').update({ uyga_pul: 350_000 }).eq('sana', today).throwOnError()
  await expect(page.getByRole('dialog').getByText("250 000 so'm")).toHaveCount(2)
  await expect(submit(page)).toBeDisabled()
})

test('an employee looks on, and the backend refuses him too', async ({ page, pharmacy, signIn }) => {
  await closeToday(pharmacy)
  await signIn(page, pharmacy.employee, '/cash-collections')
  await expect(page.getByText('Inkassatsiyani faqat direktor yoki menejer topshiradi')).toBeVisible()
  await page.getByRole('button', { name: `${today} topshirilmagan` }).tap()
  await expect(page.getByRole('dialog', { name: today })).toContainText("Qoldiq: 1 000 000 so'm")

  const [own, other] = pharmacy.branches
  const attempts = [
    { person: pharmacy.employee, branch: own },
    { person: pharmacy.manager, branch: other },
  ]
  for (const { person, branch } of attempts) {
    const request = { _branch_id: branch, _payment_type: 'naxt', _kunlar: [today], _signature: 'data:image/png;base64,AA==', _izoh: null }
    const { error } = await person.client.rpc('inkassatsiya_topshir', request)
    expect(error?.message).toBe('Bu amal uchun ruxsat yo‘q')
  }
  expect(await storedAmounts(pharmacy)).toEqual([])
})

test('whoever hands over a whole month reads that an earlier one is still open', async ({ page, pharmacy, signIn, goTo }) => {
  const { client, id: user_id } = pharmacy.manager
  await goTo('2026-10-02')
  for (const sana of ['2026-09-30', '2026-10-01']) {
    await client.from('sales').insert({ user_id, branch_id: pharmacy.branches[0], sana, naxt: 500_000 }).throwOnError()
  }
  await signIn(page, pharmacy.manager, '/cash-collections')
  const left = page.getByText('Oldingi oylardan qolgan pul bunga kirmaydi')
  await page.getByRole('button', { name: 'Hammasini tanlash' }).tap()
  await expect(left).toBeVisible()
  await page.getByRole('button', { name: 'Oldingi oy' }).tap()
  await page.getByRole('button', { name: 'Hammasini tanlash' }).tap()
  await expect(page.getByRole('button', { name: /^1 kun/ })).toBeVisible()
  await expect(left).toBeHidden()
})

test('the director finds days that were left behind and closes the old period', async ({ page, pharmacy, signIn }) => {
  const { client, id: user_id } = pharmacy.director
  const sale = { user_id, branch_id: pharmacy.branches[0] }
  await client.from('sales').insert([
    { ...sale, sana: dayAfter(-2), naxt: 500_000 },
    { ...sale, sana: dayAfter(-1), naxt: 700_000 },
  ])
  await signIn(page, pharmacy.director, '/cash-collections')
  await expect(page.getByText("Qolib ketganlar: 1 ta (jami 1,2 mln so'm)")).toBeVisible()

  await page.getByRole('button', { name: 'Eski davrni yopish' }).tap()
  const dialog = page.getByRole('dialog')
  await dialog.getByLabel('Sana (shu sanagacha)').fill(today)
  await dialog.getByRole('button', { name: 'Yopish' }).tap()
  await expect(dialog.getByText('Bugundan oldingi sanani tanlang')).toBeVisible()
  await dialog.getByLabel('Sana (shu sanagacha)').fill(dayAfter(-1))
  await dialog.getByRole('button', { name: 'Yopish' }).tap()
  await expect(page.getByText('Eski davr yopildi').first()).toBeVisible()
  await expect(dialog.getByText("2 kun · 1 200 000 so'm")).toBeVisible()
  await dialog.getByRole('button', { name: 'Yopish' }).tap()
  await expect(page.getByText('Qolib ketganlar')).toBeHidden()
  expect((await client.from('cash_ledger').select('id')).data).toEqual([])
})

test('anybody checks a printed receipt', async ({ page, pharmacy }) => {
  const { client, id: created_by } = pharmacy.director
  const [supplier_id, transaction_id, id] = [randomUUID(), randomUUID(), randomUUID()]
  await client.from('suppliers').insert({ id: supplier_id, nom: 'Asklepiy', initial_debt: 50_000 }).throwOnError()
  const paid = { supplier_id, created_by, miqdor: 50_000, sana: today, tur: 'tolov', payment_source: 'director' }
  await client
    .from('supplier_transactions')
    .insert({ id: transaction_id, ...paid })
    .throwOnError()
  const receipt = { supplier_id, transaction_id, created_by, receipt_html: '', receipt_type: 'tolov', amount: 50_000 }
  await client
    .from('receipts')
    .insert({ id, ...receipt })
    .throwOnError()

  await page.goto(`/receipt/${id}`)
  await expect(page.getByText('Tasdiqlangan')).toBeVisible()
  await expect(page.getByText('Asklepiy')).toBeVisible()
  await client.rpc('audit_soft_delete', {
    _table_name: 'supplier_transactions',
    _record_id: transaction_id,
    _reason: 'xato kiritilgan',
  })
  await page.reload()
  await expect(page.getByText('Bekor qilingan')).toBeVisible()
  await page.goto('/receipt/salom')
  await expect(page.getByText('Kvitansiya topilmadi')).toBeVisible()

  await page.route('**/rpc/verify_receipt', (route) => route.abort())
  await page.goto(`/receipt/${id}`)
  await expect(page.getByText('Server bilan aloqa yo‘q. Qayta urinib ko‘ring')).toBeVisible()
  await page.unroute('**/rpc/verify_receipt')
  await page.getByRole('button', { name: 'Qayta urinish' }).tap()
  await expect(page.getByText('Bekor qilingan')).toBeVisible()
})

test('the last year’s takings stand against what was handed over of them', async ({ page, pharmacy, openPiece }) => {
  const { client, id: user_id } = pharmacy.director
  const sale = { user_id, branch_id: pharmacy.branches[0] }
  await client.from('sales').insert([
    { ...sale, sana: dayAfter(-400), naxt: 9_000_000 },
    { ...sale, sana: dayAfter(-3), naxt: 300_000 },
    { ...sale, sana: dayAfter(-1), naxt: 700_000 },
  ])
  const close = { _gacha: dayAfter(-2), _branch_id: null, _payment_type: null, _izoh: null }
  await client.rpc('inkassatsiya_eski_yopish', close).throwOnError()
  await openPiece(page, pharmacy.director, 'CollectionStatusWidget')
  await expect(page.getByText('30.0% topshirilgan')).toBeVisible()
  await expect(page.getByTitle(/^700\s000 so'm$/)).toHaveCount(2)

  await page.route('**/rest/v1/sales?*', (route) => route.abort())
  await page.reload()
  await expect(page.getByText("Ma'lumot yuklanmadi")).toHaveCount(2)
})
