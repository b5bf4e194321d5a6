import type { Locator, Page, Request } from '@playwright/test'
import type { Pharmacy, SignedIn } from '../../local-backend/testPeople.ts'
import { dayAfter, inUzbek } from './days.ts'
import { cutNetwork, loseAnswer, restoreNetwork, turnAway } from './device.ts'
import { expect, test } from './fixtures.ts'

const phone = '+998 90 123 45 67'

const newDebt = (page: Page) => page.getByRole('dialog', { name: 'Chiqim — qarz yozish' })
const payment = (page: Page) => page.getByRole('dialog', { name: "Kirim — qarzni to'lash" })
const card = (page: Page, name: string) => page.getByRole('listitem').filter({ has: page.getByRole('button', { name, exact: true }) })
const openClient = (page: Page, name: string) => card(page, name).getByRole('button', { name, exact: true }).click()
const save = (dialog: Locator) => dialog.getByRole('button', { name: 'Saqlash' }).click()

/** A debt as somebody's phone stored it earlier. */
async function lend({ client, id }: SignedIn, branch_id: string, amount: number, more: object = {}) {
  const own = { employee_id: id, created_by_employee_id: id, branch_id }
  const debt = { client_name: 'Ali Valiyev', phone, amount, remaining_amount: amount, due_date: dayAfter(7), ...more }
  expect((await client.from('client_debts').insert({ ...own, ...debt })).error).toBeNull()
}

async function secondCash({ director }: Pharmacy, branch: string) {
  const { data } = await director.client.from('cash_ledger_balances').select('current_balance').eq('branch_id', branch).single()
  return data?.current_balance
}

async function stored({ director }: Pharmacy, columns = 'client_name, amount, remaining_amount') {
  return (await director.client.from('client_debts').select(columns).order('debt_date').order('amount')).data
}

const messages = async ({ director }: Pharmacy) =>
  (
    await director.client.from('notification_outbox').select('template_key').like('related_type', 'client_debt%').order('created_at')
  ).data?.map(({ template_key }) => template_key)

test('medicines on credit are written down once, and repaid in two parts', async ({ page, pharmacy, signIn }) => {
  const [branch] = pharmacy.branches
  await signIn(page, pharmacy.employee, '/client-debts')
  await page.getByRole('button', { name: 'Yangi qarz yozish' }).click()
  const dialog = newDebt(page)
  await dialog.getByRole('textbox', { name: 'Telefon' }).fill('901234567')
  await dialog.getByLabel('Mijoz ismi').fill('Ali Valiyev')
  await dialog.getByLabel("Summa (so'm)").fill('150000')
  await dialog.getByRole('button', { name: '1 hafta' }).click()
  await dialog.getByRole('button', { name: 'Saqlash' }).dblclick()
  await expect(page.getByText('🎉 Qarz rasmiylashtirildi!')).toBeVisible()
  await expect(card(page, 'Ali Valiyev')).toContainText(/150\s000 qoldiq/)
  await expect(card(page, 'Ali Valiyev')).toContainText('7 kun qoldi')
  expect(await secondCash(pharmacy, branch)).toBe(-150_000)
  expect(await messages(pharmacy)).toEqual(['client_debt_created'])
  expect(await stored(pharmacy, 'phone, amount')).toEqual([{ phone, amount: 150_000 }])

  await expect(page.getByText('🎉 Qarz rasmiylashtirildi!')).toBeHidden()
  await openClient(page, 'Ali Valiyev')
  await page.getByRole('button', { name: 'Kirim', exact: true }).click()
  await payment(page).getByLabel("To'lov summasi").fill('50000')
  await expect(payment(page).getByText(/To'lovdan keyin qoladi: 100\s000 so'm/)).toBeVisible()
  await payment(page).getByRole('button', { name: 'Qabul qilish' }).click()
  await expect(page.getByText("✅ To'lov qabul qilindi")).toBeVisible()
  await expect(page.getByText("✅ To'lov qabul qilindi")).toBeHidden()
  await expect(card(page, 'Ali Valiyev').getByRole('button', { name: 'Ali Valiyev', exact: true })).toBeFocused()

  await openClient(page, 'Ali Valiyev')
  await page.getByRole('button', { name: 'Kirim', exact: true }).click()
  await payment(page).getByRole('button', { name: "Hammasini to'lash" }).click()
  await expect(payment(page).getByText("Qarz to'liq yopiladi ✓")).toBeVisible()
  await payment(page).getByRole('button', { name: 'Qabul qilish' }).click()
  await expect(page.getByText('🎉 Qarz muvaffaqiyatli yopildi!')).toBeVisible()
  await expect(page.getByText("Bu ro'yxat bo'sh ✓")).toBeVisible()
  await page.getByRole('button', { name: "To'langan 1" }).click()
  await expect(card(page, 'Ali Valiyev')).toBeVisible()
  expect(await secondCash(pharmacy, branch)).toBe(0)
})

