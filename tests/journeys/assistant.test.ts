import type { Page } from '@playwright/test'
import type { Pharmacy } from '../../local-backend/testPeople.ts'
import { dayAfter, inUzbek, today } from './days.ts'
import { loseAnswer } from './device.ts'
import { expect, test } from './fixtures.ts'
import { runUntil } from './steps.ts'

/** Chilonzor has spent 100 000 before its sale closed the day. */
async function tradeToday({ branches, director: { client, id } }: Pharmacy) {
  const [chilonzor, yunusobod] = branches
  const sale = { user_id: id, sana: today() }
  const spent = { branch_id: chilonzor, sana: today(), source: 'branch', created_by: id, miqdor: 100_000, turi: 'Transport' }
  for (const { error } of [
    await client.from('expenses').insert(spent),
    await client.from('sales').insert({ ...sale, branch_id: chilonzor, humo: 1_500_000 }),
    await client.from('sales').insert({ ...sale, branch_id: yunusobod, humo: 500_000 }),
  ]) {
    expect(error).toBeNull()
  }
}

const panel = (page: Page) => page.getByRole('dialog', { name: 'Volmira AI' })
const press = (page: Page, name: string) => panel(page).getByRole('button', { name, exact: true }).last().tap()
const messages = (page: Page) => panel(page).getByRole('log').locator('> ul > li')

async function ask(page: Page, question: string) {
  await panel(page).getByLabel('Savol', { exact: true }).fill(question)
  await press(page, 'Yuborish')
}

async function openAssistant(page: Page) {
  await page.getByRole('button', { name: 'AI yordamchi' }).tap()
  await expect(panel(page)).toBeVisible()
}

async function writeExpense(page: Page) {
  await ask(page, '50 ming xarajat yoz')
  await press(page, 'Chilonzor')
  await expect(messages(page).last()).toContainText('Tasdiqlang')
}

const expensesOf = async ({ director }: Pharmacy) =>
  (await director.client.from('expenses').select('miqdor').eq('is_deleted', false).order('miqdor')).data

test('the director reads the day’s figures in the assistant, and takes them along', async ({ page, pharmacy, signIn }) => {
  await tradeToday(pharmacy)
  await signIn(page, pharmacy.director)
  await openAssistant(page)
  const { data: director } = await pharmacy.director.client.from('profiles').select('ism').eq('user_id', pharmacy.director.id).single()
  const name = director?.ism.split(' ')[0]
  await expect(panel(page)).toContainText(`Assalomu alaykum, ${name} aka, sizga qanday yordam bera olaman?`)

  await press(page, 'Bugungi savdo')
  const sales = messages(page).nth(1)
  for (const text of ["2 000 000 so'm", 'Chilonzor75%', 'Yunusobod25%']) await expect(sales).toContainText(text)
  for (const text of ['Bugungi savdo', 'Jami savdo'])
    await expect(messages(page).getByText(text, { exact: true }).first(), 'the answer is higher than the window').toBeInViewport({
      ratio: 1,
    })
  await press(page, 'Bugungi xarajat')
  await expect(messages(page).last()).toContainText("100 000 so'm")

  const download = page.waitForEvent('download')
  await sales.getByRole('button', { name: 'Excel ga yuklab olish' }).tap()
  expect((await download).suggestedFilename()).toBe('Bugungi_savdo.xlsx')

  await sales.getByRole('button', { name: "Qo'shimcha" }).tap()
  await sales.getByRole('button', { name: 'Xato haqida xabar berish' }).tap()
  await sales.getByRole('button', { name: 'Boshqa narsa tushunildi' }).tap()
  await sales.getByLabel('Izoh (ixtiyoriy)').fill(' Sergeli yetishmaydi ')
  await sales.getByRole('button', { name: 'Yuborish' }).tap()
  await expect(page.getByText('Rahmat, xabar qabul qilindi')).toBeVisible()
  const { data: reports } = await pharmacy.director.client.from('ai_feedback').select('question, error_type, comment')
  expect(reports).toEqual([{ question: 'Bugungi savdo', error_type: 'Boshqa narsa tushunildi', comment: 'Sergeli yetishmaydi' }])
  const { data: unrecognized } = await pharmacy.director.client.from('ai_unrecognized').select('sample')
  expect(unrecognized).toContainEqual({ sample: 'Bugungi savdo' })
  await expect
    .poll(async () => (await pharmacy.director.client.from('ai_signals').select('signal_type, meta')).data)
    .toContainEqual({ signal_type: 'positive', meta: { action: 'follow_chip', chip: 'Bugungi xarajat' } })
})

