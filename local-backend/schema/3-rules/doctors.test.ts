import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { Person } from '../../testDatabase.ts'
import { day, type LedgerBranch, noon, openPharmacy, type Values } from '../../testPharmacy.ts'

let test: Awaited<ReturnType<typeof openPharmacy>>
let branch: LedgerBranch
let doctor_id: string

beforeAll(async () => {
  test = await openPharmacy()
})
beforeEach(async () => {
  branch = await test.newBranch()
  doctor_id = await branch.save(branch.manager, 'doctors', { ism: 'Karim' })
})
afterAll(() => test.close())

/** Books a payment as a phone does: the expense, then the row that points to it. */
async function pay(amount: number, more: Values = {}) {
  const expense_id = await branch.save(branch.manager, 'expenses', { sana: day, miqdor: amount, turi: 'Doctor Bonus' })
  return branch.save(branch.manager, 'doctor_bonus_payments', { doctor_id, amount, sana: day, transaction_date: day, expense_id, ...more })
}

const giveProduct = (product_name: string, bonus_per_unit: number) =>
  test.ask(
    branch.manager,
    'insert into doctor_products (doctor_id, product_name, transaction_date, bonus_per_unit, target_quantity) values ($1, $2, $3, $4, 5)',
    [doctor_id, product_name, day, bonus_per_unit],
  )

const livePayments = () => test.stored('select amount from doctor_bonus_payments where doctor_id = $1 and not is_deleted', [doctor_id])

it("deletes a doctor's payment and its expense together", async () => {
  await test.remove('doctor_bonus_payments', await pay(30))
  const id = await branch.save(branch.manager, 'expenses', { sana: day, miqdor: 40, turi: 'Doctor Bonus' })
  const payment = { doctor_id, amount: 40, sana: day, transaction_date: day, expense_id: id }
  await branch.save(branch.manager, 'doctor_bonus_payments', payment)
  await test.remove('expenses', id)
  expect(await livePayments()).toEqual([])
  expect(await branch.cash()).toEqual([])
  expect(await branch.balances()).toMatchObject({ cash: 0 })

  await expect(branch.save(branch.manager, 'doctor_bonus_payments', payment)).rejects.toMatchObject({ message: 'Xarajat topilmadi' })
})

it('lets a promised bonus be paid only once, and deleted only while nothing is paid', async () => {
  const commitment_id = await branch.save(branch.manager, 'doctor_bonus_commitments', { doctor_id, amount: 100, transaction_date: day })
  const exceeds = { message: 'Summa qoldiqdan oshib ketdi' }
  const remove = () => test.ask(test.director, `select audit_soft_delete_commitment($1, 'xato kiritilgan')`, [commitment_id], noon)

  const first = await pay(40, { commitment_id })
  await expect(pay(60.6, { commitment_id })).rejects.toMatchObject(exceeds)
  const id = randomUUID()
  await pay(60.5, { commitment_id, id })
  await expect(pay(60.5, { commitment_id, id })).rejects.toMatchObject({ code: '23505' }) // known as stored, not as too much
  await expect(remove()).rejects.toMatchObject({ message: "Avval to'lovlarni o'chiring" })
  const correct = (amount: number) =>
    test.ask(test.director, `select audit_edit('doctor_bonus_commitments', $1, $2, 'xato kiritilgan')`, [commitment_id, { amount }], noon)
  await expect(correct(99.9)).rejects.toMatchObject({ message: "Summa to'langan qismidan kam bo'la olmaydi" })
  await correct(100)

  for (const payment of [first, id]) await test.remove('doctor_bonus_payments', payment)
  await remove()
  await expect(pay(10, { commitment_id })).rejects.toMatchObject(exceeds)
})

it('gives a doctor a product once, whoever adds it', async () => {
  const add = (product_name: string, id = randomUUID()) => {
    const product = [id, doctor_id, product_name, day]
    const sql = `insert into doctor_products (id, doctor_id, product_name, transaction_date, bonus_per_unit, target_quantity)
      values ($1, $2, $3, $4, 500, 1)`
    return test.tryTo(branch.manager, sql, product)
  }
  const id = randomUUID()
  expect(await add('Nazivin', id)).toBe('ok')
  expect(await add('Nazivin', id)).toMatch(/^23505/) // sent again, it is known as stored
  expect(await add(' NAZIVIN ')).toBe('P0001 Allaqachon mavjud: NAZIVIN')
  expect(await add('Milgamma')).toBe('ok')
  const rename = `update doctor_products set product_name = $2 where id = $1`
  expect(await test.tryTo(branch.manager, rename, [id, 'nazivin'])).toBe('ok')
  expect(await test.tryTo(branch.manager, rename, [id, 'milgamma'])).toBe('P0001 Allaqachon mavjud: milgamma')
  // Stored twice before that was refused, both can still be corrected.
  await test.database.owner.exec(`set session_replication_role = replica; update doctor_products set product_name = 'Milgamma';
    set session_replication_role = default`)
  expect(await test.tryTo(branch.manager, rename, [id, 'Milgamma'])).toBe('ok')
})

