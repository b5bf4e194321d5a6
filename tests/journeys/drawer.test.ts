import { seededRandom } from '../../local-backend/demo/random.ts'
import { expect, test } from './fixtures.ts'

// Somebody keeps a drawer and counts it at noon and in the evening: SEED=… lives the same days again, EVENINGS=… more than four of them.

const seed = process.env.SEED ?? String(Math.floor(Math.random() * 1e9))
const evenings = Number(process.env.EVENINGS ?? 4)

test('the drawer holds what its card says, and nobody is alarmed without reason', async ({ page, pharmacy, signIn, goTo }) => {
  test.setTimeout(30_000 + 15_000 * evenings)
  console.log(`SEED=${seed}`)
  const { chance, pick, whole } = seededRandom(`drawer ${seed}`)
  const { branches, employee, manager } = pharmacy
  const [branch_id] = branches
  const { client, id: created_by } = employee
  const told: string[] = []
  let [drawer, surplus] = [0, 0]

  const payments = {
    expense: (sana: string, miqdor: number) => client.from('expenses').insert({ branch_id, sana, miqdor, turi: 'Transport', created_by }),
    return: (sana: string, summa: number) => client.from('customer_returns').insert({ branch_id, sana, summa, created_by }),
    loan: (_: string, miqdor: number) => manager.client.from('employee_loans').insert({ user_id: created_by, branch_id, miqdor }),
    credit: (debt_date: string, amount: number) => {
      const debt = { branch_id, client_name: 'Vali', amount, remaining_amount: amount, debt_date, due_date: '2026-12-31' }
      return client.from('client_debts').insert({ ...debt, employee_id: created_by, created_by_employee_id: created_by })
    },
  }

  /** The amount that the card names, in red or not. */
  async function expectCard(isRed: boolean) {
    await page.goto('/sales')
    const card = page.locator('.card').filter({ has: page.getByRole('heading', { name: 'Kassani sanang' }) })
    const amount = drawer.toLocaleString('en-US').replaceAll(',', '\\s')
    await expect(card, told.join(', ')).toHaveText(new RegExp(`Kassada jami: ${amount}\\sso'm`))
    await expect(card.locator('[data-negative]'), told.join(', ')).toHaveCount(isRed ? 1 : 0)
  }

  await goTo('2026-09-27')
  await signIn(page, employee, '/sales')
  for (let evening = 0; evening < evenings; evening++) {
    const day = new Date(Date.UTC(2026, 8, 28 + evening)).toISOString().slice(0, 10)
    await goTo(day)
    told.push(day)
    // Never more than the day takes in.
    for (let count = whole(1, 3); count > 0; count--) {
      const [name, sum] = [pick(Object.keys(payments) as (keyof typeof payments)[]), 1000 * whole(10, 90)]
      await payments[name](day, sum).throwOnError()
      drawer -= sum
      told.push(`${name} ${sum}`)
    }
    await expectCard(false)

    await goTo(day, '21:00')
    const sale = { uyga_pul: 1000 * whole(300, 900), ortiqcha_summa: chance(30) ? 5000 : 0 }
    await client
      .from('sales')
      .insert({ ...sale, user_id: created_by, branch_id, sana: day, naxt: 700_000 })
      .throwOnError()
    drawer += sale.uyga_pul + sale.ortiqcha_summa
    surplus += sale.ortiqcha_summa
    told.push(`sale ${sale.uyga_pul} + ${sale.ortiqcha_summa}`)
    await expectCard(false)

    if (chance(50)) continue
    const money = { _branch_id: branch_id, _payment_type: 'uyga_pul' }
    const { data: days } = await manager.client.rpc('inkassatsiya_kunlar', { ...money, _from: '2026-09-28', _to: day }).throwOnError()
    const _kunlar = days.flatMap(({ sana, topshirsa_boladi }: { sana: string; topshirsa_boladi: boolean }) =>
      topshirsa_boladi ? sana : [],
    )
    const signed = { _signature: `data:image/png;base64,${evening}`, _izoh: null }
    const { data: receipt } = await manager.client.rpc('inkassatsiya_topshir', { ...money, _kunlar, ...signed }).throwOnError()
    told.push(`handed over ${receipt.amount}`)
    expect(receipt.amount, told.join(', ')).toBe(drawer - surplus)
    drawer = surplus
    await expectCard(false)
  }
})
