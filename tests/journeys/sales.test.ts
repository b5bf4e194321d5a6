import { dayAfter, inUzbek, today } from './days.ts'
import { cutNetwork, restoreNetwork, turnAway } from './device.ts'
import { expect, test } from './fixtures.ts'
import { amount, bankCash, press, runUntil, saveSale } from './steps.ts'

const dayTaken = 'Ushbu filial va sana uchun savdo allaqachon kiritilgan'
const offlineSaved = 'Offline saqlandi — internet qaytganda sinxronlanadi'

test('an employee enters the takings and a return, and the director sees the till follow', async ({ page, browser, pharmacy, signIn }) => {
  const { id, client } = pharmacy.director
  const earlier = { user_id: id, branch_id: pharmacy.branches[0], sana: dayAfter(-1), uyga_pul: 500_000 }
  await client.from('sales').insert(earlier).throwOnError()
  const directorsPage = await browser.newPage()
  await signIn(directorsPage, pharmacy.director, '/sales')
  await directorsPage.getByLabel('Filial').click()
  await directorsPage.getByRole('option', { name: 'Chilonzor' }).click()
  await expect(directorsPage.getByText("Sizda 0 so'm qoldi")).toBeVisible()

  await signIn(page, pharmacy.employee, '/sales')
  await amount(page, bankCash).fill('1000000')
  await amount(page, 'Humo').fill('200000')
  await amount(page, 'Ikkinchi kassa').fill('300000')
  await page.getByRole('button', { name: 'Qaytarib olingan tovar' }).click()
  await amount(page, 'Qaytarilgan summa').fill('60000')
  await expect(page.getByText("Sizda 240 000 so'm qoldi")).toBeVisible()
  await saveSale(page)
  await expect(page.getByText("🎉 Savdo ma'lumotlari saqlandi")).toBeVisible()
  await expect(page.getByText(`Qaytarib olingan tovar ${inUzbek(today())} smenasiga yozildi.`)).toBeVisible()
  await expect(page.getByText('Bu kunning savdosi kiritilgan', { exact: true })).toBeInViewport()
  for (const screen of [page, directorsPage]) {
    await expect(screen.getByText("Sizda 240 000 so'm qoldi")).toBeVisible()
    await expect(screen.getByText("Kassada jami: 740 000 so'm")).toBeVisible()
    await expect(screen.getByText('hali saqlanmagan')).toBeHidden()
  }

  const { data: sales } = await client.from('sales').select('sana, naxt, haqiqiy_naxt, humo, uyga_pul, user_id').eq('sana', today())
  const { id: user_id } = pharmacy.employee
  expect(sales).toEqual([{ sana: today(), naxt: 1_000_000, haqiqiy_naxt: 1_000_000, humo: 200_000, uyga_pul: 300_000, user_id }])
  const { data: movements } = await client.from('cash_ledger').select('category, amount, balance_after').eq('sana', today()).order('txn_no')
  expect(movements).toEqual([
    { category: 'sale_second_cash', amount: 300_000, balance_after: 800_000 },
    { category: 'customer_return', amount: 60_000, balance_after: 740_000 },
  ])
  await directorsPage.close()
})

