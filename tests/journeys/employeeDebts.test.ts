import { readFile } from 'node:fs/promises'
import type { Route } from '@playwright/test'
import type { Pharmacy } from '../../local-backend/testPeople.ts'
import { cutNetwork, loseAnswer, restoreNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'
import { readTill, runUntil, waitForCode } from './steps.ts'

/** Lends as a manager did earlier. */
async function lend({ manager, employee, branches }: Pharmacy, miqdor: number, day: string) {
  const loan = { user_id: employee.id, branch_id: branches[0], miqdor, sabab: `${miqdor} uchun`, created_at: `${day}T12:00:00+05:00` }
  const { error } = await manager.client.from('employee_loans').insert(loan)
  expect(error).toBeNull()
}

const readRepayments = async ({ director }: Pharmacy) =>
  (await director.client.from('employee_debt_payments').select('amount').order('amount')).data?.map(({ amount }) => amount)

const noConnection = 'Server bilan aloqa yo‘q. Qayta urinib ko‘ring'

test('an employee takes a loan, and his manager books what he pays back on the oldest ones', async ({ page, pharmacy, signIn }) => {
  await lend(pharmacy, 300_000, '2026-01-10')
  await lend(pharmacy, 200_000, '2026-02-10')
  await signIn(page, pharmacy.employee, '/my-debts')
  await page.getByRole('button', { name: 'Qarz olish' }).tap()
  const taking = page.getByRole('dialog', { name: 'Yangi qarz olish' })
  await taking.getByLabel("Summa (so'm)").fill('100000')
  await loseAnswer(page, 'employee_loans')
  await taking.getByRole('button', { name: 'Tasdiqlash' }).tap()
  await expect(page.getByText(noConnection)).toBeVisible()
  await page.unrouteAll()
  // Changed before it is sent again, it is still the same loan.
  await taking.getByLabel("Summa (so'm)").fill('150000')
  await taking.getByRole('button', { name: 'Tasdiqlash' }).tap()
  await expect(page.getByText(/Avval yuborilgan yozuv saqlangan: 100\s000/)).toBeVisible()
  await expect(page.getByRole('button', { name: /^Hozirgi qarzdorlik 600\s000/ })).toBeVisible()
  expect(await readTill(pharmacy)).toBe(-600_000)

  await signIn(page, pharmacy.manager, '/employee-debts')
  await expect(page.getByText('🔴 Qarzdor')).toBeVisible()
  await page.getByRole('button', { name: "To'lov kiritish" }).tap()
  const repaying = page.getByRole('dialog', { name: "Qarz to'lash" })
  await repaying.getByLabel("To'lov summasi").fill('600001')
  await repaying.getByRole('button', { name: 'Tasdiqlash' }).tap()
  await expect(page.getByText(/Maksimal 600\s000 so'm/)).toBeVisible()
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: "To'lov kiritish" }).tap()
  await repaying.getByLabel("To'lov summasi").fill('350000')
  await loseAnswer(page, 'employee_debt_payments')
  // The second try of an entry looks for itself when it gets no answer.
  await repaying.getByRole('button', { name: 'Tasdiqlash' }).tap()
  await expect(page.getByText(/^350\s000 so'm umumiy qarzdan ayrildi/)).toBeVisible()
  await page.unrouteAll()
  await expect(page.getByText('🟡 Qisman yopilgan')).toBeVisible()
  await expect(page.getByRole('button', { name: /^Qoldiq 250\s000/ })).toBeVisible()
  expect(await readRepayments(pharmacy)).toEqual([50_000, 300_000])
})

test('the director lends out of a till, once, and takes it back', async ({ page, pharmacy, signIn }) => {
  await lend(pharmacy, 300_000, '2026-01-10')
  await signIn(page, pharmacy.director, '/employee-debts')
  await page.getByRole('group').getByRole('button', { name: 'Qarz berish' }).tap()
  const lending = page.getByRole('dialog', { name: 'Xodimga qarz berish' })
  await expect(lending.getByText(/Qoldiq: 300\s000 so'm/)).toBeVisible()
  await lending.getByLabel("Miqdor (so'm)").fill('200000')
  await expect(lending.getByText(/Jami qoldiq:\s*500\s000/)).toBeVisible()
  await cutNetwork(page)
  await lending.getByRole('button', { name: 'Qarz berish' }).tap()
  await expect(page.getByText(noConnection)).toBeVisible()
  await restoreNetwork(page)
  await lending.getByRole('button', { name: 'Qarz berish' }).tap()
  await expect(page.getByText(/ga 200\s000 so'm qarz berildi\. \d\d\.\d\d\.\d{4} smenasiga yozildi\./)).toBeVisible()
  expect(await readTill(pharmacy)).toBe(-500_000)
  const { data: notices } = await pharmacy.employee.client.from('notifications').select('message').eq('type', 'loan')
  expect(notices).toContainEqual({ message: expect.stringMatching(/200\s000\sso'm qarz berildi\. Jami qoldiq: 500\s000\sso'm\./) })

  await page.getByRole('button', { name: /^O'chirish: 200\s000/ }).tap()
  const deleting = page.getByRole('dialog', { name: "Qarzni o'chirish" })
  await deleting.getByLabel('Sabab').fill('xato kiritildi')
  await deleting.getByRole('button', { name: "O'chirish" }).tap()
  await expect(page.getByText("✅ Qarz o'chirildi")).toBeVisible()
  await expect(page.getByRole('button', { name: /^Qoldiq 300\s000/ })).toBeVisible()
  expect(await readTill(pharmacy)).toBe(-300_000)
})

test('who has left still owes under his name, and nobody deletes his loan twice', async ({ page, pharmacy, signIn }) => {
  const { client } = pharmacy.director
  await lend(pharmacy, 300_000, '2026-01-10')
  const { data: person } = await client.from('profiles').select('id, ism').eq('user_id', pharmacy.employee.id).single()
  expect((await client.rpc('archive_entity', { _entity_type: 'employee', _entity_id: person?.id, _reason: 'Ketdi' })).error).toBeNull()
  await signIn(page, pharmacy.manager, '/employee-debts')
  await expect(page.getByRole('group', { name: person?.ism })).toContainText('Xodim')
  await page.getByRole('button', { name: /^O'chirish: 300\s000/ }).tap()
  const deleting = page.getByRole('dialog', { name: "Qarzni o'chirish" })
  await expect(deleting).toContainText(`${person?.ism} · 10.01.2026`)
  await deleting.getByLabel('Sabab').fill('xato kiritildi')
  await client.from('employee_loans').update({ is_deleted: true }).eq('user_id', pharmacy.employee.id)
  await deleting.getByRole('button', { name: "O'chirish" }).tap()
  await expect(page.getByText('Bu amal uchun ruxsat yo‘q')).toBeVisible()
})

test('the history leaves the application as a workbook, as text and as a document', async ({ page, pharmacy, signIn }) => {
  await lend(pharmacy, 300_000, '2026-01-10')
  await signIn(page, pharmacy.employee, '/my-debts')
  const utcDay = new Date().toISOString().slice(0, 10)
  for (const [format, name, start] of [
    ['Excel (.xlsx)', /^VOLMIRA_Xodim-qarzlari_.+\.xlsx$/, 'PK'],
    ['CSV', `xodim_qarzlari_${utcDay}.csv`, '\ufeff'],
    ['PDF', `xodim_qarzlari_${utcDay}.pdf`, '%PDF'],
  ] as const) {
    await page.getByRole('button', { name: 'Eksport' }).tap()
    const download = page.waitForEvent('download')
    await page.getByRole('menuitem', { name: format }).tap()
    const file = await download
    expect(file.suggestedFilename()).toEqual(typeof name === 'string' ? name : expect.stringMatching(name))
    expect((await readFile(await file.path(), 'utf8')).startsWith(start)).toBe(true)
  }
})

test('a file that the network does not let begin gives its button back', async ({ page, pharmacy, signIn }) => {
  await lend(pharmacy, 300_000, '2026-01-10')
  await page.route(/\.worker-|health/, () => {})
  await page.clock.install()
  await signIn(page, pharmacy.employee, '/my-debts')
  const button = page.getByRole('button', { name: 'Eksport' })
  for (const format of ['PDF', 'Excel (.xlsx)']) {
    await button.tap()
    await page.getByRole('menuitem', { name: format }).tap()
    await expect(button).toBeDisabled()
    await runUntil(page.getByText('Server bilan aloqa yo‘q'))
    await expect(button).toBeEnabled()
    await page.clock.runFor(10_000)
  }
  await page.route(/\.worker-/, (route) => route.abort())
  await button.tap()
  await page.getByRole('menuitem', { name: 'PDF' }).tap()
  await runUntil(page.getByText('Server bilan aloqa yo‘q'), 1000)
})

test('on a slow network the first workbook takes minutes, but it comes', async ({ page, pharmacy, signIn }) => {
  await lend(pharmacy, 300_000, '2026-01-10')
  const script = new Promise<Route>((hold) => void page.route('**/*.worker-*.js', hold))
  await page.clock.install()
  await signIn(page, pharmacy.employee, '/my-debts')
  await page.getByRole('button', { name: 'Eksport' }).tap()
  await page.getByRole('menuitem', { name: 'Excel (.xlsx)' }).tap()
  const request = await script
  await waitForCode(page, 120)
  const download = page.waitForEvent('download')
  await request.continue()
  await download
})
