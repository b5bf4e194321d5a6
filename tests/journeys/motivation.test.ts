import type { Page } from '@playwright/test'
import { addCampaign, call, noConnection, sell } from './campaigns.ts'
import { loseAnswer } from './device.ts'
import { expect, test } from './fixtures.ts'

const figure = (page: Page, title: string, value: string) => page.getByRole('button', { name: `${title} ${value}`, exact: true })

test('the director sets up a campaign once, and sees at once what is sold of it', async ({ page, pharmacy, signIn }) => {
  const { director, employee, manager } = pharmacy
  await signIn(page, director, '/motivation')
  await expect(page.getByText("Hali motivlar yo'q.")).toBeVisible()
  await page.getByRole('button', { name: 'Motiv yaratish' }).tap()
  const form = page.getByRole('dialog', { name: 'Yangi motiv' })
  await form.getByLabel('Galereya').setInputFiles('local-backend/demo/contract.jpg')
  await expect(form.getByText('Optimallashtirildi')).toBeVisible()
  await form.getByLabel('Dori nomi').fill('Paracetamol 500mg')
  await form.getByLabel('Umumiy miqdor').fill('3')
  await form.getByLabel('Bonus / dona (UZS)').fill('5000')
  await form.getByRole('button', { name: 'Yaratish' }).tap()
  await expect(page.getByText('Filialni tanlang').last()).toBeVisible()
  await form.getByLabel('Filial').tap()
  await page.getByRole('option', { name: 'Chilonzor' }).tap()
  await loseAnswer(page, 'motivation_campaigns')
  await form.getByRole('button', { name: 'Yaratish' }).tap()
  await expect(page.getByText(noConnection)).toBeVisible()
  await page.unrouteAll()
  await form.getByRole('button', { name: 'Yaratish' }).tap()
  await expect(page.getByText('Motiv yaratildi')).toBeVisible()
  const { data: campaigns } = await director.client.from('motivation_campaigns').select('id, image_url')
  expect(campaigns).toEqual([
    { id: expect.anything(), image_url: expect.stringMatching(/\/motivation-medicines\/.*\/\d+_contract\.webp$/) },
  ])

  await page.getByRole('button', { name: 'Paracetamol 500mg', exact: true }).tap()
  await expect(page.getByRole('img', { name: 'Paracetamol 500mg' })).toBeVisible()
  await page.getByRole('button', { name: /Xavfli sotuv urinishlari/ }).tap()
  await expect(page.getByText("Xavfli urinishlar yo'q ✅")).toBeVisible()
  const campaign = campaigns?.[0]?.id
  await sell(employee, campaign, 2)
  await sell(manager, campaign, 2)
  await expect(page.getByTitle(/^№2 · xodim/)).toBeVisible()
  await expect(page.getByText('🟡 1')).toBeVisible()
  // What was open has stayed open.
  await expect(page.getByText('🔁 Bu raqam allaqachon sotilgan')).toBeVisible()
  await expect(figure(page, 'Sotildi (sof)', '1')).toBeVisible()
  const moved = { _src_campaign_id: campaign, _to_branch_id: pharmacy.branches[1], _serial_nos: [3], _reason: 'kerak' }
  await call(manager, 'transfer_motivation_serials', moved)
  await expect(page.getByText('Transfer: 1')).toBeVisible()
})

test('who taps on where a calendar has opened chooses a day, though answers lie below it', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.director, '/motivation')
  await page.getByRole('button', { name: 'Motiv yaratish' }).tap()
  const field = page.getByLabel('Tugash')
  const calendar = page.getByRole('dialog', { name: 'Sanani tanlang' })
  await field.tap()
  await expect(calendar).toBeVisible()
  const { x = 0, y = 0, width = 0, height = 0 } = (await field.boundingBox()) ?? {}
  await expect(async () => {
    await page.touchscreen.tap(x + width / 2, y + height / 2)
    await expect(calendar).toBeHidden({ timeout: 350 })
  }).toPass({ intervals: [0], timeout: 10_000 })
})

