import { expect, type Locator, type Page } from '@playwright/test'
import type { RunningBackend } from '../../local-backend/server.ts'
import { forgetPublicHolidays, type Pharmacy, testPassword } from '../../local-backend/testPeople.ts'
import { dayAfter } from './days.ts'

// What users of several journeys do.

export async function fillSignIn(page: Page, code: string, login: string, password = testPassword) {
  await page.getByLabel('Dorixona ID').fill(code)
  await page.getByLabel('Login').fill(login)
  await page.getByLabel('Parol', { exact: true }).fill(password)
  await page.getByRole('button', { name: 'Kirish' }).click()
}

export async function tapSignOut(page: Page) {
  await page.getByRole('button', { name: 'Menyuni ochish' }).click()
  await page.getByRole('button', { name: 'Chiqish' }).click()
}

export const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()

/** A button of a row bears the row's name, too: "Tahrirlash: Sitramon P". */
export const pressInRow = (rows: Page | Locator, action: string) =>
  rows
    .getByRole('button', { name: `${action}: ` })
    .first()
    .click()

/** Takes what can be done with a row from its menu. */
export async function chooseFromMenu(row: Locator, action: string) {
  await pressInRow(row, 'Amallar')
  await row.page().getByRole('menuitem', { name: action }).click()
}

export const bankCash = 'Bank naqt puli (kassani sanab yozing)'
export const amount = (page: Page, label: string) => page.getByLabel(label, { exact: true })

export async function saveSale(page: Page) {
  await page.getByRole('button', { name: 'Saqlash', exact: true }).click()
  await page.getByRole('alertdialog', { name: 'Savdoni saqlash' }).getByRole('button', { name: 'Ha, saqlash' }).click()
}

/**
 * Lets the time of the page pass until this is seen: a limit may be a minute. Where the backend answers meanwhile, shorter steps leave it
 * the time for that.
 */
export async function runUntil(sight: Locator, stepMs = 5000) {
  await expect(async () => {
    await sight.page().clock.runFor(stepMs)
    await expect(sight).toBeVisible({ timeout: 100 })
  }).toPass({ intervals: [50] })
}

/** Lets time pass for a page that waits for code, and asks the backend meanwhile whether anything comes. */
export async function waitForCode(page: Page, seconds: number) {
  for (let passed = 0; passed < seconds; passed += 30) {
    const answer = page.waitForResponse(/health/)
    await page.clock.runFor(30_000)
    await answer
  }
}

/** One day of the first branch: two expenses, then the sale. */
export async function playDay({ manager, branches: [branch_id] }: Pharmacy) {
  const today = dayAfter(0)
  const expense = { branch_id, sana: today, created_by: manager.id }
  const spent = [
    { ...expense, turi: 'Transport', miqdor: 100_000, source: 'branch' },
    { ...expense, turi: 'Kommunal', miqdor: 30_000, source: 'director' },
  ]
  await manager.client.from('expenses').insert(spent).throwOnError()
  const channels = { naxt: 600_000, humo: 200_000, uzkard: 100_000, click: 100_000 }
  const cash = { haqiqiy_naxt: 600_000, qora_kassa: 70_000, uyga_pul: 200_000, ortiqcha_summa: 50_000 }
  const sale = { user_id: manager.id, branch_id, sana: today, ...channels, ...cash }
  await manager.client.from('sales').insert(sale).throwOnError()
}

/** What the books say of the first branch's second cash. */
export async function readTill({ director, branches }: Pharmacy): Promise<number> {
  const { data } = await director.client.from('cash_ledger').select('amount, direction').eq('branch_id', branches[0])
  return (data ?? []).reduce((sum, row) => sum + (row.direction === 'in' ? row.amount : -row.amount), 0)
}

/** Everything about a period, at the end of the director's home. */
export async function openAnalysis(page: Page) {
  await page.getByRole('button', { name: 'Batafsil tahlil' }).click()
}

/** Gives all branches their day off on another day of the week than these, on which everybody had his account already. */
export async function workOn(backend: RunningBackend, days: readonly string[]): Promise<void> {
  const busy = days.map((day) => new Date(day).getUTCDay())
  await restOn(backend, [0, 1, 2].find((day) => !busy.includes(day)) ?? 0)
  await backend.database.owner.query(`update profiles set created_at = created_at - interval '2 days'`)
}

/** All branches have always had their day off on this day of the week, and on no public holiday. */
export async function restOn(backend: RunningBackend, weekday: number): Promise<void> {
  const { owner } = backend.database
  await forgetPublicHolidays(backend)
  await owner.query('update branches set off_days = $1', [[weekday]])
  await owner.query(`update profiles set former_hours = '[]'`)
}

export async function choose(page: Page, field: string, option: string) {
  await page.getByRole('combobox', { name: field }).click()
  await page.getByRole('option', { name: option }).click()
}

/** On the pad of a payment. */
export async function sign(page: Page) {
  const pad = page.getByRole('img', { name: 'Imzo' })
  await pad.scrollIntoViewIfNeeded()
  await pad.click()
}

/** Opens a page of the application as a link in it does. */
export const follow = (page: Page, path: string) =>
  page.evaluate((address) => {
    history.pushState(null, '', address)
    window.dispatchEvent(new PopStateEvent('popstate'))
  }, path)
