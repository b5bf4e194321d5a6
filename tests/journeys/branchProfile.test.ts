import { randomUUID } from 'node:crypto'
import { dayAfter } from './days.ts'
import { expect, test } from './fixtures.ts'

test('the director sees where the money of a branch went', async ({ page, pharmacy, signIn }) => {
  const [branch] = pharmacy.branches
  const { client, id } = pharmacy.director
  const sana = dayAfter(0)
  await client.rpc('asset_action', { _branch: branch, _action: 'init', _amount: 2_000_000, _note: null }).throwOnError()
  const spent = { branch_id: branch, sana, created_by: id }
  await client
    .from('expenses')
    .insert([
      { ...spent, miqdor: 40_000, turi: 'Transport', source: 'branch' },
      { ...spent, miqdor: 60_000, turi: 'Kommunal', source: 'director' },
    ])
    .throwOnError()
  await client
    .from('sales')
    .insert({ user_id: id, branch_id: branch, sana, naxt: 1_000_000, humo: 200_000, uyga_pul: 300_000 })
    .throwOnError()

  await signIn(page, pharmacy.director, `/branches/${branch}/profile`)
  await expect(page.getByRole('button', { name: 'Joriy balans' })).toContainText("500 000 so'm")
  await expect(page.getByRole('button', { name: 'Foyda/Zarar' })).toContainText("210 000 so'm")

  await page.getByRole('tab', { name: 'Kalendar' }).click()
  const today = page.getByRole('button', { name: `${sana} Yaxshi` })
  await expect(today).toContainText('1.5M')
  await today.click()
  await expect(page.getByRole('dialog')).toContainText("Jami savdo aylanmasi1 500 000 so'm")
  await page.getByRole('button', { name: /^Sof xarajat/ }).click()
  await expect(page.getByRole('dialog')).toContainText('1 ta operatsiya')
  await page.keyboard.press('Escape')

  // A distributor of every branch.
  const supplier = randomUUID()
  await client.from('suppliers').insert({ id: supplier, nom: 'Nika' }).throwOnError()
  const goods = { id: randomUUID(), supplier_id: supplier, branch_id: branch, tur: 'qarz', miqdor: 70_000, sana, created_by: id } as const
  await client.from('supplier_transactions').insert(goods).throwOnError()
  await page.getByRole('tab', { name: "Ta'minot" }).click()
  await expect(page.getByText('Eng katta qarz: Nika')).toBeVisible()

  await page.getByRole('tab', { name: 'Savdo' }).click()
  await expect(page.getByText('Foyda marjasi: 14.0%.')).toBeVisible()
})

test('a cover is shown, whatever kind of picture was chosen', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.director, `/branches/${pharmacy.branches[0]}/profile`)
  const buffer = Buffer.from('R0lGODlhAQABAIAAAAAAAP///ywAAAAAAQABAAACAUwAOw==', 'base64')
  await page.getByLabel('Filial rasmi').setInputFiles({ name: 'cover.gif', mimeType: 'image/gif', buffer })
  await expect(page.getByText('Rasm yuklandi')).toBeVisible()
  await expect(page.locator('img[src*="/branch-images/"]')).toHaveJSProperty('naturalWidth', 1)
})

test('Click money that went to a distributor is not left to hand over', async ({ page, pharmacy, signIn }) => {
  const [branch_id] = pharmacy.branches
  const { client, id } = pharmacy.director
  const sana = dayAfter(0)
  await client.from('sales').insert({ user_id: id, branch_id, sana, click: 500_000 }).throwOnError()
  const supplier_id = randomUUID()
  await client.from('suppliers').insert({ id: supplier_id, nom: 'Nika' }).throwOnError()
  const entry = { supplier_id, branch_id, miqdor: 200_000, sana, created_by: id }
  await client
    .from('supplier_transactions')
    .insert({ ...entry, id: randomUUID(), tur: 'qarz' })
    .throwOnError()
  await client
    .from('supplier_transactions')
    .insert({ ...entry, id: randomUUID(), tur: 'tolov', payment_source: 'click' })
    .throwOnError()

  await signIn(page, pharmacy.director, `/branches/${branch_id}/profile`)
  await expect(page.locator('section', { hasText: 'Inkassatsiya holati' }).last()).toContainText("300 000 so'm")
})

test('expenses that cannot be read make no profit', async ({ page, pharmacy, signIn }) => {
  await page.route('**/rest/v1/expenses*', (route) => route.fulfill({ status: 500, json: { message: 'busy' } }))
  await signIn(page, pharmacy.director, `/branches/${pharmacy.branches[0]}/profile`)
  await expect(page.getByText("Ma'lumot yuklanmadi").first()).toBeVisible()
  await expect(page.getByText('Foyda/Zarar')).toHaveCount(0)
})