test('a manager pays a bonus once, in cash and against a loan, and takes a payment back', async ({ page, pharmacy, signIn }) => {
  const { employee, manager, director, branches } = pharmacy
  const loan = { user_id: employee.id, branch_id: branches[0], miqdor: 10_000, sabab: 'Avans' }
  expect((await manager.client.from('employee_loans').insert(loan)).error).toBeNull()
  const campaign = await addCampaign(pharmacy, 'Paracetamol 500mg', 3)
  for (const number of [1, 2, 3]) await sell(employee, campaign, number)

  await signIn(page, manager, `/motivation/${campaign}`)
  await expect(page.getByText("🟠 TO'LOV KUTMOQDA")).toBeVisible()
  await page.getByRole('button', { name: "To'lash" }).tap()
  const paying = page.getByRole('dialog', { name: "Bonus to'lash" })
  await paying.getByRole('radio', { name: /Qarzni yopish\s*Qarzi: 10,000 so'm/ }).tap()
  await expect(paying.getByLabel("Qarzga o'tkaziladigan summa")).toHaveValue('10,000')
  await loseAnswer(page, 'rpc/pay_motivation_bonus_to_debt')
  await paying.getByRole('button', { name: 'Qarzni yopish', exact: true }).tap()
  await expect(page.getByText(noConnection)).toBeVisible()
  await page.unrouteAll()
  await paying.getByRole('button', { name: 'Qarzni yopish', exact: true }).tap()
  await expect(page.getByText("Avval yuborilgan yozuv saqlangan: 10,000 so'm")).toBeVisible()
  const owed = async () => (await employee.client.from('employee_loans').select('qoldiq').single()).data?.qoldiq
  expect(await owed()).toBe(0)

  await page.getByRole('button', { name: "To'lash" }).tap()
  await expect(paying.getByText("Qarzi yo'q")).toBeVisible()
  await expect(paying.getByLabel("To'lov miqdori")).toHaveValue('5,000')
  await paying.getByLabel("To'lov miqdori").fill('5001')
  await paying.getByRole('button', { name: "To'lash" }).tap()
  await expect(page.getByText("Mavjud bonus: 5,000 so'm")).toBeVisible()
  await paying.getByLabel("To'lov miqdori").fill('5000')
  await paying.getByRole('button', { name: "To'lash" }).tap()
  await expect(page.getByText("5,000 so'm to'landi")).toBeVisible()
  await expect(page.getByText('🏁 YAKUNLANGAN')).toBeVisible()

  // A unit that comes back after the payment leaves the employee in debt.
  await page.getByRole('button', { name: 'Qaytarib keldi' }).first().tap()
  const returning = page.getByRole('dialog', { name: 'Qaytarib keldi' })
  await expect(returning.getByText(/^xodim .* · /)).toBeVisible()
  await returning.getByLabel('Qaytarilgan miqdor').fill('1')
  await returning.getByRole('button', { name: 'Qaytarish' }).tap()
  await expect(page.getByText('Qoldiq: -5,000')).toBeVisible()
  await page.getByRole('button', { name: "O'chirish" }).last().tap()
  const cancelling = page.getByRole('dialog', { name: "To'lovni bekor qilish" })
  await expect(cancelling.getByText(/· 10,000 so'm/)).toBeVisible()
  await cancelling.getByLabel('Sabab').fill('xato kiritildi')
  await cancelling.getByRole('button', { name: 'Bekor qilish' }).tap()
  await expect(page.getByText("To'lov bekor qilindi, balans qaytarildi")).toBeVisible()
  await expect(page.getByText('Qoldiq: 5,000')).toBeVisible()
  expect(await owed()).toBe(10_000)
  const { data: handedOut } = await director.client.from('cash_ledger').select('category, amount').neq('category', 'employee_loan_issued')
  expect(handedOut).toEqual([{ category: 'employee_bonus', amount: 5000 }])
})

test('a campaign that still owes a bonus is archived and can be paid, and is deleted then', async ({ page, pharmacy, signIn }) => {
  const campaign = await addCampaign(pharmacy, 'Aspirin', 3)
  await sell(pharmacy.employee, campaign, 1)
  await signIn(page, pharmacy.director, `/motivation/${campaign}`)
  await expect(page.getByText('Qoldiq: 5,000')).toBeVisible()
  const remove = page.getByRole('button', { name: "O'chirish" }).first()
  const question = page.getByRole('alertdialog')
  await remove.tap()
  await expect(question).toContainText("5,000 so'm to'lanmaguncha")
  await question.getByRole('button', { name: 'Arxivlash' }).tap()
  await expect(page.getByText('📦 ARXIVLANGAN')).toBeVisible()

  await page.getByRole('button', { name: "To'lash" }).tap()
  await page.getByRole('dialog').getByRole('button', { name: "To'lash" }).tap()
  await expect(page.getByText('Qoldiq: 0')).toBeVisible()
  await remove.tap()
  await question.getByRole('button', { name: "O'chirish" }).tap()
  await expect(page).toHaveURL(/\/motivation$/)
})

test('a corrected name brings back neither units nor an old bonus, and an early end is no sale', async ({ page, pharmacy, signIn }) => {
  const { director, branches } = pharmacy
  const campaign = await addCampaign(pharmacy, 'Parasetamol', 10)
  await signIn(page, director, '/motivation')
  const menu = page.getByRole('button', { name: /^Para.*: amallar$/ }).last()
  await expect(page.getByText('Qoldi: 10')).toBeVisible()
  const move = (...numbers: number[]) =>
    call(director, 'transfer_motivation_serials', {
      _src_campaign_id: campaign,
      _to_branch_id: branches[1],
      _serial_nos: numbers,
      _reason: 'kerak',
    })
  await move(1, 2)
  await menu.tap()
  await page.getByRole('menuitem', { name: 'Tahrirlash' }).tap()
  const form = page.getByRole('dialog', { name: 'Motivni tahrirlash' })
  await expect(form.getByLabel('Umumiy miqdor')).toHaveValue('8')
  await move(3)
  const stored = () => director.client.from('motivation_campaigns').select('medicine_name, bonus_per_unit').eq('id', campaign).single()
  const [_start, _end] = ['2026-01-01', '2030-01-01']
  const raise = { _id: campaign, _name: 'Parasetamol', _bonus: 9000, _total_qty: 7, _start, _end, _image_url: null }
  await call(director, 'update_motivation_campaign', raise)
  await form.getByLabel('Dori nomi').fill('Paracetamol')
  await form.getByRole('button', { name: 'Saqlash' }).tap()
  await expect(page.getByText('Motiv yangilandi')).toBeVisible()
  await expect(page.getByText('Qoldi: 7')).toBeVisible()
  await expect(page.getByText('Qoldi: 3')).toBeVisible()
  expect((await stored()).data).toEqual({ medicine_name: 'Paracetamol', bonus_per_unit: 9000 })

  await menu.tap()
  await page.getByRole('menuitem', { name: 'Yakunlash' }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Yakunlash' }).tap()
  await expect(page.getByText('Motiv yakunlandi')).toBeVisible()
  await expect(page.getByText('🏁 Yakunlangan').last()).toBeVisible()
  await expect(page.getByText('Sotildi: 0')).toHaveCount(2)
  await expect(page.getByText('Qoldi: 0')).toBeVisible()
})

test('the archive opens more of itself, and a figure that could not be read is none', async ({ page, pharmacy, signIn }) => {
  for (let number = 1; number <= 13; number++) {
    const campaign = await addCampaign(pharmacy, `Dori ${number}`, 1)
    if (number === 1) await sell(pharmacy.employee, campaign, 1)
    await call(pharmacy.manager, 'set_motivation_status', { _id: campaign, _action: 'archive' })
  }
  await signIn(page, pharmacy.manager)
  await page.route('**/rest/v1/motivation_payouts*', (route) => route.fulfill({ status: 500, json: { message: 'buzildi' } }))
  await page.goto('/motivation/archive')
  await expect(page.getByText("Ma'lumot yuklanmadi")).toBeVisible()
  await expect(figure(page, 'Yakunlangan motivlar', '—')).toBeVisible()
  await page.unrouteAll()
  await page.getByRole('button', { name: 'Qayta urinish' }).tap()
  await expect(page.getByText('Dori 13', { exact: true })).toBeVisible()
  // The only one that has earned anything stands on the second page.
  await page.getByRole('button', { name: "🟢 To'liq" }).tap()
  await expect(page.getByText("Hozircha arxivda motiv yo'q")).toBeVisible()
  await page.getByRole('button', { name: "🔴 To'lanmagan" }).tap()
  await expect(page.getByText('Dori 13', { exact: true })).toBeVisible()
  const more = page.getByRole('button', { name: 'Yana yuklash' })
  await more.scrollIntoViewIfNeeded()
  await expect(page.getByText('Dori 2', { exact: true })).toBeVisible() // drawn when it comes near, it pushes the button down
  await more.tap()
  await expect(page.getByText('Dori 1', { exact: true })).toBeVisible()
  await expect(more).toHaveCount(0)
  await page.getByPlaceholder('Dori nomi...').fill('dori 1')
  await expect(page.getByText('📦 ARXIV')).toHaveCount(5)
})