test('a sale without a network waits on the phone, through a restart, and its author can correct it', async ({
  page,
  context,
  pharmacy,
  signIn,
}) => {
  await signIn(page, pharmacy.manager, '/sales')
  await expect(page.getByText("Sizda 0 so'm qoldi")).toBeVisible()
  await cutNetwork(page)
  await amount(page, 'Click').fill('70000')
  await page.getByRole('button', { name: 'Qaytarib olingan tovar' }).click()
  await amount(page, 'Qaytarilgan summa').fill('60000')
  await saveSale(page)
  await expect(page.getByText(offlineSaved)).toBeVisible()
  await expect(page.getByText('1 ta sinxronlanmagan')).toBeVisible()
  await expect(page.getByText('Hali yuborilmagan:')).toBeVisible()
  await page.close()

  const reopened = await context.newPage()
  await reopened.goto('/sales')
  await expect(reopened.getByText('1 ta sinxronlanmagan')).toBeVisible()
  await press(reopened, 'Tuzatish')
  await saveSale(reopened) // nothing was wrong
  await expect(reopened.getByText(offlineSaved)).toBeVisible()
  await press(reopened, 'Tuzatish')
  await expect(amount(reopened, 'Click')).toHaveValue('70,000')
  await amount(reopened, 'Click').fill('90000')
  await expect(amount(reopened, 'Qaytarilgan summa')).toHaveValue('60,000')
  await reopened.getByRole('button', { name: 'Saqlash', exact: true }).click()
  await expect(reopened.getByRole('alertdialog')).toContainText("Qaytarib olingan tovar: −60 000 so'm")
  await reopened.getByRole('button', { name: 'Ha, saqlash' }).click()
  await expect(reopened.getByText("Shu kunga avval kiritilgan 70 000 so'm o'rniga.")).toBeVisible()
  await restoreNetwork(reopened)
  await expect(reopened.getByText('1 ta sinxronlanmagan')).toBeHidden()
  const { data: sales } = await pharmacy.director.client.from('sales').select('id, client_event_id, click')
  expect(sales).toEqual([{ id: expect.any(String), client_event_id: sales?.[0]?.id, click: 90_000 }])
  expect((await pharmacy.director.client.from('customer_returns').select('summa')).data).toEqual([{ summa: 60_000 }])
})

test('the second of two quick taps does not answer whether the sale is right', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.employee, '/sales')
  await amount(page, bankCash).fill('1000000')
  await page.getByRole('button', { name: 'Saqlash', exact: true }).dblclick({ delay: 100 })
  await expect(page.getByRole('alertdialog').getByRole('button', { name: 'Ha, saqlash' })).toBeEnabled()
})

test('a phone with a signal on which nothing answers keeps the sale, and the corrected sum is the one that is stored', async ({
  page,
  pharmacy,
  signIn,
}) => {
  await page.clock.install()
  await signIn(page, pharmacy.employee, '/sales')
  await expect(page.getByText("Sizda 0 so'm qoldi")).toBeVisible()
  await page.route(/\/(auth|rest)\/v1\//, () => {})
  for (const [typed, answer] of [
    ['5000000', offlineSaved],
    ['500000', "Shu kunga avval kiritilgan 5 000 000 so'm o'rniga."],
  ] as const) {
    if (typed === '500000') await press(page, 'Tuzatish')
    await amount(page, bankCash).fill(typed)
    await saveSale(page)
    await expect(page.getByRole('button', { name: 'Saqlanmoqda...' })).toBeVisible()
    await runUntil(page.getByText(answer), 1000)
  }
  await expect(page.getByRole('img', { name: 'Internet yo‘q — 1 ta yozuv qurilmada saqlandi' })).toBeVisible()

  await page.unroute(/\/(auth|rest)\/v1\//)
  // In steps that leave the requests time: within a minute the phone looks for the network again.
  await expect(async () => {
    await page.clock.runFor(2000)
    expect((await pharmacy.director.client.from('sales').select('naxt')).data).toEqual([{ naxt: 500_000 }])
  }).toPass({ intervals: [100] })
  await expect(page.getByRole('img', { name: "Barcha ma'lumotlar saqlandi" })).toBeVisible()
})

test('a day takes one sale, and a branch only that of its own people', async ({ page, pharmacy, signIn }) => {
  const [own, other] = pharmacy.branches
  const { client, id: user_id } = pharmacy.employee
  const row = { user_id, sana: today(), humo: 5000, qora_kassa: 700 }
  expect((await client.from('sales').insert({ ...row, branch_id: other })).error).toMatchObject({ code: '42501' })

  await signIn(page, pharmacy.employee, `/sales?date=${today()}&branch=${other}`)
  await expect(page.getByLabel('Filial')).toBeHidden()
  // A colleague closes the day, of which this phone does not hear.
  await page.route('**/rest/v1/sales?select=naxt*', (route) => route.abort())
  expect((await client.from('sales').insert({ ...row, branch_id: own })).error).toBeNull()
  await amount(page, 'Humo').fill('9000')
  await amount(page, "Ortiqcha summa (chekda yo'q, kassada bor)").press('Enter')
  await expect(page.getByRole('alertdialog')).toContainText(`Chilonzor · ${inUzbek(today())} · 9 000 so'm`)
  await page.unroute('**/rest/v1/sales?select=naxt*')
  await page.getByRole('button', { name: 'Ha, saqlash' }).click()
  await expect(page.getByText(`${dayTaken}. Tahrirlash sahifasidan o'zgartiring.`)).toBeVisible()
  await expect(page.getByText('Direktorga ayting', { exact: true })).toBeVisible()

  // From then on the day shows what it has brought, and takes nothing.
  await expect(page.getByText('Siz yozgan raqamlar bu savdoga kirmagan: Humo 9 000.')).toBeInViewport()
  await expect(page.getByText('Jami savdo aylanmasi')).toBeVisible()
  await expect(page.getByRole('definition')).toHaveText(['5 000', '700'])
  await expect(amount(page, 'Humo')).toBeHidden()
  await expect(page.getByRole('button', { name: 'Saqlash', exact: true })).toBeHidden()
  await page.getByRole('link', { name: 'Qaytarish kiritish' }).click()
  await expect(page.getByRole('heading', { name: 'Xarajatlar', exact: true })).toBeVisible()
  await page.goBack()
  await page.reload()
  await expect(page.getByText('Jami savdo aylanmasi')).toBeVisible()
  const draft = page.getByText("Saqlanmagan ma'lumot topildi")
  await expect(draft).toBeHidden()
  await page.goto(`/sales?date=${dayAfter(-1)}`)
  await amount(page, 'Humo').fill('8000')
  await expect(page.getByText(/^Avto-saqlandi \d/)).toBeVisible()
  await page.goto('/sales')
  await expect(draft).toBeVisible()
  await expect(page.getByText('Jami savdo aylanmasi')).toBeVisible()
  await turnAway(page)
  await cutNetwork(page)
  await page.reload()
  await expect(page.getByText('Internet yo‘q', { exact: true })).toBeVisible()
  await expect(page.getByText('Jami savdo aylanmasi')).toBeVisible()
})

test('a return that waits longer than its sale stands beside it', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.employee, '/sales')
  await page.route('**/rest/v1/customer_returns*', (route) => (route.request().method() === 'POST' ? route.abort() : route.fallback()))
  await amount(page, 'Humo').fill('9000')
  await press(page, 'Qaytarib olingan tovar')
  await amount(page, 'Qaytarilgan summa').fill('3000')
  await saveSale(page)
  await expect(page.getByText('hali yuborilmagan')).toBeVisible()
  await expect(page.getByRole('definition')).toHaveText(['9 000', '−3 000'])
})

