import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { type Application, startApplication } from '../../../tests/application'
import { keepSale } from '../../../tests/keepSale'

let app: Application
let bonus: typeof import('./doctorBonus')

beforeAll(async () => {
  app = await startApplication('manager')
  bonus = await import('./doctorBonus')
})
afterAll(() => app.close())

const newAttempt = () => ({ id: crypto.randomUUID(), isRepeated: false })

async function addDoctor() {
  const id = crypto.randomUUID()
  const branchId = String(app.pharmacy.branches[0])
  await app.backendClient.from('doctors').insert({ id, ism: 'Karim', branch_id: branchId }).throwOnError()
  const paidByUserId = app.pharmacy.manager.id
  return { doctorId: id, branchId, doctorName: 'Karim', amount: 36_000, transactionDate: '2026-05-01', paidByUserId }
}

const expenses = async () => (await app.backendClient.from('expenses').select('id, miqdor, sabab').throwOnError()).data

it('books a payment with its expense, once for all repetitions', async () => {
  const product = { productName: 'Nazivin', quantity: 3, bonusPerUnit: 12_000, izoh: 'Aksiya' }
  const payment = { ...(await addDoctor()), ...product }
  const terms = { product_name: 'Nazivin', bonus_per_unit: 12_000, target_quantity: 5, transaction_date: '2026-05-01' }
  await app.backendClient
    .from('doctor_products')
    .insert({ doctor_id: payment.doctorId, ...terms })
    .throwOnError()
  const attempt = newAttempt()
  const booked = await bonus.payDoctorBonus(payment, attempt)
  expect(await bonus.payDoctorBonus(payment, { ...attempt, isRepeated: true })).toEqual(booked)
  expect(await expenses()).toEqual([{ id: booked.expenseId, miqdor: 36_000, sabab: 'Doctor Bonus — Nazivin (Karim, 3 dona) — Aksiya' }])
  const { data } = await app.backendClient.from('doctor_bonus_payments').select('id, expense_id, izoh, type, sales_count')
  const izoh = "Nazivin × 3 (12\u00a0000 so'm/dona) — Aksiya"
  expect(data).toEqual([{ id: booked.paymentId, expense_id: booked.expenseId, izoh, type: 'prescription_bonus', sales_count: 1 }])
})

it('does not overtake the sale that waits on the phone and closes its shift', async () => {
  const doctor = await addDoctor()
  await keepSale({ branch_id: doctor.branchId, user_id: doctor.paidByUserId, sana: doctor.transactionDate })
  const attempt = { ...newAttempt(), isRepeated: true }
  const send = fetch
  vi.stubGlobal('fetch', async (...[target, options]: Parameters<typeof fetch>) =>
    String(target).includes('/rest/v1/sales') ? Response.json({ message: 'busy' }, { status: 503 }) : send(target, options),
  )
  // The first attempt may have arrived: it must not become a new payment.
  await expect(bonus.payManualBonus(doctor, attempt)).rejects.toMatchObject({ name: 'LostAnswer' })
  vi.stubGlobal('fetch', send)
  const { expenseId } = await bonus.payManualBonus(doctor, attempt)
  const { data } = await app.backendClient.from('expenses').select('sana').eq('id', expenseId).single().throwOnError()
  expect(data.sana).toBe('2026-05-02')
})

it('takes the expense back when the payment is refused', async () => {
  const doctor = await addDoctor()
  const { id: commitmentId } = await bonus.createBonusCommitment({ ...doctor, createdBy: doctor.paidByUserId }, newAttempt())
  const before = await expenses()
  const stale = { ...doctor, commitmentId, amount: 50_000, remaining: 50_000, totalAmount: 50_000, alreadyPaid: 0 }
  await expect(bonus.payBonusCommitment(stale, newAttempt())).rejects.toMatchObject({ message: 'Summa qoldiqdan oshib ketdi' })
  expect(await expenses()).toEqual(before)
})

it('takes back what an earlier run has left of a payment, and nothing that was paid', async () => {
  const doctor = await addDoctor()
  const [left, paid, deleted] = [newAttempt(), newAttempt(), newAttempt()]
  await bonus.payManualBonus(doctor, paid)
  const { branchId: branch_id, paidByUserId: created_by } = doctor
  const expense = { branch_id, miqdor: 5, turi: 'Doctor Bonus', sana: '2026-05-01', created_by }
  await app.backendClient
    .from('expenses')
    .insert({ ...expense, client_event_id: deleted.id })
    .throwOnError()
  await app.backend.database.owner.query('update expenses set is_deleted = true where client_event_id = $1', [deleted.id])
  const before = await expenses()
  await app.backendClient
    .from('expenses')
    .insert({ ...expense, client_event_id: left.id })
    .throwOnError()

  localStorage.setItem('sb-local-auth-token', JSON.stringify({ user: { id: created_by } }))
  for (const { id } of [left, paid, deleted]) localStorage.setItem(`doctor_payments:${created_by}:${id}`, 'true')
  const { undoBrokenPayments } = await import('../brokenPayments')
  const setStatus = (status: string) =>
    app.backend.database.owner.query('update profiles set employee_status = $1 where user_id = $2', [status, created_by])
  await setStatus('frozen') // the backend shows him nothing that he could take back
  await undoBrokenPayments()
  await setStatus('active')
  await undoBrokenPayments()
  expect(await expenses()).toEqual(before)
})
