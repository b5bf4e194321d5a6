import type { Page } from '@playwright/test'
import type { Pharmacy } from '../../local-backend/testPeople.ts'
import { expect, test } from './fixtures.ts'

/** The SMS that tells a client of his new debt waits in the queue. */
async function lend({ branches: [branch_id], employee }: Pharmacy, client_name: string) {
  const author = { employee_id: employee.id, created_by_employee_id: employee.id, branch_id }
  const debt = { client_name, phone: '+998 90 123 45 67', amount: 50_000, remaining_amount: 50_000 }
  await employee.client
    .from('client_debts')
    .insert({ ...debt, ...author })
    .throwOnError()
}

const messages = async ({ director: { client } }: Pharmacy) =>
  (
    await client
      .from('notification_outbox')
      .select('status, rendered_body, attempts')
      .eq('channel', 'sms')
      .order('created_at')
      .throwOnError()
  ).data

const openTab = (page: Page, name: string) => page.getByRole('tab', { name }).tap()

test('a saved text is what the next client reads, and unsaved ones stay', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.director, '/settings?tab=notifications')
  await openTab(page, 'Shablonlar')
  const card = (key: string) => page.locator('.card', { hasText: key }).first()
  await card('client_debt_paid_full').getByLabel('Sarlavha').fill('Yopildi')
  const created = card('client_debt_created')
  await created.getByLabel('Joriy (hozir yuborilyapti)').fill(' ')
  await expect(created.getByRole('button', { name: 'Saqlash' })).toBeDisabled()
  await created.getByLabel('Joriy (hozir yuborilyapti)').fill('Hurmatli client_name, rahmat')
  await expect(created.getByText("saqlashda avtomatik to'g'rilanadi: {client_name}")).toBeVisible()
  const templates = pharmacy.director.client.from('notification_templates')
  await templates.update({ title: 'Rahmat' }).eq('template_key', 'client_debt_paid_full').throwOnError()
  await created.getByRole('button', { name: 'Saqlash' }).tap()
  await expect(page.getByText('Shablon saqlandi')).toBeVisible()
  await expect(created.getByLabel('Joriy (hozir yuborilyapti)')).toHaveValue('Hurmatli {client_name}, rahmat')
  await expect(card('client_debt_paid_full').getByLabel('Sarlavha')).toHaveValue('Yopildi')
  await card('client_debt_paid_full').getByRole('button', { name: 'Saqlash' }).tap()
  await expect(page.getByText("Yozuv hozirgina o'zgartirilgan")).toBeVisible() // by a colleague, while the title was typed

  await lend(pharmacy, 'Ali Valiyev')
  await openTab(page, 'Umumiy')
  await page.getByRole('button', { name: 'Navbatni hozir qayta ishlash' }).tap()
  await expect(page.getByText(/Navbat qayta ishlandi: [01] ta/)).toBeVisible() // none when the backend's own minute has just come round
  expect(await messages(pharmacy)).toEqual([{ status: 'sent', rendered_body: 'Hurmatli Ali Valiyev, rahmat', attempts: 1 }])
})

test('a message that went out meanwhile is not sent again', async ({ page, backend, pharmacy, signIn }) => {
  const { owner } = backend.database
  // Due tomorrow: what is due the backend sends by itself within a minute, maybe before the page has read it.
  await owner.query(
    `insert into notification_outbox (pharmacy_id, channel, template_key, recipient_name, scheduled_at)
     values ($1, 'sms', 'client_debt_created', 'Ali Valiyev', now() + interval '1 day')`,
    [pharmacy.id],
  )
  await signIn(page, pharmacy.director, '/settings?tab=notifications')
  await openTab(page, 'Tarix')
  await expect(page.getByText('Ali Valiyev')).toBeVisible()
  await owner.query(`update notification_outbox set status = 'sent', attempts = 1 where pharmacy_id = $1`, [pharmacy.id])
  await page.getByRole('button', { name: 'Yuborish', exact: true }).tap()
  await expect(page.getByText('Xatolik: Bu xabar allaqachon yuborilgan')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Yuborish', exact: true })).toHaveCount(0)
  expect(await messages(pharmacy)).toMatchObject([{ status: 'sent', attempts: 1 }])
})

test('operators are saved only once they were read, and keys leave the phone', async ({ page, pharmacy, signIn }) => {
  const { client } = pharmacy.director
  const stored = { eskiz: { enabled: false }, smsxabarnoma: { enabled: true }, default: 'smsxabarnoma', fallback: false, routes: {} }
  await client.from('app_settings').insert([
    { key: 'sms_providers', value: stored },
    { key: 'sms_balance_alert', value: { min_balance: 500, note: 'kassir' } },
  ])
  let isDown = true
  await page.route('**/rest/v1/app_settings?*sms_balance_alert*', (route) =>
    isDown ? route.fulfill({ status: 500, json: { message: 'down' } }) : route.fallback(),
  )
  await signIn(page, pharmacy.director, '/settings?tab=notifications')
  const card = page.locator('.card', { hasText: 'SMS operatorlari' })
  await page.getByLabel('Eskiz email').fill('aziza@shifo.uz')
  await page.getByLabel('Eskiz parol / kalit').fill('maxfiy')
  await page.getByRole('button', { name: 'Tekshirib saqlash' }).tap()
  await expect(page.getByText('· ulangan (a…@shifo.uz)')).toBeVisible()
  await expect(page.getByLabel('Eskiz parol / kalit')).toHaveValue('')

  await expect(card.getByRole('button', { name: 'Qayta urinish' })).toBeVisible()
  await expect(card.getByRole('button', { name: 'Saqlash', exact: true })).toHaveCount(0)
  isDown = false
  await card.getByRole('button', { name: 'Qayta urinish' }).tap()
  await page.getByLabel("Ogohlantirish chegarasi (so'm)").fill('20 000')
  await card.getByRole('button', { name: 'Saqlash', exact: true }).tap()
  await expect(page.getByText('SMS sozlamalari saqlandi')).toBeVisible()
  const { data } = await client.from('app_settings').select('key, value').like('key', 'sms_%').order('key').throwOnError()
  expect(data).toEqual([
    { key: 'sms_balance_alert', value: { min_balance: 20_000, sms_price: 50, note: 'kassir' } },
    { key: 'sms_providers', value: stored },
  ])
})
