import type { Page } from '@playwright/test'
import { todayYmd } from '../../src/core/days.ts'
import { expect, test } from './fixtures.ts'

const today = () => new Date().toLocaleDateString('sv-SE', { timeZone: 'Asia/Tashkent' })
const todayDmy = () => today().split('-').reverse().join('.')

const save = (page: Page) => page.getByRole('button', { name: 'Saqlash', exact: true })

async function saveAndConfirm(page: Page) {
  await save(page).click()
  await page.getByRole('alertdialog', { name: 'Savdoni saqlash' }).getByRole('button', { name: 'Ha, saqlash' }).click()
}