test('a similar client who has just come under the finger is not chosen, and is when he is tapped then', async ({
  page,
  pharmacy,
  signIn,
}) => {
  await lend(pharmacy.employee, pharmacy.branches[0], 150_000)
  await signIn(page, pharmacy.employee, '/client-debts')
  await page.getByRole('button', { name: 'Yangi qarz yozish' }).click()
  const dialog = newDebt(page)
  await dialog.getByLabel('Mijoz ismi').fill('Ali')
  const come = await page.waitForFunction(
    () => {
      const heading = [...document.querySelectorAll('h3')].find(({ textContent }) => textContent === "Shunga o'xshash mijozlar bor")
      return heading && { rests: heading.closest('.resting') !== null }
    },
    null,
    { polling: 10 },
  )
  expect(await come.jsonValue()).toEqual({ rests: true })
  await dialog.getByRole('button', { name: /^Ali Valiyev/ }).tap()
  await expect(dialog.getByLabel('Mijoz ismi')).toHaveValue('Ali Valiyev')
})

test('the director takes back a repayment, and the client owes it again', async ({ page, pharmacy, signIn }) => {
  const [branch] = pharmacy.branches
  await lend(pharmacy.employee, branch, 150_000)
  const client = { _branch_id: branch, _client_key: 'p:998901234567', _method: 'naxt', _note: null }
  for (const _amount of [50_000, 100_000]) await pharmacy.employee.client.rpc('apply_client_payment', { ...client, _amount })
  await signIn(page, pharmacy.director, '/client-debts')
  await page.getByRole('button', { name: "To'langan 1" }).click()
  await openClient(page, 'Ali Valiyev')
  const part = page.getByRole('listitem').filter({ hasText: /−50\s000 so'm/ })
  await part.getByRole('button', { name: "O'chirish" }).click()
  await page.getByRole('alertdialog', { name: "Kirimni o'chirish" }).getByRole('button', { name: "O'chirish" }).click()
  await expect(page.getByText("✅ Kirim o'chirildi")).toBeVisible()
  await expect(page.getByText(/To'lov o'chirildi: 50\s000 so'm/)).toBeVisible()
  expect(await stored(pharmacy)).toEqual([{ client_name: 'Ali Valiyev', amount: 150_000, remaining_amount: 50_000 }])
  expect(await secondCash(pharmacy, branch)).toBe(-50_000)
})

test('the director deletes a debt that was entered twice, and what was paid of it pays the others', async ({ page, pharmacy, signIn }) => {
  const [branch] = pharmacy.branches
  await lend(pharmacy.employee, branch, 200_000, { debt_date: dayAfter(-2) })
  await lend(pharmacy.employee, branch, 200_000, { debt_date: dayAfter(-1), notes: 'Ikkinchi marta' })
  await lend(pharmacy.employee, branch, 300_000)
  const sale = { user_id: pharmacy.employee.id, branch_id: branch, sana: dayAfter(-1), naxt: 1 }
  await pharmacy.employee.client.from('sales').insert(sale).throwOnError()
  const client = { _branch_id: branch, _client_key: 'p:998901234567', _method: 'naxt', _note: null }
  await pharmacy.employee.client.rpc('apply_client_payment', { ...client, _amount: 450_000 }).throwOnError()
  await signIn(page, pharmacy.director, '/client-debts')
  await openClient(page, 'Ali Valiyev')
  await page.getByRole('listitem').filter({ hasText: 'Ikkinchi marta' }).getByRole('button', { name: "O'chirish" }).click()
  const question = page.getByRole('alertdialog', { name: "Chiqimni o'chirish" })
  await expect(question).toContainText(/Unga to'langan 200\s000 so'm mijozning boshqa qarzlariga o'tadi/)
  await expect(question).toContainText(new RegExp(`savdosiga ham qo'shilgan bo'lishi kerak: ${inUzbek(dayAfter(-1))} — 200\\s000 so'm`))
  await question.getByRole('button', { name: "O'chirish" }).click()
  await expect(card(page, 'Ali Valiyev')).toContainText(/50\s000 qoldiq/)
  expect(await secondCash(pharmacy, branch)).toBe(-50_000)
})

test('one repayment closes the oldest debt first, and a card payment leaves the till alone', async ({ page, pharmacy, signIn }) => {
  const [branch] = pharmacy.branches
  await lend(pharmacy.employee, branch, 200_000)
  await lend(pharmacy.employee, branch, 100_000, { debt_date: dayAfter(-5) })
  await signIn(page, pharmacy.manager, '/client-debts')
  await openClient(page, 'Ali Valiyev')
  await page.getByRole('button', { name: 'Kirim', exact: true }).click()
  await payment(page).getByLabel("To'lov summasi").fill('150000')
  await payment(page).getByRole('button', { name: 'Karta' }).click()
  await payment(page).getByRole('button', { name: 'Qabul qilish' }).click()
  await expect(page.getByText("✅ To'lov qabul qilindi")).toBeVisible()
  await expect(page.getByText("✅ To'lov qabul qilindi")).toBeHidden()
  await openClient(page, 'Ali Valiyev')
  await expect(page.getByText("To'lov qabul qilindi", { exact: true })).toHaveCount(2)
  expect((await stored(pharmacy, 'remaining_amount'))?.map((debt) => Object.values(debt)[0])).toEqual([0, 150_000])
  expect(await messages(pharmacy)).toEqual(['client_debt_created', 'client_debt_created', 'client_debt_payment_received'])
  expect(await secondCash(pharmacy, branch)).toBe(-300_000)
})

test('the director lends in the branch of the client, and chooses one for a new client', async ({ page, pharmacy, signIn }) => {
  const [own, other] = pharmacy.branches
  await lend(pharmacy.director, other, 20_000, { phone: '90 123 45 67' })
  await signIn(page, pharmacy.director, '/client-debts')
  await openClient(page, 'Ali Valiyev')
  await page.getByRole('button', { name: 'Chiqim', exact: true }).click()
  await newDebt(page).getByLabel("Summa (so'm)").fill('80000')
  await newDebt(page).getByRole('button', { name: '15 kun' }).click()
  await save(newDebt(page))
  await expect(card(page, 'Ali Valiyev')).toContainText(/100\s000 qoldiq/)
  expect(await secondCash(pharmacy, other)).toBe(-100_000)

  await expect(page.getByText('🎉 Qarz rasmiylashtirildi!')).toBeHidden()
  await page.getByRole('button', { name: 'Yangi qarz yozish' }).click()
  await newDebt(page).getByText("Telefoni yo'q").click()
  await newDebt(page).getByLabel('Mijoz ismi').fill('Vali')
  await newDebt(page).getByLabel("Summa (so'm)").fill('5000')
  await newDebt(page).getByRole('button', { name: '1 oy' }).click()
  await save(newDebt(page))
  await expect(newDebt(page).getByText('Filial tanlanishi shart')).toBeVisible()
  await newDebt(page).getByLabel('Filial').click()
  await page.getByRole('option', { name: 'Chilonzor' }).click()
  await save(newDebt(page))
  await expect(card(page, 'Vali')).toContainText('Chilonzor')
  expect(await secondCash(pharmacy, own)).toBe(-5000)
})

test('a stopped client gets no credit, by his phone or by his name', async ({ page, browser, pharmacy, signIn }) => {
  const [branch] = pharmacy.branches
  await lend(pharmacy.employee, branch, 20_000)
  await lend(pharmacy.employee, branch, 10_000, { client_name: 'Vali', phone: null })
  const directorsPage = await browser.newPage()
  await signIn(directorsPage, pharmacy.director, '/client-debts')
  for (const name of ['Ali Valiyev', 'Vali']) {
    await openClient(directorsPage, name)
    await directorsPage.getByRole('button', { name: "To'xtatish" }).click()
    await expect(directorsPage.getByText("To'xtatilgan", { exact: true })).toBeVisible()
    await expect(directorsPage.getByRole('button', { name: 'Chiqim', exact: true })).toBeDisabled()
    await directorsPage.keyboard.press('Escape')
  }
  await directorsPage.close()

  await signIn(page, pharmacy.employee, '/client-debts')
  await page.getByRole('button', { name: 'Yangi qarz yozish' }).click()
  const dialog = newDebt(page)
  await dialog.getByRole('textbox', { name: 'Telefon' }).fill('901234567')
  await expect(dialog.getByText("Mijoz to'xtatilgan")).toHaveCount(2)
  await expect(dialog.getByRole('button', { name: "Mijoz to'xtatilgan" })).toBeDisabled()
  await expect(dialog.getByLabel('Mijoz ismi')).toHaveValue('Ali Valiyev')
  // He comes with another phone.
  await dialog.getByRole('textbox', { name: 'Telefon' }).fill('917654321')
  await expect(dialog.getByRole('button', { name: /^Ali Valiyev/ })).toContainText("to'xtatilgan")

  await dialog.getByText("Telefoni yo'q").click()
  await dialog.getByLabel('Mijoz ismi').fill('vali')
  await expect(dialog.getByRole('button', { name: "Mijoz to'xtatilgan" })).toBeDisabled()
})

test('nobody lends above the limit of a client, nor takes more than he owes', async ({ page, pharmacy, signIn }) => {
  await lend(pharmacy.manager, pharmacy.branches[0], 4_900_000, { source_type: 'imported' })
  await signIn(page, pharmacy.employee, '/client-debts')
  await openClient(page, 'Ali Valiyev')
  await page.getByRole('button', { name: 'Chiqim', exact: true }).click()
  await newDebt(page).getByLabel("Summa (so'm)").fill('100001')
  await newDebt(page).getByRole('button', { name: '1 hafta' }).click()
  await save(newDebt(page))
  await expect(page.getByText('Mijoz limiti oshdi')).toBeVisible()
  await expect(page.getByText(/Limit: 5\s000\s000 so'm · Yangi qoldiq: 5\s000\s001 so'm/)).toBeVisible()
  await newDebt(page).getByLabel("Summa (so'm)").fill('100000')
  await save(newDebt(page))
  await expect(card(page, 'Ali Valiyev')).toContainText(/5\s000\s000 qoldiq/)

  await expect(page.getByText('🎉 Qarz rasmiylashtirildi!')).toBeHidden()
  await openClient(page, 'Ali Valiyev')
  await page.getByRole('button', { name: 'Kirim', exact: true }).click()
  await payment(page).getByLabel("To'lov summasi").fill('5000001')
  await payment(page).getByRole('button', { name: 'Qabul qilish' }).click()
  await expect(page.getByText("Noto'g'ri summa")).toBeVisible()
  await expect(page.getByText(/Maksimal: 5\s000\s000 so'm/)).toBeVisible()
})

test('a limit that is raised in the database counts at once', async ({ page, pharmacy, signIn, backend }) => {
  await signIn(page, pharmacy.employee, '/client-debts')
  await page.getByRole('button', { name: 'Yangi qarz yozish' }).click()
  await newDebt(page).getByRole('textbox', { name: 'Telefon' }).fill('901234567')
  await newDebt(page).getByLabel('Mijoz ismi').fill('Ali Valiyev')
  await newDebt(page).getByLabel("Summa (so'm)").fill('6000000')
  await newDebt(page).getByRole('button', { name: '1 hafta' }).click()
  await save(newDebt(page))
  await expect(page.getByText('Xodim kredit limiti oshdi')).toBeVisible()
  const read = page.waitForResponse((response) => response.url().includes('credit_limit'))
  await backend.database.owner.query('update profiles set credit_limit = 15000000 where user_id = $1', [pharmacy.employee.id])
  await read
  await save(newDebt(page))
  await expect(page.getByText('🎉 Qarz rasmiylashtirildi!')).toBeVisible()
})

const pixel = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64')

test('without a network a debt with a photo stays in the form, and is stored once and whole when it is back', async ({
  page,
  pharmacy,
  signIn,
}) => {
  // An iPhone in a pocket empties each `Blob`: only what was read of it before is left.
  await page.addInitScript(() => {
    const { toBlob } = HTMLCanvasElement.prototype
    HTMLCanvasElement.prototype.toBlob = function (take, type, quality) {
      toBlob.call(this, (photo) => take(Object.assign(new Blob([], { type }), { arrayBuffer: () => photo?.arrayBuffer() })), type, quality)
    }
  })
  await signIn(page, pharmacy.employee, '/client-debts')
  await page.getByRole('button', { name: 'Yangi qarz yozish' }).click()
  const dialog = newDebt(page)
  await dialog.getByRole('textbox', { name: 'Telefon' }).fill('901234567')
  await dialog.getByLabel('Mijoz ismi').fill('Ali Valiyev')
  await dialog.getByLabel("Summa (so'm)").fill('70000')
  await dialog.getByRole('button', { name: '1 hafta' }).click()
  await dialog.getByLabel('Galereya').setInputFiles({ name: 'chek.png', mimeType: 'image/png', buffer: pixel })
  await expect(dialog.getByRole('button', { name: "Rasmni o'chirish" })).toBeVisible()
  await cutNetwork(page)
  await save(dialog)
  await expect(page.getByText('Rasm yuklanmadi')).toBeVisible()
  await expect(page.getByText('Internetni tekshirib qayta urining')).toBeVisible()
  await expect(dialog.getByLabel("Summa (so'm)")).toHaveValue('70,000')

  await restoreNetwork(page)
  await save(dialog)
  await expect(page.getByText('🎉 Qarz rasmiylashtirildi!')).toBeVisible()
  const { client } = pharmacy.director
  const { data } = await client.from('client_debts').select('amount, photo_url').single().throwOnError()
  expect(data).toEqual({ amount: 70_000, photo_url: expect.stringMatching(new RegExp(`^${pharmacy.employee.id}/\\d+-\\w{6}\\.jpg$`)) })
  const photo = await client.storage.from('debt-attachments').download(data?.photo_url ?? '')
  expect(photo.data?.size).toBeGreaterThan(0)
})

test('a debt and a repayment whose answers got lost are stored once', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.employee, '/client-debts')
  await page.getByRole('button', { name: 'Yangi qarz yozish' }).click()
  await newDebt(page).getByText("Telefoni yo'q").click()
  await newDebt(page).getByLabel('Mijoz ismi').fill('Vali')
  await newDebt(page).getByLabel("Summa (so'm)").fill('3000000')
  await newDebt(page).getByRole('button', { name: '1 hafta' }).click()
  await loseAnswer(page, 'client_debts')
  await save(newDebt(page))
  await expect(page.getByText('Server bilan aloqa yo‘q')).toBeVisible()
  await page.unrouteAll()
  // By now the client is too near his limit for as much again.
  await save(newDebt(page))
  await expect(page.getByText('🎉 Qarz rasmiylashtirildi!')).toBeVisible()
  await expect(page.getByText('🎉 Qarz rasmiylashtirildi!')).toBeHidden()
  expect(await stored(pharmacy)).toHaveLength(1)

  await openClient(page, 'Vali')
  await page.getByRole('button', { name: 'Kirim', exact: true }).click()
  await payment(page).getByLabel("To'lov summasi").fill('1600000')
  await loseAnswer(page, 'rpc/apply_client_payment')
  const take = payment(page).getByRole('button', { name: 'Qabul qilish' })
  await take.click()
  await expect(page.getByText('Server bilan aloqa yo‘q')).toBeVisible()
  await page.unrouteAll()
  await take.click()
  await expect(page.getByText("✅ To'lov qabul qilindi")).toBeVisible()
  expect(await stored(pharmacy)).toEqual([{ client_name: 'Vali', amount: 3_000_000, remaining_amount: 1_400_000 }])
})

test('who corrects a sum reads when the earlier one has come through with it', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.employee, '/client-debts')
  let held: Request | undefined
  /** The first request hangs until the next one is sent. */
  const overtake = (path: string) =>
    page.route(`**/rest/v1/${path}`, async (route) => {
      if (route.request().method() !== 'POST') return route.fallback()
      if (held) await page.request.fetch(held)
      if (held) return route.fallback()
      held = route.request()
      await route.abort()
    })
  async function correct(amount: Locator, saving: Locator, thousands: number) {
    held = undefined
    await amount.fill(`${thousands}000`)
    await saving.click()
    await expect(page.getByText('Server bilan aloqa yo‘q')).toBeVisible()
    await amount.fill('52000')
    await saving.click()
    await expect(page.getByText(new RegExp(`Avval yuborilgan yozuv saqlangan: ${thousands}\\s000 so'm`))).toBeVisible()
  }

  await overtake('client_debts')
  await page.getByRole('button', { name: 'Yangi qarz yozish' }).click()
  await newDebt(page).getByText("Telefoni yo'q").click()
  await newDebt(page).getByLabel('Mijoz ismi').fill('Vali')
  await newDebt(page).getByRole('button', { name: '1 hafta' }).click()
  await correct(newDebt(page).getByLabel("Summa (so'm)"), newDebt(page).getByRole('button', { name: 'Saqlash' }), 51)

  await lend(pharmacy.employee, pharmacy.branches[0], 100_000)
  await overtake('rpc/apply_client_payment')
  await openClient(page, 'Ali Valiyev')
  await page.getByRole('button', { name: 'Kirim', exact: true }).click()
  await correct(payment(page).getByLabel("To'lov summasi"), payment(page).getByRole('button', { name: 'Qabul qilish' }), 41)
})

test('the director sends the reminders of the day, each once', async ({ page, pharmacy, signIn }) => {
  const longName = 'Abdurahmon Abdumannonovich To‘xtamurodov'
  await lend(pharmacy.employee, pharmacy.branches[0], 1000, { due_date: dayAfter(0), client_name: longName })
  await lend(pharmacy.employee, pharmacy.branches[0], 1000)
  await signIn(page, pharmacy.director, '/client-debts')
  await page.getByRole('button', { name: 'Nazorat' }).click()
  await expect(page.getByText(/Eng katta qarzdor/)).toBeVisible()
  expect(await page.evaluate(() => document.documentElement.scrollWidth - document.documentElement.clientWidth)).toBe(0)
  const remind = page.getByRole('button', { name: 'Eslatmalarni hozir yuborish' })
  for (const count of [1, 0]) {
    await remind.click()
    await expect(page.getByText(`${count} ta SMS navbatga qo'yildi`)).toBeVisible()
  }
})

test('on paper stands the report alone, with every row of its lists', async ({ page, pharmacy, signIn }) => {
  const clients = Array.from({ length: 21 }, (_, index) => `Mijoz ${index}`)
  for (const client_name of clients) await lend(pharmacy.employee, pharmacy.branches[0], 1000, { due_date: dayAfter(1), client_name })
  await signIn(page, pharmacy.director, '/client-debts')
  await page.getByRole('button', { name: 'Nazorat' }).click()
  await expect(page.getByRole('heading', { name: 'Yaqin 7 kun muddatlari' })).toBeVisible()
  await page.emulateMedia({ media: 'print' })
  await page.evaluate(() => window.dispatchEvent(new Event('beforeprint')))
  await expect(page.getByRole('row', { name: /^Mijoz \d/ })).toHaveCount(clients.length)
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Qarz daftari')
  await expect(page.getByRole('button', { name: /Menyuni ochish|Eslatmalarni|Chop etish/ })).toHaveCount(0)
})

test('a photo goes out with the tap that shares it, since browsers share nothing that comes later', async ({ page, pharmacy, signIn }) => {
  const { employee, branches } = pharmacy
  const photo_url = `${employee.id}/photo.jpg`
  await employee.client.storage.from('debt-attachments').upload(photo_url, new Blob(['photo'], { type: 'image/jpeg' }))
  await lend(employee, branches[0], 150_000, { photo_url })
  await page.addInitScript(() => {
    const share = async ({ files }: ShareData) => document.body.append(`shared ${files?.[0]?.name}`)
    Object.assign(navigator, { canShare: () => true, share })
  })
  await signIn(page, employee, '/client-debts')
  await openClient(page, 'Ali Valiyev')
  await page.route(`**/object/debt-attachments/**`, (route) => route.abort(), { times: 1 })
  await page.getByRole('button', { name: 'Ulashish', exact: true }).click()
  const failure = page.getByText('Rasm yuklanmadi — internetni tekshirib, qayta urining')
  await expect(failure).toBeVisible()
  await page.getByRole('button', { name: 'Yuborish' }).click()
  await expect(failure).toBeHidden()
  await expect(page.getByRole('button', { name: 'Yuborish' })).toBeEnabled()
  await cutNetwork(page)
  await page.getByRole('button', { name: 'Yuborish' }).click()
  await expect(page.getByText('shared qarz-rasm.jpg')).toBeAttached()
})

test('what the search has found opens its client', async ({ page, pharmacy, signIn }) => {
  await lend(pharmacy.employee, pharmacy.branches[0], 1000, { notes: 'insulin' })
  const { data } = await pharmacy.director.client.from('client_debts').select('id').single()
  await signIn(page, pharmacy.employee, `/client-debts?highlight=${data?.id}`)
  const sheet = page.getByRole('dialog', { name: 'Ali Valiyev' })
  await expect(sheet.locator('.highlight-pulse')).toContainText('insulin')
  await page.keyboard.press('Escape')
  await expect(sheet).toBeHidden()

  const id = crypto.randomUUID() // younger than the list
  await page.goto(`/client-debts?highlight=${id}`)
  await expect(card(page, 'Ali Valiyev')).toBeVisible()
  await lend(pharmacy.employee, pharmacy.branches[0], 1000, { id, client_name: 'Vali', phone: null })
  await expect(page.getByRole('dialog', { name: 'Vali' })).toBeVisible()
})

test('who pays in or lends to a client goes on while the director corrects his phone and name', async ({ page, pharmacy, signIn }) => {
  const [_branch_id] = pharmacy.branches
  await lend(pharmacy.employee, _branch_id, 100_000)
  const correct = (_client_key: string, _name: string, _phone: string) =>
    pharmacy.director.client
      .rpc('update_client_info', { _branch_id, _client_key, _name, _phone, _address: null, _merge: false })
      .throwOnError()
  await signIn(page, pharmacy.employee, '/client-debts')
  await openClient(page, 'Ali Valiyev')
  await page.getByRole('button', { name: 'Kirim', exact: true }).click()
  await payment(page).getByLabel("To'lov summasi").fill('40000')
  await correct('p:998901234567', 'Ali Karimov', '910000001')
  await expect(payment(page).getByText('Ali Karimov')).toBeVisible()
  await payment(page).getByRole('button', { name: 'Qabul qilish' }).click()
  await expect(page.getByText("✅ To'lov qabul qilindi")).toBeVisible()
  await expect(page.getByText("✅ To'lov qabul qilindi")).toBeHidden()

  await openClient(page, 'Ali Karimov')
  await page.getByRole('button', { name: 'Chiqim', exact: true }).click()
  await newDebt(page).getByLabel("Summa (so'm)").fill('5000')
  await newDebt(page).getByRole('button', { name: '1 hafta' }).click()
  await correct('p:998910000001', 'Ali Sobirov', '910000002')
  await expect(newDebt(page).getByLabel('Mijoz ismi')).toHaveValue('Ali Sobirov')
  await save(newDebt(page))
  await expect(page.getByText(/1 qarzdor · 65\s000 so'm/)).toBeVisible()
})

test('the director corrects a client while others lend to him, makes two clients one, and deletes him', async ({
  page,
  pharmacy,
  signIn,
}) => {
  const [branch] = pharmacy.branches
  await lend(pharmacy.employee, branch, 2000)
  await lend(pharmacy.employee, branch, 1000, { client_name: 'Vali', phone: '+998 91 000 00 01' })
  await signIn(page, pharmacy.director, '/client-debts')
  await openClient(page, 'Ali Valiyev')
  await page.getByRole('button', { name: 'Tahrirlash' }).click()
  const dialog = page.getByRole('dialog', { name: "Mijoz ma'lumotlari" })
  await dialog.getByLabel('Mijoz ismi').fill('Ali aka')
  await lend(pharmacy.employee, branch, 500)
  await expect(dialog.getByText('barcha 2 ta yozuvida')).toBeVisible()
  await expect(dialog.getByLabel('Mijoz ismi')).toHaveValue('Ali aka')
  await dialog.getByLabel('Telefon').fill('910000001')
  await save(dialog)
  // The second of two quick taps on "Saqlash" must not answer this.
  await page.waitForFunction(() => [...document.querySelectorAll('.resting > button')].some((one) => one.textContent === 'Birlashtirish'))
  await expect(dialog.getByText('Bu raqam bilan Vali allaqachon bor.')).toBeVisible()
  await dialog.getByRole('button', { name: 'Birlashtirish' }).click()
  await expect(page.getByText("✅ Mijoz ma'lumotlari yangilandi")).toBeVisible()
  await expect(page.getByText(/1 qarzdor · 3\s500 so'm/)).toBeVisible()

  await openClient(page, 'Ali aka')
  await page.getByRole('dialog').getByRole('button', { name: "O'chirish" }).first().click()
  const question = page.getByRole('dialog', { name: "Mijozni o'chirish" })
  await expect(question.getByText(/3 ta qarz yozuvi · Qolgan: 3\s500 so'm/)).toBeVisible()
  await question.getByRole('button', { name: "O'chirish" }).click()
  await expect(page.getByText("✅ Mijoz butunlay o'chirildi")).toBeVisible()
  await expect(page.getByText("Bu ro'yxat bo'sh ✓")).toBeVisible()
  expect(await secondCash(pharmacy, branch)).toBe(0)
})

test('a client who is to be deleted takes nobody along with whom a colleague has just made him one', async ({ page, pharmacy, signIn }) => {
  const [branch] = pharmacy.branches
  await lend(pharmacy.employee, branch, 2000)
  await lend(pharmacy.employee, branch, 1000, { client_name: 'Vali', phone: '+998 91 000 00 01' })
  await signIn(page, pharmacy.director, '/client-debts')
  await openClient(page, 'Ali Valiyev')
  await page.getByRole('dialog').getByRole('button', { name: "O'chirish" }).first().click()
  const merged = { _branch_id: branch, _client_key: 'p:998901234567', _name: 'Vali', _phone: '910000001', _address: null, _merge: true }
  await pharmacy.director.client.rpc('update_client_info', merged).throwOnError()
  await expect(page.getByText(/1 qarzdor · 3\s000 so'm/)).toBeAttached()
  await page.getByRole('dialog', { name: "Mijozni o'chirish" }).getByRole('button', { name: "O'chirish" }).click()
  await expect(page.getByText('Mijoz topilmadi')).toBeVisible()
  expect((await pharmacy.director.client.from('client_debts').select('amount')).data).toHaveLength(2)
})

test('what is owed stands before all the debts that were ever repaid, and without them', async ({ page, pharmacy, signIn }) => {
  await lend(pharmacy.employee, pharmacy.branches[0], 150_000)
  const allDebts = (url: URL) => url.pathname === '/rest/v1/client_debts' && !url.searchParams.has('remaining_amount')
  await page.route(allDebts, (route) => route.fulfill({ status: 500, json: {} }))
  await signIn(page, pharmacy.director, '/client-debts')
  await expect(page.getByText(/1 qarzdor · 150\s000 so'm/)).toBeVisible()
  await turnAway(page)
  await cutNetwork(page)
  await page.reload()
  await expect(card(page, 'Ali Valiyev')).toContainText(/150\s000 qoldiq/)
  await restoreNetwork(page)
  await expect(page.getByText('Mijozlar yuklanmadi')).toBeVisible()
  await expect(page.getByRole('button', { name: /Jami qoldiq/ })).toContainText(/150\s000/)
  await expect(page.getByRole('button', { name: /Shu oyda undirildi/ })).toContainText('—')
  await page.unroute(allDebts)
  await page.getByRole('button', { name: 'Qayta urinish' }).last().click()
  await expect(card(page, 'Ali Valiyev')).toBeVisible()
})

test('who owes stands there after a start without a network, but not in another branch', async ({ backend, page, pharmacy, signIn }) => {
  const { employee, branches } = pharmacy
  await lend(employee, branches[0], 150_000)
  await signIn(page, employee, '/client-debts')
  await expect(card(page, 'Ali Valiyev')).toBeVisible()
  await turnAway(page)
  await cutNetwork(page)
  await page.reload()
  await expect(card(page, 'Ali Valiyev')).toContainText(/150\s000 qoldiq/)
  await expect(page.getByRole('status').filter({ hasText: /Raqamlar \d\d\.\d\d \d\d:\d\d holatiga ko'ra/ })).toBeVisible()

  await backend.database.owner.query('update profiles set branch_id = $1 where user_id = $2', [branches[1], employee.id])
  await page.route('**/rest/v1/client_debts*', (route) => route.abort())
  await restoreNetwork(page)
  await page.reload()
  await expect(page.getByText('Qarz daftari yuklanmadi')).toBeVisible()
  await expect(card(page, 'Ali Valiyev')).toHaveCount(0)
})

test('a manager who is moved while he looks at the credit book reads that of his new branch', async ({
  backend,
  page,
  pharmacy,
  signIn,
}) => {
  const { director, manager, branches } = pharmacy
  await lend(director, branches[0], 150_000)
  await lend(director, branches[1], 70_000)
  await signIn(page, manager, '/client-debts')
  await expect(card(page, 'Ali Valiyev')).toContainText(/150\s000 qoldiq/)
  await backend.database.owner.query('update profiles set branch_id = $1 where user_id = $2', [branches[1], manager.id])
  await expect(card(page, 'Ali Valiyev')).toContainText(/70\s000 qoldiq/)
})

test('who lends two clients without a phone the same sum has both debts, also when an answer got lost', async ({
  page,
  pharmacy,
  signIn,
}) => {
  await signIn(page, pharmacy.employee, '/client-debts')
  async function lendTo(name: string) {
    await page.getByRole('button', { name: 'Yangi qarz yozish' }).click()
    await newDebt(page).getByText("Telefoni yo'q").click()
    await newDebt(page).getByLabel('Mijoz ismi').fill(name)
    await newDebt(page).getByLabel("Summa (so'm)").fill('50000')
    await newDebt(page).getByRole('button', { name: '1 hafta' }).click()
    await save(newDebt(page))
  }
  await loseAnswer(page, 'client_debts')
  await lendTo('Ali')
  await expect(page.getByText('Server bilan aloqa yo‘q')).toBeVisible()
  await page.unrouteAll()
  await page.reload()
  await lendTo('Vali')
  await expect(page.getByText('🎉 Qarz rasmiylashtirildi!')).toBeVisible()
  expect(await stored(pharmacy, 'client_name')).toHaveLength(2)
})
