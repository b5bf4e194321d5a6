import type { Page } from '@playwright/test'
import type { Pharmacy } from '../../local-backend/testPeople.ts'
import { expect, test } from './fixtures.ts'

const today = () => new Date().toLocaleDateString('sv-SE', { timeZone: 'Asia/Tashkent' })

/** The till pays for transport, and then the employee closes the day. */
async function enterDay({ manager, employee, branches: [branch_id] }: Pharmacy): Promise<void> {
  const sana = today()
  const expense = { branch_id, sana, miqdor: 40_000, turi: 'Transport', created_by: manager.id }
  await manager.client.from('expenses').insert(expense).throwOnError()
  const sale = { user_id: employee.id, branch_id, sana, naxt: 1_000_000, humo: 200_000, uyga_pul: 300_000 }
  const { data } = await employee.client.from('sales').insert(sale).select('id').single().throwOnError()
  const customerReturn = { branch_id, sana, summa: 60_000, created_by: employee.id, sale_id: data.id }
  await employee.client.from('customer_returns').insert(customerReturn).throwOnError()
}

const tile = (page: Page, title: string) => page.getByRole('button', { name: title })

test("the director reads a branch's day, and has it told once more", async ({ page, pharmacy, signIn }) => {
  await enterDay(pharmacy)
  await signIn(page, pharmacy.director)
  await page.goto('/daily-report')
  const figures = {
    'Jami savdo aylanmasi': "1 500 000 so'm",
    'Sof savdo': "1 440 000 so'm",
    'Daromad (+ ikkinchi kassa qoldig‘i)': "1 400 000 so'm",
    'Yalpi foyda (ustama 20%)': "240 000 so'm",
    'Sof foyda (yalpi − xarajat)': "200 000 so'm",
  }
  for (const [title, amount] of Object.entries(figures)) await expect(tile(page, title)).toContainText(amount)
  const line = (label: string) => page.locator('dl > div').filter({ hasText: label })
  await expect(line('Jami chiqim')).toContainText("−100 000 so'm")
  await expect(line('Uyga topshirishga qoldi')).toContainText("+200 000 so'm")
  await expect(page.getByText('Inkassatsiya kutilmoqda')).toBeVisible()

  await expect(page.getByText('jami 1 marta')).toBeVisible()
  await page.getByRole('button', { name: 'Bildirishnomani qayta yuborish' }).dblclick()
  await expect(page.getByText('Navbatga qo‘yildi, lekin telefon ulanmagan — yangi Android ilovaga kiring')).toBeVisible()
  await expect(page.getByText('jami 2 marta')).toBeVisible()
})
