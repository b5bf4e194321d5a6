import type { Locator, Page } from '@playwright/test'
import type { RunningBackend } from '../../local-backend/server.ts'
import type { Pharmacy } from '../../local-backend/testPeople.ts'
import { cutNetwork, restoreNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'
import { tapSignOut } from './steps.ts'

/** The employee earns 3 000 000, and his last cycle ended ten days ago. He owes 300 000 and 200 000. */
async function openPayroll({ database }: RunningBackend, { employee, manager, branches }: Pharmacy, endedCycles = 1) {
  await database.owner.query(
    `update profiles set ism = 'Aziz Karimov', baza_maosh = 3000000, hired_at = now() - $2::interval, created_at = now() - $2::interval
     where user_id = $1`,
    [employee.id, `${30 * endedCycles + 9} days`],
  )
  for (const [miqdor, day] of [
    [300_000, '2026-01-10'],
    [200_000, '2026-02-10'],
  ]) {
    const loan = { user_id: employee.id, branch_id: branches[0], miqdor, created_at: `${day}T12:00:00+05:00` }
    expect((await manager.client.from('employee_loans').insert(loan)).error).toBeNull()
  }
}

async function readTill({ director, branches }: Pharmacy): Promise<number> {
  const { data } = await director.client.from('cash_ledger_balances').select('current_balance').eq('branch_id', branches[0]).single()
  return data?.current_balance
}
const readLoans = async ({ director }: Pharmacy) =>
  (await director.client.from('employee_loans').select('qoldiq').order('created_at')).data?.map(({ qoldiq }) => qoldiq)
const readPayments = async ({ director }: Pharmacy) =>
  (
    await director.client
      .from('salary_payments')
      .select('jami_maosh, loan_deduction, payment_type, paid_days, expenses(miqdor)')
      .order('created_at')
  ).data

const card = (page: Page) => page.getByRole('button', { name: /^Aziz Karimov/ })
const sheet = (page: Page) => page.getByRole('dialog', { name: 'Aziz Karimov', exact: true })
const paying = (page: Page) => page.getByRole('dialog', { name: "Oylik to'lash — Aziz Karimov" })
const payButton = (dialog: Locator) => dialog.getByRole('button', { name: "To'lash", exact: true })
const submit = (page: Page) => payButton(paying(page)).tap()

/** The first cycle is owed, so the sheet has opened it, and still tells whose it is. */
async function openDueCycle(page: Page) {
  await expect(sheet(page).getByRole('heading', { name: 'Aziz Karimov' })).toBeInViewport({ ratio: 1 })
  await payButton(sheet(page)).tap()
  await expect(paying(page).getByText(/^1-davr/)).toBeVisible()
}

/** Whether the record arrives or not, its answer does not. */
const loseAnswer = (page: Page, table: string, arrives: boolean) =>
  page.route(`**/rest/v1/${table}*`, async (route) => {
    if (route.request().method() !== 'POST') return route.fallback()
    if (arrives) await route.fetch()
    await route.abort()
  })

const noConnection = 'Server bilan aloqa yo‘q. Qayta urinib ko‘ring'

test('wages are paid by days and by amount, also when the network comes back late', async ({ page, backend, pharmacy, signIn }) => {
  await openPayroll(backend, pharmacy)
  await signIn(page, pharmacy.director, '/salary')
  await expect(card(page)).toContainText("To'lanmagan")
  await expect(card(page)).toContainText(/3\s000\s000/)
  await card(page).tap()
  await openDueCycle(page)
  await paying(page).getByRole('radio', { name: "Kunlar bo'yicha" }).tap()
  const days = paying(page).getByRole('button', { name: /^\d\d\.\d\d\.\d{4}$/, pressed: false })
  for (let day = 0; day < 7; day++) await days.nth(day).tap()
  await expect(paying(page).getByLabel("Summa (so'm)")).toHaveValue('700,000')
  await cutNetwork(page)
  await submit(page)
  await expect(page.getByText(noConnection)).toBeVisible()
  await restoreNetwork(page)
  await submit(page)
  await expect(page.getByText("Aziz Karimov — 700 000 so'm")).toBeVisible()
  await expect(sheet(page)).toContainText(/Qarzdorlik2\s300\s000/)
  expect(await readTill(pharmacy)).toBe(-1_200_000)

  await payButton(sheet(page)).tap()
  await expect(paying(page).getByLabel("Summa (so'm)")).toHaveValue('2,300,000')
  await expect(paying(page).getByText("Tavsiya: 10% = 230 000 so'm")).toBeVisible()
  const withheld = paying(page).getByLabel('Qarzdan ushlab qolish (qarz: 500 000)')
  await withheld.fill('500001')
  await submit(page)
  await expect(page.getByText("Maksimal 500 000 so'm")).toBeVisible()
  await withheld.fill('400000')
  await expect(paying(page).getByText(/Qo'lga beriladi:\s*1\s900\s000/)).toBeVisible()
  await expect(paying(page).getByText(/kassa qoldig'i minusga o'tadi \(hozir: -1\s200\s000 so'm\)/)).toBeVisible()
  await submit(page)
  await expect(page.getByText("Aziz Karimov — 2 300 000 so'm")).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(card(page)).toContainText("Qarz yo'q")
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: 'Excel' }).tap()
  expect((await download).suggestedFilename()).toMatch(/^VOLMIRA_Oylik_.+\.xlsx$/)
  expect(await readLoans(pharmacy)).toEqual([0, 100_000])
  expect(await readTill(pharmacy)).toBe(-3_100_000)
  expect(await readPayments(pharmacy)).toEqual([
    { jami_maosh: 700_000, loan_deduction: 0, payment_type: 'avans', paid_days: expect.any(Array), expenses: { miqdor: 700_000 } },
    { jami_maosh: 2_300_000, loan_deduction: 400_000, payment_type: 'oylik', paid_days: null, expenses: { miqdor: 2_300_000 } },
  ])
})

test('who leaves is offered what he has earned until today, as the question before it says', async ({
  page,
  backend,
  pharmacy,
  signIn,
}) => {
  await openPayroll(backend, pharmacy, 0)
  const { data } = await pharmacy.director.client.from('profiles').select('id').eq('user_id', pharmacy.employee.id).single()
  await signIn(page, pharmacy.director, `/employee/${data?.id}`)
  await page.getByRole('button', { name: 'Arxivlash' }).tap()
  await expect(page.getByText(/To'lanmagan oyligi: 1\s000\s000/)).toBeVisible()
  await page.getByRole('link', { name: "Avval to'lash" }).tap()
  await openDueCycle(page)
  await expect(paying(page).getByLabel("Summa (so'm)")).toHaveValue('1,000,000')
})

test('wages whose answers get lost again and again are paid once', async ({ page, backend, pharmacy, signIn }) => {
  await openPayroll(backend, pharmacy, 2)
  await signIn(page, pharmacy.director, `/salary?open=${pharmacy.employee.id}`)
  await openDueCycle(page)
  const withheld = paying(page).getByLabel('Qarzdan ushlab qolish (qarz: 500 000)')
  await withheld.fill('400000')
  const tables = ['salary_payments', 'expenses', 'employee_debt_payments']
  // One answer or the next is always lost, or the phone would finish the payment by itself between two taps.
  const findAgain = (table = '') => page.unroute(`**/rest/v1/${table}*`)
  for (const [index, table] of tables.entries()) {
    await loseAnswer(page, table, table === 'salary_payments')
    await findAgain(tables[index - 1])
    const lost = page.waitForEvent('requestfailed', (request) => request.url().includes(table))
    await submit(page)
    await lost
    await expect(payButton(paying(page))).toBeEnabled()
    await expect(withheld).toBeDisabled()
    // Closed and opened again, it is still the same payment.
    await paying(page).getByRole('button', { name: 'Bekor qilish' }).tap()
    await sheet(page).getByRole('button', { name: "Yana to'lash" }).tap()
    await expect(withheld).toHaveValue('400,000')
  }
  await findAgain(tables.at(-1))
  await submit(page)
  await expect(page.getByText("Aziz Karimov — 3 000 000 so'm")).toBeVisible()
  await expect(sheet(page).getByRole('button', { expanded: true })).toContainText('2-davr')
  expect(await readLoans(pharmacy)).toEqual([0, 100_000])
  expect(await readTill(pharmacy)).toBe(-3_100_000)
  expect(await readPayments(pharmacy)).toMatchObject([{ jami_maosh: 3_000_000, loan_deduction: 400_000, expenses: { miqdor: 3_000_000 } }])
})

test('wages whose payer leaves the application half way leave the till at its next start', async ({ page, backend, pharmacy, signIn }) => {
  await openPayroll(backend, pharmacy)
  await signIn(page, pharmacy.manager, `/salary?open=${pharmacy.employee.id}`)
  await openDueCycle(page)
  await loseAnswer(page, 'expenses', false)
  await submit(page)
  await expect(page.getByText(noConnection)).toBeVisible()
  expect(await readTill(pharmacy)).toBe(-500_000)
  await page.unrouteAll()
  await page.goto('/')
  await expect.poll(() => readTill(pharmacy)).toBe(-3_500_000)
  expect(await readPayments(pharmacy)).toMatchObject([{ jami_maosh: 3_000_000, expenses: { miqdor: 3_000_000 } }])
})

for (const network of ['with', 'without'])
  test(`who signs out after wages that went half way, ${network} a network, leaves no wrong till unasked`, async ({
    page,
    backend,
    pharmacy,
    signIn,
  }) => {
    await openPayroll(backend, pharmacy)
    await signIn(page, pharmacy.manager, `/salary?open=${pharmacy.employee.id}`)
    await openDueCycle(page)
    await loseAnswer(page, 'expenses', false)
    await submit(page)
    await expect(page.getByText(noConnection)).toBeVisible()
    await page.unrouteAll()
    await page.goto('/sales')
    await expect(page.getByText(/Sizda .* qoldi/)).toBeVisible()
    if (network === 'without') {
      await cutNetwork(page)
      await tapSignOut(page)
      await expect(page.getByRole('dialog', { name: "1 ta to'lov yarim yo'lda qoldi" })).toBeVisible()
      expect(await readTill(pharmacy)).toBe(-500_000)
      await restoreNetwork(page)
    } else await tapSignOut(page)
    await expect(page).toHaveURL('/login')
    expect(await readTill(pharmacy)).toBe(-3_500_000)
  })

test('a manager marks an old cycle as paid and takes it back, and asks since when people work here', async ({
  page,
  backend,
  pharmacy,
  signIn,
}) => {
  await openPayroll(backend, pharmacy)
  await backend.database.owner.query(
    `insert into profiles (pharmacy_id, branch_id, user_id, username, ism, role) values ($1, $2, gen_random_uuid(), 'lola', 'Lola', 'xodim')`,
    [pharmacy.id, pharmacy.branches[0]],
  )
  await signIn(page, pharmacy.manager, `/salary?open=${pharmacy.employee.id}`)
  await sheet(page).getByRole('button', { name: 'Eski davrlarni belgilash' }).tap()
  await expect(sheet(page).getByText("1 ta davr tanlandi · 3 000 000 so'm")).toBeVisible()
  await sheet(page).getByRole('button', { name: "To'langan deb belgilash" }).tap()
  await expect(page.getByText(`1 ta davr "to'langan" deb belgilandi`)).toBeVisible()
  await expect(sheet(page)).toContainText(/Qarzdorlik0/)
  expect(await readTill(pharmacy)).toBe(-500_000)
  await sheet(page).getByRole('button', { name: 'Belgini olib tashlash' }).tap()
  await expect(sheet(page)).toContainText(/Qarzdorlik3\s000\s000/)
  await page.keyboard.press('Escape')

  await page.getByRole('button', { name: 'Kelgan kuni belgilanmagan xodimlar: 1' }).tap()
  const asking = page.getByRole('dialog', { name: 'Kelgan kuni belgilanmagan' })
  await expect(asking.getByRole('button', { name: 'Tasdiqlash' })).toBeDisabled()
  await asking.getByRole('combobox').tap()
  await page.getByRole('gridcell').getByRole('button', { disabled: false }).first().tap()
  await asking.getByRole('button', { name: 'Tasdiqlash' }).tap()
  await expect(asking.getByText('Hammasi belgilangan ✓')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('button', { name: /Lola.*\d-davr · / })).toBeVisible()

  // About his own wages somebody else decides.
  await page.getByRole('button', { name: /^menejer/ }).tap()
  const own = page.getByRole('dialog', { name: /^menejer/ })
  await expect(own.getByText('Davrlar')).toBeVisible()
  await expect(own.getByRole('button', { name: /^(Yana to'lash|Bonus)$/ })).toHaveCount(0)
})

test('no hire day is confirmed that has just moved under the finger', async ({ page, backend, pharmacy, signIn }) => {
  await backend.database.owner.query(
    `insert into attendance (pharmacy_id, branch_id, user_id, keldim_vaqt)
     select pharmacy_id, branch_id, user_id, now() - interval '9 days' from profiles where pharmacy_id = $1 and role <> 'direktor'`,
    [pharmacy.id],
  )
  await signIn(page, pharmacy.director, '/salary')
  await page.getByRole('button', { name: 'Kelgan kuni belgilanmagan xodimlar: 2' }).tap()
  const asking = page.getByRole('dialog', { name: 'Kelgan kuni belgilanmagan' })
  await expect(asking.locator('.resting')).toHaveCount(0)
  await asking.getByRole('button', { name: 'Tasdiqlash' }).first().tap()
  const moved = await page.waitForFunction(() => {
    const [row, other] = document.querySelectorAll('[role=dialog] li')
    return row && !other && { rests: row.querySelector('.resting') !== null }
  })
  expect(await moved.jsonValue()).toEqual({ rests: true })
})

test('a second tap that comes when the wage is paid already begins no other payment, and closes nothing', async ({
  page,
  backend,
  pharmacy,
  signIn,
}) => {
  await openPayroll(backend, pharmacy)
  await signIn(page, pharmacy.director, '/salary')
  await card(page).tap()
  await openDueCycle(page)
  await paying(page).getByLabel("Summa (so'm)").fill('100000')
  const { x = 0, y = 0, width = 0, height = 0 } = (await payButton(paying(page)).boundingBox()) ?? {}
  const finger = [x + width / 2, y + height / 2] as const
  await submit(page)
  await page.waitForFunction(([x, y]) => {
    if (document.querySelectorAll('[role=dialog]').length > 1) return false
    const tapped = document.elementFromPoint(x, y) as HTMLElement
    tapped.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
    tapped.click()
    return true
  }, finger)
  await expect(page.getByText("Aziz Karimov — 100 000 so'm")).toBeVisible()
  await expect(paying(page)).toBeHidden()
  await expect(sheet(page)).toContainText(/Qarzdorlik2\s900\s000/)
})

test('a finger that taps on where it has opened a payment pays nothing; one that has moved on is heard', async ({
  page,
  backend,
  pharmacy,
  signIn,
}) => {
  await openPayroll(backend, pharmacy)
  await signIn(page, pharmacy.director, '/salary')
  await card(page).tap()
  const opened = page.waitForFunction(() => {
    const [opener, pay] = [...document.querySelectorAll('[role=dialog] button')].filter(
      ({ textContent }) => textContent.trim() === "To'lash",
    )
    const dialog = pay?.closest('[role=dialog]')
    function tapMeets(button: Element, what?: Element | null) {
      const { x, y, width, height } = button.getBoundingClientRect()
      return what?.contains(document.elementFromPoint(x + width / 2, y + height / 2))
    }
    const opening = dialog?.querySelector('.dialog-panel')?.getAnimations() ?? []
    return (
      opener &&
      pay &&
      Promise.all(opening.map(({ finished }) => finished)).then(() => ({ tapsOn: tapMeets(opener, dialog), movesOn: tapMeets(pay, pay) }))
    )
  })
  await openDueCycle(page)
  expect(await (await opened).jsonValue()).toEqual({ tapsOn: false, movesOn: true })
  await submit(page)
  await expect(page.getByText("Aziz Karimov — 3 000 000 so'm")).toBeVisible()
})