test('who has forgotten yesterday’s sale is led to its day', async ({ page, backend, pharmacy, signIn }) => {
  const { client, id: user_id } = pharmacy.employee
  await backend.database.owner.query("update branches set created_at = now() - interval '9 days'")
  await client
    .from('sales')
    .insert({ user_id, branch_id: pharmacy.branches[0], sana: dayAfter(-2), humo: 5000 })
    .throwOnError()
  await signIn(page, pharmacy.employee, '/sales')
  const missing = page.getByRole('button', { name: `${inUzbek(dayAfter(-1))} savdosi kiritilmagan` })
  await missing.tap()
  await expect(page.getByLabel('Savdo sanasi')).toHaveText(inUzbek(dayAfter(-1)))
  await amount(page, 'Humo').fill('9000')
  await saveSale(page)
  await expect(page.getByText(`${inUzbek(dayAfter(-1))} sanasiga yozildi.`)).toBeVisible()
  await expect(page.getByLabel('Savdo sanasi')).toHaveText(inUzbek(today()))
  await expect(missing).toBeHidden()
  expect((await client.from('sales').select('sana').eq('humo', 9000)).data).toEqual([{ sana: dayAfter(-1) }])
})

test('who looks at a day that is sold already finds what he was typing for today again', async ({ page, pharmacy, signIn }) => {
  const { client, id: user_id } = pharmacy.employee
  const sale = { user_id, branch_id: pharmacy.branches[0], sana: dayAfter(-1), humo: 5000 }
  await client.from('sales').insert(sale).throwOnError()
  await signIn(page, pharmacy.employee, '/sales')
  await amount(page, 'Humo').fill('9000')
  await expect(page.getByText(/^Avto-saqlandi \d/)).toBeVisible()
  await page.getByLabel('Savdo sanasi').click()
  await page
    .locator(`[data-day="${dayAfter(-1)}"]`)
    .getByRole('button')
    .click()
  await expect(page.getByText('Bu kunning savdosi kiritilgan', { exact: true })).toBeVisible()
  await page.waitForTimeout(700) // a draft is stored by then
  await page.reload()
  await press(page, 'Davom ettirish')
  await expect(amount(page, 'Humo')).toHaveValue('9,000')
  await expect(page.getByLabel('Savdo sanasi')).toHaveText(inUzbek(today()))
})

