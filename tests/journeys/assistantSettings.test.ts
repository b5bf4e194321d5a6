import { dayAfter } from './days.ts'
import { expect, test } from './fixtures.ts'

test('the director assigns a question that was not understood, and it is answered from then on', async ({ page, pharmacy, signIn }) => {
  const { id, client } = pharmacy.director
  const sana = dayAfter(0)
  const [branch_id] = pharmacy.branches
  await client.from('sales').insert({ user_id: id, branch_id, sana, naxt: 2_000_000 }).throwOnError()
  await signIn(page, pharmacy.director)
  const panel = page.getByRole('dialog', { name: 'Volmira AI' })
  async function ask() {
    await page.getByRole('button', { name: 'AI yordamchi' }).tap()
    await panel.getByLabel('Savol', { exact: true }).fill('bozorda nima gap')
    await panel.getByRole('button', { name: 'Yuborish', exact: true }).tap()
  }
  await ask()
  await panel.getByRole('button', { name: 'Sozlamalar → AI ni ochish' }).tap()
  await expect(page).toHaveURL(/\/settings\?tab=ai$/)
  await page.getByRole('combobox', { name: /bozorda nima gap/ }).tap()
  await page.getByRole('option', { name: 'Savdo' }).tap()
  await page.getByRole('button', { name: 'Biriktirish' }).tap()
  await expect(page.getByText('Biriktirildi')).toBeVisible()
  const phrase = page.getByRole('listitem').filter({ hasText: '«bozorda nima gap»' })
  await expect(phrase.getByText('Faol')).toBeVisible()

  await ask()
  await expect(panel).toContainText("2 000 000 so'm")
  await panel.getByRole('button', { name: 'Yopish' }).tap()

  // Somebody has deleted it meanwhile.
  await page.route('**/rest/v1/ai_glossary?*', (route) =>
    route.request().method() === 'PATCH' ? route.fulfill({ json: [] }) : route.continue(),
  )
  await phrase.getByRole('button', { name: 'Rad etish' }).tap()
  await expect(page.getByText("Saqlab bo'lmadi")).toBeVisible()
  await expect(phrase.getByText('Faol')).toBeVisible()
})

test('a key is kept by its end, and said to be untested', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.director, '/settings?tab=ai')
  await page.getByRole('button', { name: 'Kalit kiritish' }).tap()
  const field = page.getByLabel('Yangi OpenAI kaliti')
  const save = page.getByRole('button', { name: 'Tekshirib saqlash' })
  await field.fill(` ${'k'.repeat(19)} `)
  await expect(save).toBeDisabled()
  await field.fill(`${'k'.repeat(16)}1234`)
  await save.tap()
  await expect(page.getByText("Bu server OpenAI'ga ulanmaydi, kalit tekshirilmadi").first()).toBeVisible()
  await expect(page.getByText('…1234 · ilovada saqlangan')).toBeVisible()
  await page.getByRole('button', { name: 'Kalitni almashtirish' }).tap()
  await expect(field).toHaveValue('')
  await page.getByRole('button', { name: 'Bekor qilish' }).tap()

  await page.getByLabel('Oylik chegara ($)').fill('7.5')
  await page.getByRole('button', { name: 'Saqlash', exact: true }).tap()
  await expect(page.getByText('0.00 $ / 7.5 $')).toBeVisible()
  await page.getByRole('button', { name: "O'chirish" }).tap()
  await page.getByRole('button', { name: "Rostdan o'chirilsinmi?" }).tap()
  await expect(page.getByText('Ulanmagan')).toBeVisible()
})
