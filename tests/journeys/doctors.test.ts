import type { Page } from '@playwright/test'
import type { Pharmacy } from '../../local-backend/testPeople.ts'
import { dayAfter } from './days.ts'
import { cutNetwork, restoreNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'
import { press, pressInRow } from './steps.ts'

const amount = (page: Page, label: string) => page.getByRole('textbox', { name: label })
const tab = (page: Page, name: string) => page.getByRole('tab', { name }).click()

// The browser of the tests has no printer, and does not outlive the attempt.
test.beforeEach(({ context }) => context.addInitScript(() => (window.print = () => {})))

const secondCash = async ({ director, branches }: Pharmacy) =>
  (await director.client.from('cash_ledger_balances').select('current_balance').eq('branch_id', branches[0]).single()).data?.current_balance

/** A doctor of the first branch, and the address of his page. */
async function addDoctor({ director, branches }: Pharmacy) {
  const row = { id: crypto.randomUUID(), ism: 'Karim Sodiqov', branch_id: branches[0] }
  await director.client.from('doctors').insert(row).throwOnError()
  return { ...row, address: `/doctors/${row.id}` }
}

async function writeReason(page: Page) {
  await page.getByRole('dialog').getByRole('textbox').fill('Xato kiritilgan')
  await page.getByRole('dialog').getByRole('button', { name: 'Bekor qilish' }).click()
}

test('a director adds a doctor with a product, pays him and cancels the payment', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.director, '/doctors')
  await press(page, "Shifokor qo'shish")
  await page.getByLabel('Ism *').fill('Karim Sodiqov')
  await page.getByRole('combobox', { name: 'Filial' }).click()
  await page.getByRole('option', { name: 'Chilonzor' }).click()
  await press(page, 'Saqlash')
  await expect(page.getByText("Shifokor qo'shildi")).toBeVisible()
  await press(page, 'Karim Sodiqov')

  await expect(page.getByRole('button', { name: 'Mahsulot kerak' })).toBeDisabled()
  await press(page, "Mahsulot qo'shish")
  await page.getByPlaceholder('Mahsulot nomi').fill('Paratsetamol')
  await amount(page, '1 dona uchun bonus').fill('12000')
  await amount(page, 'Soni').fill('5')
  await press(page, 'Saqlash (1)')
  await expect(page.getByText("1 ta mahsulot qo'shildi")).toBeVisible()

  await press(page, "Bonus to'lash")
  await page.getByRole('combobox', { name: 'Mahsulot' }).click()
  await page.getByRole('button', { name: 'Paratsetamol' }).click()
  await amount(page, 'Bonus summasi').fill('30000')
  await expect(amount(page, 'Miqdor (dona)')).toHaveValue('2.5')
  await expect(page.getByText("Eng yaqin: 24 000 so'm yoki 36 000 so'm.")).toBeVisible()
  await expect(page.getByRole('button', { name: "To'lash", exact: true })).toBeDisabled()
  await amount(page, 'Miqdor (dona)').fill('3')
  await expect(amount(page, 'Bonus summasi')).toHaveValue('36,000')
  await press(page, "To'lash")
  await expect(page.getByText("36 000 so'm to'landi va xarajatga yozildi")).toBeVisible()
  await expect(page.getByText('60% bajarildi')).toBeVisible()
  expect(await secondCash(pharmacy)).toBe(-36_000)

  await tab(page, "To'lovlar (1)")
  await pressInRow(page, 'Bekor qilish')
  await writeReason(page)
  await expect(page.getByText('🗑️ Yozuv bekor qilindi')).toBeVisible()
  await tab(page, 'Maqsadlar (1)')
  await expect(page.getByText('0% bajarildi', { exact: true })).toBeVisible()
  expect(await secondCash(pharmacy)).toBe(0)
})

test('whoever taps again and again pays a doctor once', async ({ page, pharmacy, signIn }) => {
  const doctor = await addDoctor(pharmacy)
  await signIn(page, pharmacy.director, doctor.address)
  await press(page, "Qo'shimcha bonus")
  await amount(page, 'Summa').fill('50000')
  await page.evaluate(() => {
    const tapAgain = ({ target, clientX, clientY }: MouseEvent) => {
      for (let ms = 20; ms < 500; ms += 20) setTimeout(() => (target as HTMLElement).click(), ms)
      // One may come when the dialog is gone, and must not press what the page has there.
      const closing = new MutationObserver(() => {
        if (document.querySelector('[role=dialog]')) return
        closing.disconnect()
        document.body.dataset.lastTapMeets = document.elementFromPoint(clientX, clientY)?.closest('#root') ? 'the page' : 'nothing'
      })
      closing.observe(document.body, { subtree: true, childList: true })
    }
    addEventListener('click', tapAgain, { once: true })
  })
  await press(page, "To'lash")
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect.poll(() => secondCash(pharmacy)).toBe(-50_000)
  await expect(page.locator('body')).toHaveAttribute('data-last-tap-meets', 'nothing')
})

