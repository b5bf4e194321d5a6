import type { SignedIn } from '../../local-backend/testPeople.ts'
import { today } from './days.ts'
import { expect, test } from './fixtures.ts'
import { amount } from './steps.ts'

test('the director corrects a sale and deletes it, and its day can be entered again', async ({ page, pharmacy, signIn }) => {
  const { director, employee, branches } = pharmacy
  const sale = { user_id: employee.id, branch_id: branches[0], sana: today(), naxt: 1_000_000, humo: 200_000, uyga_pul: 300_000 }
  const { data: stored } = await employee.client.from('sales').insert(sale).select('id').single().throwOnError()
  const signed = { _signature: 'data:image/png;base64,AA', _izoh: null }
  const handOver = { _branch_id: branches[0], _payment_type: 'uyga_pul', _kunlar: [today()], ...signed }
  await pharmacy.manager.client.rpc('inkassatsiya_topshir', handOver).throwOnError()

  await signIn(page, director, '/sales-history')
  await page.getByRole('button', { name: 'Tahrirlash' }).click()
  await expect(page.getByRole('dialog')).toContainText(/imzo bilan topshirilgan.*Ikkinchi kassa: 300\s000 so'm/)
  await amount(page, 'Humo').fill('250000')
  await page.getByRole('button', { name: 'Saqlash' }).click()
  await expect(page.getByText('Savdo yangilandi')).toBeVisible()
  await expect(page.getByText('1 550 000')).toBeVisible()
  const { data: journal } = await director.client.from('audit_log').select('user_id, action, details').eq('record_id', stored?.id)
  expect(journal).toEqual([
    {
      user_id: director.id,
      action: 'EDIT_REASON',
      details: {
        reason: 'Direktor tahrirladi',
        old_values: expect.objectContaining({ humo: 200_000, sana: today() }),
        new_values: expect.objectContaining({ humo: 250_000, sana: today() }),
      },
    },
  ])

  await page.setViewportSize({ width: 1280, height: 800 })
  await page.locator('.record-table').evaluate((frame) => frame.style.setProperty('width', '600px')) // not enough for all columns
  for (const kept of [page.getByRole('columnheader', { name: 'Jami daromad' }), page.getByRole('button', { name: "O'chirish" })]) {
    await expect(kept).toBeInViewport({ ratio: 1 })
  }
  await page.getByRole('button', { name: "O'chirish" }).click()
  const dialog = page.getByRole('dialog', { name: "Savdoni o'chirish" })
  await expect(dialog).toContainText('Chilonzor')
  await dialog.getByRole('textbox').fill('xato')
  await expect(dialog.getByRole('button', { name: "O'chirish" })).toBeDisabled()
  await dialog.getByRole('textbox').fill('xato kiritilgan')
  await dialog.getByRole('button', { name: "O'chirish" }).click()
  await expect(page.getByText('Savdo mavjud emas')).toBeVisible()
  // Who had signed for its money is told too, and of what became of that.
  const told = ({ client }: SignedIn) =>
    client.from('notifications').select('title').neq('type', 'daily_report').order('created_at').order('title')
  const titles = [{ title: '✏️ Savdo tahrirlandi' }, { title: "🗑️ Savdo o'chirildi" }]
  expect((await told(employee)).data).toEqual(titles)
  expect((await told(pharmacy.manager)).data).toEqual([titles[0], { title: 'Inkassatsiya tuzatildi' }, titles[1]])

  await page.getByRole('button', { name: "Savdo qo'shish" }).first().click()
  await page.getByRole('dialog').getByLabel('Filial').click()
  await page.getByRole('option', { name: 'Chilonzor' }).click()
  await amount(page, 'Click').fill('70000')
  await page.getByRole('button', { name: 'Saqlash' }).dblclick()
  await expect(page.getByText("Savdo qo'shildi")).toBeVisible()
  expect((await director.client.from('sales').select('click').eq('is_deleted', false)).data).toEqual([{ click: 70_000 }])
})

test('the sales page leads the director to the sale of a closed day', async ({ page, pharmacy, signIn }) => {
  const { director, branches } = pharmacy
  const sale = { user_id: director.id, sana: '2026-10-01', naxt: 5000 }
  await director.client
    .from('sales')
    .insert(branches.map((branch_id) => ({ ...sale, branch_id })))
    .throwOnError()
  await signIn(page, director, `/sales?date=2026-10-01&branch=${branches[1]}`)
  await page.getByRole('link', { name: 'Savdoni boshqarish' }).tap()
  await expect(page.getByText('01.10.2026 — Savdolar')).toBeVisible()
  await expect(page.getByRole('listitem').filter({ hasText: 'Jami daromad' })).toHaveText(/^Yunusobod/)
})

test('what somebody else does to a sale meanwhile is not undone', async ({ page, backend, pharmacy, signIn }) => {
  const { director, branches } = pharmacy
  const sale = { user_id: director.id, branch_id: branches[1], sana: today(), naxt: 5000 }
  const { data: stored } = await director.client.from('sales').insert(sale).select('id').single().throwOnError()
  await backend.database.owner.query('update branches set archived_at = now() where id = $1', [branches[1]])
  await signIn(page, director, '/sales-history')
  await page.getByRole('button', { name: 'Tahrirlash' }).click()
  await expect(page.getByRole('dialog').getByLabel('Filial')).toHaveText('Yunusobod') // closed since
  await amount(page, 'Humo').fill('7000')

  await director.client.from('sales').update({ click: 300 }).eq('id', stored?.id).throwOnError()
  await page.getByRole('button', { name: 'Saqlash' }).click()
  await expect(page.getByText("Savdo hozirgina o'zgartirilgan")).toBeVisible()
  expect((await director.client.from('sales').select('humo, click')).data).toEqual([{ humo: 0, click: 300 }])

  const deletion = { _table_name: 'sales', _record_id: stored?.id, _reason: 'ikki marta kiritilgan' }
  await director.client.rpc('audit_soft_delete', deletion).throwOnError()
  await page.getByRole('button', { name: 'Saqlash' }).click()
  await expect(page.getByText('Yozuv topilmadi')).toBeVisible()
  await page.getByRole('button', { name: 'Bekor qilish' }).click()
  await expect(page.getByText('Savdo mavjud emas')).toBeVisible()
})

test('a correction and a deletion whose answers got lost are finished by the next tap', async ({ page, pharmacy, signIn }) => {
  const { director, employee, branches } = pharmacy
  const sale = { user_id: employee.id, branch_id: branches[0], sana: today(), naxt: 5000 }
  await employee.client.from('sales').insert(sale).throwOnError()
  await signIn(page, director, '/sales-history')
  const loseAnswer = (address: string, method: string) =>
    page.route(address, async (route) => {
      if (route.request().method() !== method) return route.fallback()
      await route.fetch()
      await route.abort()
      await page.unroute(address)
    })
  await loseAnswer('**/rest/v1/sales?*', 'PATCH')
  await page.getByRole('button', { name: 'Tahrirlash' }).click()
  await amount(page, 'Humo').fill('7000')
  await page.getByRole('button', { name: 'Saqlash' }).click()
  await expect(page.getByText('Server bilan aloqa yo‘q')).toBeVisible()
  await page.getByRole('button', { name: 'Saqlash' }).click()
  await expect(page.getByText('Savdo yangilandi')).toBeVisible()
  await expect(page.getByText('Server bilan aloqa yo‘q')).toBeHidden()

  await loseAnswer('**/rpc/audit_soft_delete', 'POST')
  await page.getByRole('button', { name: "O'chirish" }).click()
  const dialog = page.getByRole('dialog', { name: "Savdoni o'chirish" })
  await dialog.getByRole('textbox').fill('xato kiritilgan')
  await dialog.getByRole('button', { name: "O'chirish" }).click()
  await expect(page.getByText('Server bilan aloqa yo‘q')).toBeVisible()
  await dialog.getByRole('button', { name: "O'chirish" }).click()
  await expect(page.getByText("Savdo o'chirildi")).toBeVisible()
  const { data: notices } = await employee.client.from('notifications').select('title').order('created_at')
  expect(notices).toEqual([{ title: '✏️ Savdo tahrirlandi' }, { title: "🗑️ Savdo o'chirildi" }])
})
