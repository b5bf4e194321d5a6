import type { Page } from '@playwright/test'
import { testPassword } from '../../local-backend/testPeople.ts'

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

export const bankCash = 'Bank naqt puli (kassani sanab yozing)'
export const amount = (page: Page, label: string) => page.getByLabel(label, { exact: true })

export async function saveSale(page: Page) {
  await page.getByRole('button', { name: 'Saqlash', exact: true }).click()
  await page.getByRole('alertdialog', { name: 'Savdoni saqlash' }).getByRole('button', { name: 'Ha, saqlash' }).click()
}
