import { dayAfter, inUzbek } from './days.ts'
import { cutNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'
import { pressInRow } from './steps.ts'

test('the director brings back an archived branch and an employee', async ({ page, browser, backend, pharmacy, signIn }) => {
  const { client } = pharmacy.director
  const { data: profile } = await client.from('profiles').select('id, ism').eq('user_id', pharmacy.employee.id).single()
  const archived = { employee: profile?.id, branch: pharmacy.branches[1] }
  for (const [_entity_type, _entity_id] of Object.entries(archived)) {
    expect((await client.rpc('archive_entity', { _entity_type, _entity_id, _reason: 'Yopildi' })).error).toBeNull()
  }
  await backend.database.owner.query(`update profiles set archived_at = now() - interval '40 days' where user_id = $1`, [
    pharmacy.employee.id,
  ])
  const employeesPage = await browser.newPage()
  await signIn(employeesPage, pharmacy.employee)
  await expect(employeesPage.getByText('Profil arxivlangan')).toBeVisible()

  await signIn(page, pharmacy.director)
  await page.getByRole('link', { name: 'Savdo', exact: true }).tap()
  await page.getByLabel('Filial').tap()
  await expect(page.getByRole('option')).toHaveText(['Chilonzor'])
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Menyuni ochish' }).tap()
  await page.getByRole('button', { name: 'Boshqaruv' }).tap()
  await page.getByRole('link', { name: 'Arxiv', exact: true }).tap()

  const chip = (name: string) => page.getByRole('button', { name, exact: true })
  const question = page.getByRole('alertdialog', { name: 'Arxivdan tiklash' })
  await expect(chip('Hammasi (2)')).toBeVisible()
  await chip('Filiallar (1)').tap()
  await expect(page.getByText('Sabab: Yopildi')).toHaveCount(1)
  await pressInRow(page, 'Tiklash')
  await expect(question).toContainText(`"Yunusobod" arxivdan chiqarilib, Filial ro'yxatiga qaytariladi.`)
  await question.getByRole('button', { name: 'Tiklash' }).tap()
  await expect(page.getByText('Tiklandi')).toBeVisible()
  await expect(chip('Filiallar (0)')).toBeVisible()
  await expect(page.getByText("Arxivda hech narsa yo'q")).toBeVisible()

  await chip('Hammasi (1)').tap()
  await expect(page.getByText(profile?.ism)).toBeVisible()
  await pressInRow(page, 'Tiklash')
  const today = dayAfter(0)
  await expect(question.getByLabel('Ishga qaytgan kuni')).toHaveText(inUzbek(today))
  await question.getByRole('button', { name: 'Tiklash' }).tap()
  await expect(chip('Hammasi (0)')).toBeVisible()
  const { data: wages } = await client
    .from('salary_cycles')
    .select('cycle_start')
    .eq('user_id', pharmacy.employee.id)
    .eq('is_deleted', false)
  expect(wages?.at(-1)).toEqual({ cycle_start: today })
  await employeesPage.reload()
  await expect(employeesPage).toHaveURL('/dashboard')
  await employeesPage.close()

  await page.getByRole('link', { name: 'Savdo', exact: true }).tap()
  await page.getByLabel('Filial').tap()
  await expect(page.getByRole('option')).toHaveText(['Chilonzor', 'Yunusobod'])
})

test('the archive is the director’s, and never looks empty because it could not be read', async ({ page, browser, pharmacy, signIn }) => {
  await signIn(page, pharmacy.manager, '/archive')
  await expect(page).toHaveURL('/manager')
  const { error } = await pharmacy.manager.client.rpc('restore_entity', { _entity_type: 'branch', _entity_id: pharmacy.branches[1] })
  expect(error?.message).toBe('Bu amal uchun ruxsat yo‘q')

  const directorsPage = await browser.newPage()
  await signIn(directorsPage, pharmacy.director)
  await expect(directorsPage).toHaveURL('/admin')
  await cutNetwork(directorsPage)
  await directorsPage.goto('/archive')
  await expect(directorsPage.getByText('Arxivni yuklashda xatolik')).toBeVisible()
  await expect(directorsPage.getByText("Arxivda hech narsa yo'q")).toBeHidden()
  await directorsPage.close()
})
