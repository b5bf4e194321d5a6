import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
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