test('a dialog that a busy device still shows pays no doctor twice', async ({ page, pharmacy, signIn }) => {
  await page.emulateMedia({ reducedMotion: 'no-preference' })
  await page.setViewportSize({ width: 1280, height: 800 }) // there it fades in its place
  const doctor = await addDoctor(pharmacy)
  await signIn(page, pharmacy.director, doctor.address)
  await press(page, "Qo'shimcha bonus")
  await amount(page, 'Summa').fill('50000')
  await page.addStyleTag({ content: ':root { --animate-fade-out: fade-out 3s }' })
  const pay = page.getByRole('dialog').getByRole('button', { name: "To'lash" })
  await pay.click()
  await expect(page.getByText("50 000 so'm qo'shimcha bonus to'landi")).toBeVisible()
  await expect(pay).toBeEnabled() // it has rested
  await pay.click({ force: true })
  await expect(page.getByRole('dialog')).toBeHidden()
  expect(await secondCash(pharmacy)).toBe(-50_000)
})

test('a promised bonus is paid once, also from a page that was opened before', async ({ page, browser, pharmacy, signIn }) => {
  const { address } = await addDoctor(pharmacy)
  const theirs = await browser.newPage()
  await signIn(theirs, pharmacy.director, address)
  await press(theirs, 'Mahsulotsiz bonus tayinlash')
  await signIn(page, pharmacy.manager, address)
  await press(page, 'Mahsulotsiz bonus tayinlash')
  await amount(page, 'Bonus summasi').fill('100000')
  await press(page, 'Tayinlash')
  await expect(page.getByText("Karim Sodiqov uchun 100 000 so'm bonus tayinlandi")).toBeVisible()
  expect(await secondCash(pharmacy)).toBe(0)
  await expect(theirs.getByText("Hozirgina tayinlandi: 100 000 so'm")).toBeVisible()
  await press(theirs, 'Bekor qilish')

  await tab(theirs, 'Tayinlangan (1)')
  await press(theirs, "To'lash")

  await tab(page, 'Tayinlangan (1)')
  await press(page, "To'lash")
  await amount(page, "To'lov summasi").fill('40000')
  await page.getByRole('dialog').getByRole('button', { name: "To'lash", exact: true }).click()
  await expect(page.getByText("40 000 so'm to'landi · qoldiq 60 000 so'm")).toBeVisible()
  await tab(page, "To'lovlar (1)")
  await expect(page.getByRole('button', { name: 'Qayta chop etish' })).toBeVisible()
  await expect(page.getByRole('button', { name: 'Bekor qilish' })).toHaveCount(0)

  const pay = theirs.getByRole('dialog').getByRole('button', { name: "To'lash", exact: true })
  await expect(amount(theirs, "To'lov summasi")).toHaveValue('100,000')
  await expect(theirs.getByText("Qoldiqdan oshib ketdi — maksimal 60 000 so'm")).toBeVisible()
  await expect(theirs.getByText("Hozirgina to'landi: 40 000 so'm")).toBeVisible()
  await press(theirs, "Hammasini to'lash")
  await pay.click()
  await expect(theirs.getByRole('button', { name: "To'liq to'langan" })).toBeDisabled()
  expect(await secondCash(pharmacy)).toBe(-100_000)
  await theirs.close()
})

