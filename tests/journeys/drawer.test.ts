import { seededRandom } from '../../local-backend/demo/random.ts'
import { expect, test } from './fixtures.ts'

// Somebody keeps a drawer and counts it at noon and in the evening: SEED=… lives the same days again, EVENINGS=… more than four of them.

const seed = process.env.SEED ?? String(Math.floor(Math.random() * 1e9))
const evenings = Number(process.env.EVENINGS ?? 4)

test('the drawer holds what its card says, and nobody is alarmed without reason', async ({ page, pharmacy, signIn, goTo }) => {
  test.setTimeout(90_000 + 15_000 * evenings)
  const { chance, pick, whole } = seededRandom(`drawer ${seed}`)
  const habits = { handsOver: pick(['each evening', 'sometimes', 'on Fridays', 'never']), restsOnSundays: chance(50) }
  console.log(`SEED=${seed}`, habits)
  const { branches, employee, manager, director } = pharmacy
  const [branch_id] = branches
  const { client, id: created_by } = employee
  const told: string[] = []
  /** The banknotes, without the takings that are not entered yet, and what of them is surplus. */
  let [drawer, surplus] = [0, 0]
  /** Goods that left without a banknote, and are in no sale yet. */
  let soldOnCredit = 0
  let mistyped: { id: string; uyga_pul: number } | undefined

  const payments = {
    expense: (sana: string, miqdor: number) => client.from('expenses').insert({ branch_id, sana, miqdor, turi: 'Transport', created_by }),
    return: (sana: string, summa: number) => client.from('customer_returns').insert({ branch_id, sana, summa, created_by }),
    loan: (_: string, miqdor: number) => manager.client.from('employee_loans').insert({ user_id: created_by, branch_id, miqdor }),
    credit: (debt_date: string, amount: number) => {
      const debt = { branch_id, client_name: 'Vali', amount, remaining_amount: amount, debt_date, due_date: '2026-12-31' }
      return client.from('client_debts').insert({ ...debt, employee_id: created_by, created_by_employee_id: created_by })
    },
  }

  async function pay(day: string, times: number) {
    for (let count = times; count > 0; count--) {
      const [name, sum] = [pick(Object.keys(payments) as (keyof typeof payments)[]), 1000 * whole(10, 90)]
      await payments[name](day, sum).throwOnError()
      if (name === 'credit') soldOnCredit += sum
      else drawer -= sum
      told.push(`${name} ${sum}`)
    }
  }

  async function expectCard() {
    await page.goto('/sales')
    const card = page.locator('.card').filter({ has: page.getByRole('heading', { name: 'Kassani sanang' }) })
    const amount = (drawer - soldOnCredit).toLocaleString('en-US').replaceAll(',', '\\s')
    await expect(card, told.join(', ')).toHaveText(new RegExp(`Kassada jami: ${amount}\\sso'm`))
    await expect(card.locator('[data-negative]'), told.join(', ')).toHaveCount(0)
    const { data: problems } = await manager.client.rpc('muammolar_summary').throwOnError()
    expect(problems, told.join(', ')).toMatchObject({ kamomad_kunlar: 0, kassa_minus: 0 })
  }

  async function sell(day: string) {
    const takings = 1000 * whole(400, 900)
    const sale = { id: crypto.randomUUID(), uyga_pul: takings + soldOnCredit, ortiqcha_summa: chance(30) ? 5000 : 0 }
    const typed = sale.uyga_pul * (chance(80) ? 1 : pick([10, 0.1]))
    await client
      .from('sales')
      .insert({ ...sale, uyga_pul: typed, user_id: created_by, branch_id, sana: day, naxt: 700_000 })
      .throwOnError()
    if (typed !== sale.uyga_pul) mistyped = sale
    drawer += takings + sale.ortiqcha_summa
    surplus += sale.ortiqcha_summa
    soldOnCredit = 0
    told.push(`sale ${typed} + ${sale.ortiqcha_summa}${mistyped ? ` instead of ${sale.uyga_pul}` : ''}`)
  }

  async function handOver(day: string) {
    const money = { _branch_id: branch_id, _payment_type: 'uyga_pul' }
    const { data: days } = await manager.client.rpc('inkassatsiya_kunlar', { ...money, _from: '2026-09-28', _to: day }).throwOnError()
    const _kunlar = days.flatMap(({ sana, topshirsa_boladi }: { sana: string; topshirsa_boladi: boolean }) =>
      topshirsa_boladi ? sana : [],
    )
    if (_kunlar.length === 0) return
    const signed = { _signature: `data:image/png;base64,${day}`, _izoh: null }
    const { data: receipt } = await manager.client.rpc('inkassatsiya_topshir', { ...money, _kunlar, ...signed }).throwOnError()
    told.push(`handed over ${receipt.amount}`)
    const lies = drawer - soldOnCredit - surplus
    if (!mistyped) expect(receipt.amount, told.join(', ')).toBe(lies)
    drawer -= Math.min(receipt.amount, lies + surplus) // who is asked for more than there is gives the surplus too
  }

  await goTo('2026-09-27')
  await signIn(page, employee, '/sales')
  for (let evening = 0; evening < evenings; evening++) {
    const date = new Date(Date.UTC(2026, 8, 28 + evening))
    const day = date.toISOString().slice(0, 10)
    const weekday = date.getUTCDay()
    if (weekday === 0 && habits.restsOnSundays) continue
    await goTo(day)
    told.push(day)
    if (mistyped) {
      const { id, uyga_pul } = mistyped
      await director.client.from('sales').update({ uyga_pul }).eq('id', id).throwOnError()
      mistyped = undefined
      told.push(`corrected to ${uyga_pul}`)
    }
    await pay(day, whole(0, 3))
    await expectCard()

    await goTo(day, '21:00')
    await sell(day)
    if (!mistyped) await expectCard()
    const isHandedOver = { 'each evening': true, sometimes: chance(50), 'on Fridays': weekday === 5, never: false }[habits.handsOver]
    if (isHandedOver) await handOver(day)
    await pay(day, chance(30) ? 1 : 0)
    if (!mistyped) await expectCard()
  }
})
