import type { Page } from '@playwright/test'
import { endDatabases, loseAnswer } from './device.ts'
import { expect, test } from './fixtures.ts'
import { fillSignIn, tapSignOut } from './steps.ts'

/** What the browser has written to the disk by now. */
const readDisk = (page: Page) => page.evaluate(() => ({ ...localStorage }))

const goBackTo = (page: Page, disk: Record<string, string>) =>
  page.evaluate((stored) => {
    localStorage.clear()
    Object.assign(localStorage, stored)
  }, disk)

/** The phone ends the application before its browser has written any more, and somebody opens it again. */
async function endAndOpen(page: Page, disk: Record<string, string>, path: string): Promise<Page> {
  const next = await page.context().newPage()
  await page.close()
  await next.goto('/auth/v1/health')
  await goBackTo(next, disk)
  await next.goto(path)
  return next
}

async function takeLoan(on: Page) {
  await on.getByRole('button', { name: 'Qarz olish' }).click()
  await on.getByRole('dialog').getByRole('textbox', { name: 'Summa' }).fill('70000')
  await on.getByRole('dialog').getByRole('button', { name: 'Tasdiqlash' }).click()
}

test('what was sent just before the phone ended the application is not stored twice', async ({ page, pharmacy, signIn, backend }) => {
  await signIn(page, pharmacy.employee, '/my-debts')
  await expect(page.getByRole('button', { name: 'Qarz olish' })).toBeVisible()
  const disk = await readDisk(page)
  const isStored = new Promise<void>((resolve) => {
    void page.route('**/rest/v1/employee_loans*', async (route) => {
      if (route.request().method() !== 'POST') return route.fallback()
      await route.fetch()
      resolve()
    })
  })
  await takeLoan(page)
  await isStored

  const reopened = await endAndOpen(page, disk, '/my-debts')
  await takeLoan(reopened)
  const notice = reopened.getByText(/Avval yuborilgan yozuv saqlangan/)
  await expect(notice).toBeVisible()
  await reopened.reload() // his phone has ended it again before he looked
  await expect(notice).toBeVisible()

  await backend.accounts.endSessions(pharmacy.employee.id)
  await reopened.reload()
  await expect(reopened.getByText('Sessiya tugadi. Qaytadan kiring.')).toBeVisible()
  await expect(notice).toBeHidden() // for whoever signs in next
  await fillSignIn(reopened, pharmacy.code, 'xodim')
  await reopened.getByRole('button', { name: 'Tushunarli' }).click()
  await reopened.goto('/my-debts')
  await expect(reopened.getByRole('button', { name: 'Qarz olish' })).toBeVisible()
  await expect(notice).toBeHidden()
  expect((await pharmacy.director.client.from('employee_loans').select('miqdor')).data).toEqual([{ miqdor: 70_000 }])
})

test('the open page does not store it twice either, when an iPhone has only ended what keeps its data', async ({
  page,
  pharmacy,
  signIn,
}) => {
  await signIn(page, pharmacy.employee, '/my-debts')
  await expect(page.getByRole('button', { name: 'Qarz olish' })).toBeVisible()
  const disk = await readDisk(page)
  await loseAnswer(page, 'rest/v1/employee_loans')
  await takeLoan(page)
  await expect(page.getByText('Xato')).toBeVisible()
  await goBackTo(page, disk)
  await endDatabases(page)

  await page.unroute('**/rest/v1/employee_loans*')
  await page.getByRole('dialog').getByRole('button', { name: 'Tasdiqlash' }).click()
  await expect(page.getByText(/Avval yuborilgan yozuv saqlangan/)).toBeVisible()
  expect((await pharmacy.director.client.from('employee_loans').select('miqdor')).data).toEqual([{ miqdor: 70_000 }])
})

test('who has cleared the data of the device is not signed in again by that', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.employee, '/my-debts')
  await expect(page.getByRole('button', { name: 'Qarz olish' })).toBeVisible()
  await page.evaluate(() => localStorage.clear())
  await endDatabases(page)
  await expect(page.locator('iframe')).toBeAttached()
  expect(await readDisk(page)).not.toHaveProperty('sb-127-auth-token')
})

test('a tap is answered although an iPhone has lost the message by which React goes on', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.employee, '/my-debts')
  await page.getByRole('button', { name: 'Menyuni ochish' }).click()
  const link = page.getByRole('link', { name: 'Oyligim' })
  await expect(link).toBeVisible()
  await page.evaluate(() => {
    const { postMessage } = MessagePort.prototype
    MessagePort.prototype.postMessage = () => Object.assign(MessagePort.prototype, { postMessage })
  })
  await link.click()
  await endDatabases(page)
  await expect(page.getByRole('heading', { name: 'Mening oyligim' })).toBeVisible()
})

test('the phone that ends the application does not bring back who has signed out', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.employee)
  await expect(page).toHaveURL('/dashboard')
  const disk = await readDisk(page)
  await tapSignOut(page)
  await fillSignIn(page, pharmacy.code, 'menejer')
  await expect(page).toHaveURL('/manager')
  const reopened = await endAndOpen(page, disk, '/')
  await expect(reopened).toHaveURL('/manager')
  await expect(reopened.getByRole('button', { name: 'Amallar menyusi' })).toBeVisible()
})