test('an expense that the assistant writes belongs to tomorrow after the sale, and can be taken back', async ({
  page,
  pharmacy,
  signIn,
}) => {
  await tradeToday(pharmacy)
  await signIn(page, pharmacy.director, '/expenses')
  await openAssistant(page)
  await writeExpense(page)
  const tomorrow = inUzbek(dayAfter(1))
  for (const text of ['Chilonzor', '50 000', tomorrow]) await expect(messages(page).last()).toContainText(text)
  await press(page, 'Tasdiqlayman')
  await expect(messages(page).last().getByRole('button', { name: 'Bekor qilish' })).toBeEnabled()
  expect(await expensesOf(pharmacy)).toEqual([{ miqdor: 50_000 }, { miqdor: 100_000 }])
  await press(page, 'Bekor qilish')
  await expect.poll(() => expensesOf(pharmacy)).toEqual([{ miqdor: 100_000 }])
})

test('a confirmation whose answer got lost is repeated, and writes one expense', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.director)
  await openAssistant(page)
  await writeExpense(page)
  await loseAnswer(page, 'ai-assistant')
  await press(page, 'Tasdiqlayman')
  await expect(panel(page).getByText("Tarmoq xatosi. Internetni tekshirib qayta urinib ko'ring.")).toBeVisible()
  await page.unrouteAll()
  await press(page, 'Qayta urinish')
  await expect(messages(page).last().getByRole('button', { name: 'Bekor qilish' })).toBeVisible()
  expect(await expensesOf(pharmacy)).toEqual([{ miqdor: 50_000 }])
})

test('a question in place of a confirmation writes nothing', async ({ page, pharmacy, signIn }) => {
  await tradeToday(pharmacy)
  await signIn(page, pharmacy.director)
  await openAssistant(page)
  await writeExpense(page)
  await ask(page, 'Bugungi savdo')
  await expect(messages(page).last()).toContainText("2 000 000 so'm")
  await expect(panel(page).getByText('Tanlandi: Bugungi savdo')).toBeVisible()
  await expect(panel(page).getByRole('button', { name: 'Tasdiqlayman' })).toBeHidden()
  expect(await expensesOf(pharmacy)).toEqual([{ miqdor: 100_000 }])
})

test('the assistant leads to pages, and begins anew at each opening', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.director)
  await openAssistant(page)
  await press(page, "Xodimni qayerdan qo'shaman?")
  await messages(page).last().getByRole('button').first().tap()
  await expect(page).toHaveURL(/\/users$/)
  await expect(panel(page)).toBeHidden()

  await openAssistant(page)
  await expect(messages(page)).toHaveCount(0)
  await press(page, 'Tarix')
  await expect(panel(page).getByRole('listitem')).toHaveText(["Xodimni qayerdan qo'shaman?"])
  await ask(page, 'hisobotlarni och')
  await expect(page).toHaveURL(/\/reports$/)
  await expect(panel(page)).toBeHidden()
})

test('only the director has the assistant', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.manager)
  await expect(page.getByRole('button', { name: 'Amallar menyusi' })).toBeVisible()
  await expect(page.getByRole('button', { name: 'AI yordamchi' })).toHaveCount(0)
})

test('a panel that the network does not bring gives the page back', async ({ page, pharmacy, signIn }) => {
  const code = '**/assets/ConversationSheet*'
  await page.route(code, () => {})
  await page.clock.install()
  await signIn(page, pharmacy.director)
  const robot = page.getByRole('button', { name: 'AI yordamchi' })
  const ground = page.getByRole('dialog', { name: 'Yuklanmoqda…' })
  await robot.tap()
  await expect(ground).toBeAttached()
  await page.goBack()
  await expect(ground).not.toBeAttached()
  await robot.tap()
  await runUntil(page.getByText('Server bilan aloqa yo‘q'))
  await page.unroute(code)
  await page.clock.runFor(10_000) // the message stands before the robot
  await robot.tap()
  await expect(page.getByRole('dialog')).toContainText('Direktor yordamchisi')
})