test('a doctor who has moved is paid once, whoever has his page open', async ({ page, browser, pharmacy, signIn }) => {
  const { director, manager, branches } = pharmacy
  const { id, address } = await addDoctor(pharmacy)
  const { client } = director
  const today = dayAfter(0)
  const own = { doctor_id: id, transaction_date: today }
  await client.from('doctors').update({ branch_id: branches[1] }).eq('id', id).throwOnError()
  await client
    .from('doctor_products')
    .insert({ ...own, product_name: 'Nazivin', bonus_per_unit: 10_000, target_quantity: 50 })
    .throwOnError()
  await client
    .from('doctor_bonus_commitments')
    .insert({ ...own, branch_id: branches[1], amount: 300_000 })
    .throwOnError()

  await signIn(page, director, address)
  const payUnits = async (on: Page, units: string) => {
    await press(on, "Bonus to'lash")
    await on.getByRole('combobox', { name: 'Mahsulot' }).click()
    await on.getByRole('button', { name: 'Nazivin' }).click()
    await amount(on, 'Miqdor (dona)').fill(units)
  }
  const pay = (on: Page) => on.getByRole('dialog').getByRole('button', { name: "To'lash", exact: true }).click()
  await payUnits(page, '30')
  await pay(page)
  await expect(page.getByText('60% bajarildi')).toBeVisible()

  // His new branch knows what he got and was promised in the old one, and two people are about to pay the same units.
  await client.from('doctors').update({ branch_id: branches[0] }).eq('id', id).throwOnError()
  const theirs = await browser.newPage()
  await theirs.addInitScript(() => (window.print = () => {}))
  await signIn(theirs, manager, address)
  await expect(theirs.getByText('60% bajarildi')).toBeVisible()
  await payUnits(page, '20')
  await payUnits(theirs, '20')
  await pay(theirs)
  await expect(page.getByText("Hozirgina to'landi: 200 000 so'm")).toBeVisible()
  await expect(page.getByText("Shu paytgacha to'langan: 50 / 50 dona")).toBeVisible()
  await page.getByRole('dialog').getByRole('button', { name: 'Bekor qilish' }).click()
  await expect(page.getByText('100% bajarildi')).toBeVisible()

  await tab(theirs, 'Tayinlangan (1)')
  await press(theirs, "To'lash")
  await amount(theirs, "To'lov summasi").fill('100000')
  await pay(theirs)
  await expect(theirs.getByText("100 000 so'm to'landi · qoldiq 200 000 so'm")).toBeVisible()
  expect(await secondCash(pharmacy)).toBe(-300_000)
  await theirs.close()

  await page.goto('/doctors')
  await expect(page.getByText("200 000 so'm")).toBeVisible()
  await press(page, 'Analitika')
  const figure = (name: string) => page.getByRole('button', { name })
  await expect(figure("To'langan")).toContainText('600 000')
  await expect(figure('Qoldiq')).toContainText('200 000')
  await expect(figure('Retseptlar')).toContainText('2')
})

test('a payment whose answers get lost is booked once, or not at all', async ({ page, pharmacy, signIn }) => {
  const { client } = pharmacy.director
  const { address } = await addDoctor(pharmacy)
  const booked = async () => {
    const { data: payments } = await client.from('doctor_bonus_payments').select('amount')
    const { data: expenses } = await client.from('expenses').select('miqdor')
    return { payments: payments?.map((row) => row.amount), expenses: expenses?.map((row) => row.miqdor) }
  }
  await signIn(page, pharmacy.director, address)
  await press(page, "Qo'shimcha bonus")
  const pay = page.getByRole('dialog').getByRole('button', { name: "To'lash", exact: true })
  await amount(page, 'Summa *').fill('50000')

  // Without a network nothing is sent, and the amount can still be changed.
  await cutNetwork(page)
  await pay.click()
  await expect(page.getByText('Server bilan aloqa yo‘q')).toBeVisible()
  await amount(page, 'Summa *').fill('70000')
  await restoreNetwork(page)

  // The expense arrives, its answer does not.
  const loseAnswer = async (path: string) => {
    await page.route(path, async (route) => {
      await route.fetch()
      await route.abort()
    })
  }
  await loseAnswer('**/rest/v1/expenses*')
  await pay.click()
  await expect(page.getByText("Yozuvning bir qismi saqlangan bo'lishi mumkin")).toBeVisible()
  await expect(amount(page, 'Summa *')).toBeDisabled()
  expect(await booked()).toEqual({ payments: [], expenses: [70_000] })
  await page.unrouteAll({ behavior: 'wait' })
  await page.getByRole('dialog').getByRole('button', { name: 'Bekor qilish' }).click()
  await expect(page.getByRole('dialog')).toBeHidden()
  expect(await booked()).toEqual({ payments: [], expenses: [] })

  // The payment arrives, its answer does not: the expense cannot be taken back, so all is well.
  await press(page, "Qo'shimcha bonus")
  await amount(page, 'Summa *').fill('80000')
  await loseAnswer('**/rest/v1/doctor_bonus_payments*')
  await pay.click()
  await expect(page.getByText("80 000 so'm qo'shimcha bonus to'landi")).toBeVisible()
  const once = { payments: [80_000], expenses: [80_000] }
  expect(await booked()).toEqual(once)

  // The application is closed between the two records: the next start takes the first one back.
  await page.unrouteAll({ behavior: 'wait' })
  await page.route('**/rest/v1/doctor_bonus_payments*', () => {})
  await press(page, "Qo'shimcha bonus")
  await amount(page, 'Summa *').fill('90000')
  await pay.click()
  await expect.poll(async () => (await booked()).expenses).toHaveLength(2)
  await page.goto('/doctors')
  await expect.poll(booked).toEqual(once)
})