it('keeps what was paid for a product under its corrected name', async () => {
  await giveProduct('LINEX', 12)
  await giveProduct('Linex × 2 (forte)', 12)
  await pay(24, { izoh: "Linex × 2 (forte) × 2 (12 so'm/dona)" })
  await pay(36, { izoh: "Linex × 3 (12 so'm/dona) — Linex × 3" })
  await pay(50, { izoh: 'linex uchun', type: 'manual_bonus' })
  await pay(55, { izoh: 'linex × 2 (forte) uchun', type: 'manual_bonus' })
  await pay(60, { izoh: "Tayinlangan bonus to'lovi — Linex × 5 (12 so'm/dona)", type: 'commitment_payment' })
  const correct = (column: string, value: string | number) =>
    test.ask(branch.manager, `update doctor_products set ${column} = $2 where doctor_id = $1 and product_name ilike 'LINEX'`, [
      doctor_id,
      value,
    ])
  await correct('bonus_per_unit', 15)
  const outdated = { message: "Yozuv hozirgina o'zgartirilgan. Oynani yopib, qaytadan oching" }
  await expect(pay(12, { izoh: "Linex × 1 (12 so'm/dona)" })).rejects.toMatchObject(outdated)
  await correct('product_name', 'Lineks')
  await expect(pay(15, { izoh: "Linex × 1 (15 so'm/dona)" })).rejects.toMatchObject(outdated)
  const notes = await test.stored('select izoh from doctor_bonus_payments where doctor_id = $1 order by amount', [doctor_id])
  expect(notes.map(({ izoh }) => izoh)).toEqual([
    "Linex × 2 (forte) × 2 (12 so'm/dona)",
    "Lineks × 3 (12 so'm/dona) — Linex × 3",
    'Lineks uchun',
    'linex × 2 (forte) uchun',
    "Tayinlangan bonus to'lovi — Linex × 5 (12 so'm/dona)",
  ])
})

it('lets the branch to which a doctor has moved see what he got and was promised, and pay only the rest', async () => {
  const other = await test.newBranch()
  const commitment_id = await branch.save(branch.manager, 'doctor_bonus_commitments', { doctor_id, amount: 100, transaction_date: day })
  const part = await pay(40, { commitment_id, type: 'commitment_payment', izoh: "Tayinlangan bonus to'lovi" })
  await giveProduct('Vitamin × C', 12)
  await pay(36, { izoh: "Vitamin × C × 3 (12 so'm/dona) — 2 × 5 (dona)" })
  const listed = async (person: Person) =>
    (
      await test.ask<{ row: string }>(
        person,
        `select concat_ws(' ', payment_status, bonus_amount, quantity, product_name) as row from doctor_sales where doctor_id = $1 order by 1`,
        [doctor_id],
        noon,
      )
    ).map(({ row }) => row)
  const all = ['paid 36 3 Vitamin × C', 'paid 40 1', 'pending 60 1']
  expect(await listed(branch.manager)).toEqual(all)

  await test.ask(test.director, 'update doctors set branch_id = $2 where id = $1', [doctor_id, other.id], noon)
  for (const person of [other.manager, test.director]) expect(await listed(person)).toEqual(all)
  const late = branch.save(test.director, 'doctor_bonus_commitments', { doctor_id, amount: 1, transaction_date: day })
  await expect(late).rejects.toThrow("Shifokor boshqa filialga o'tgan")
  const payRest = async (amount: number) => {
    const expense_id = await other.save(other.manager, 'expenses', { sana: day, miqdor: amount, turi: 'Doctor Bonus' })
    const payment = { doctor_id, amount, sana: day, transaction_date: day, expense_id, commitment_id }
    return other.save(other.manager, 'doctor_bonus_payments', payment)
  }
  await expect(payRest(61)).rejects.toMatchObject({ message: 'Summa qoldiqdan oshib ketdi' })
  await payRest(60)
  expect(await listed(other.manager)).toEqual(['paid 36 3 Vitamin × C', 'paid 40 1', 'paid 60 1'])
  await test.remove('doctor_bonus_payments', part)
  expect(await listed(other.manager)).toEqual(['paid 36 3 Vitamin × C', 'paid 60 1', 'pending 40 1'])
})
