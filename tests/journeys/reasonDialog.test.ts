import { expect } from '@playwright/test'
import { test } from './kitPage.ts'

test('a record is deleted only for a reason, and the dialog stays until the backend has answered', async ({ page }) => {
  const open = page.getByRole('button', { name: "Xarajatni o'chirish" })
  const dialog = page.getByRole('dialog', { name: "Xarajatni o'chirish" })
  const confirm = dialog.getByRole('button', { name: "O'chirish" })
  await open.dblclick()
  const reason = dialog.getByLabel('Sabab *')
  await expect(reason).toBeFocused()
  await reason.fill('  abcd  ')
  await expect(dialog.getByText('4/5 belgi')).toBeVisible()
  await expect(confirm).toBeDisabled()

  await page.keyboard.press('Escape')
  await expect(dialog).toBeHidden()
  await open.tap()
  await expect(reason).toHaveValue('')

  await reason.fill('  ikki marta kiritilgan ')
  await confirm.tap()
  await expect(reason).toBeDisabled()
  await page.keyboard.press('Escape')
  await expect(dialog).toBeVisible()
  await expect(page.getByText('ikki marta kiritilgan', { exact: true })).toHaveText('ikki marta kiritilgan')
  await expect(dialog).toBeHidden()
})