test('a page left open past midnight says whose day it enters, and offers the new one', async ({ page, pharmacy, signIn }) => {
  await page.clock.install({ time: '2026-12-31T23:50:00+05:00' })
  await signIn(page, pharmacy.employee, '/sales')
  await amount(page, 'Humo').fill('9000')
  await expect(page.getByText('Orqaga sana tanlandi')).toBeHidden()
  await page.clock.runFor('20:00')
  await expect(page.getByText("Orqaga sana tanlandi — savdo o'sha kunga yoziladi")).toBeVisible()
  await page.getByLabel('Savdo sanasi').click()
  await page.getByRole('button', { name: /^Bugun/ }).click()
  await expect(page.getByLabel('Savdo sanasi')).toHaveText('01.01.2027')
})

test('a sale whose answer got lost is stored once, with its return', async ({ page, pharmacy, signIn }) => {
  await page.clock.install()
  await signIn(page, pharmacy.director, `/sales?date=2026-10-01&branch=${pharmacy.branches[1]}`)
  await expect(page.getByLabel('Filial')).toHaveText('Yunusobod')
  await amount(page, bankCash).fill('800000')
  await page.getByRole('button', { name: 'Qaytarib olingan tovar' }).click()
  await amount(page, 'Qaytarilgan summa').fill('5000')

  let arrived = () => {}
  const arrival = new Promise<void>((resolve) => {
    arrived = resolve
  })
  await page.route('**/rest/v1/sales?*', async (route) => {
    if (route.request().method() !== 'POST') return route.fallback()
    await route.fetch()
    arrived()
  })
  const save = page.getByRole('button', { name: 'Saqlash', exact: true })
  await save.dblclick()
  await arrival
  await page.clock.runFor(10_000)
  await expect(page.getByText(offlineSaved)).toBeVisible()

  await page.unroute('**/rest/v1/sales?*')
  const { client } = pharmacy.director
  await expect.poll(async () => (await client.from('customer_returns').select('summa')).data).toEqual([{ summa: 5000 }])
  expect((await client.from('sales').select('sana, naxt')).data).toEqual([{ sana: '2026-10-01', naxt: 800_000 }])
})

test('a return waits with its sale, and goes into the same day', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.employee, '/sales')
  await expect(page.getByText("Sizda 0 so'm qoldi")).toBeVisible()
  await cutNetwork(page)
  await amount(page, 'Ikkinchi kassa').fill('90000')
  await page.getByRole('button', { name: 'Qaytarib olingan tovar' }).click()
  await amount(page, 'Qaytarilgan summa').fill('20000')
  await saveSale(page)
  await expect(page.getByText('Yuborilmagan savdo bilan')).toBeVisible()
  await expect(page.getByText("Sizda 70 000 so'm qoldi")).toBeVisible()

  await restoreNetwork(page)
  await expect(page.getByText('Yuborilmagan savdo bilan')).toBeHidden()
  await expect(page.getByText("Sizda 70 000 so'm qoldi")).toBeVisible()
  expect((await pharmacy.director.client.from('customer_returns').select('summa, sana')).data).toEqual([{ summa: 20_000, sana: today() }])
})

test('a phone with a wrong date says so above sale and expense', async ({ page, pharmacy, signIn }) => {
  await page.clock.install({ time: Date.now() - 24 * 3600_000 })
  await signIn(page, pharmacy.employee, '/sales')
  const notice = page.getByRole('note').filter({ hasText: 'Telefonda sana noto‘g‘ri' })
  await expect(notice).toBeVisible()
  await page.getByRole('link', { name: 'Xarajatlar', exact: true }).tap()
  await expect(page.getByRole('heading', { name: 'Yangi xarajat' })).toBeVisible()
  await expect(notice).toBeVisible()
  await cutNetwork(page)
  await page.clock.setSystemTime(Date.now())
  await page.clock.runFor(20_000)
  await expect(notice).toBeHidden()
})
