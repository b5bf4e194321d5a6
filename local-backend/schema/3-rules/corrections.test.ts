import { expect, it } from 'vitest'
import { branch, correct, employee, lend, pay, remove, spend, startPayroll, test } from '../../testPayroll.ts'
import { day, noon } from '../../testPharmacy.ts'

// A correction of the director changes what others count on: the till of who entered the record, and what somebody was paid.

startPayroll()

const ask = async (person: typeof employee, sql: string, ...values: unknown[]) =>
  (await test.ask<{ answer: string }>(person, `select ${sql} as answer`, values, noon))[0]?.answer ?? ''
const people = () => ({ employee_id: branch.manager.id, created_by_employee_id: branch.manager.id })
const sellOnCredit = () =>
  branch.save(branch.manager, 'client_debts', { client_name: 'Vali', phone: '901234567', amount: 500, due_date: day, ...people() })

async function earnBonus() {
  const units = { total_quantity: 3, bonus_per_unit: 5000, start_date: day, end_date: day }
  const campaign = await branch.save(branch.manager, 'motivation_campaigns', { medicine_name: 'Aspirin', ...units })
  await ask(employee, 'record_motivation_sale_by_serial($1, 1)', campaign)
  return ask(branch.manager, 'pay_motivation_bonus($1, $2, 5000, $3, null)', employee.id, branch.id, campaign)
}

async function giveBonus() {
  const event = { client_event_id: crypto.randomUUID() }
  await branch.save(branch.manager, 'employee_bonuses', { ...event, user_id: employee.id, amount: 500 })
  return branch.save(branch.manager, 'expenses', { ...event, sana: day, miqdor: 500, turi: 'Bonus' })
}

async function payWages() {
  const payment = await pay(500)
  await spend(payment, 500)
  return payment
}

async function promiseBonus() {
  const doctor_id = await branch.save(branch.manager, 'doctors', { ism: 'Karim' })
  return branch.save(branch.manager, 'doctor_bonus_commitments', { doctor_id, amount: 500, transaction_date: day })
}

type Case = [string, () => Promise<unknown>, manager: string, employee?: string]
const cases: Case[] = [
  [
    'corrected wages',
    async () => correct(await payWages(), { jami_maosh: 50, paid_amount: 50 }),
    "Xodim oyligi tuzatildi: 10.03.2026, Aziz: 500 so'm → 50 so'm. Sabab: xato kiritilgan",
    "Oylik to'lovi tuzatildi: 10.03.2026 kungi to'lov: 500 so'm → 50 so'm.",
  ],
  [
    'deleted wages',
    async () => remove(await payWages()),
    "Xodim oyligi o'chirildi: 10.03.2026, Aziz: 500 so'm. Sabab: xato kiritilgan",
    "Oylik to'lovi o'chirildi: 10.03.2026 kungi 500 so'm to'lov o'chirildi.",
  ],
  [
    'a bonus',
    async () => test.remove('expenses', await giveBonus()),
    "Xarajat o'chirildi: 10.03.2026: 500 so'm. Sabab: xato kiritilgan",
    "Bonus o'chirildi: 10.03.2026 kungi 500 so'm bonus o'chirildi.",
  ],
  [
    'a loan',
    async () =>
      test.ask(test.director, `update employee_loans set is_deleted = true, delete_reason = 'ikki marta' where id = $1`, [await lend(500)]),
    "Xodim qarzi o'chirildi: 10.03.2026, Aziz: 500 so'm. Sabab: ikki marta",
    "Qarz o'chirildi: 500 so'm qarz o'chirildi. Sabab: ikki marta",
  ],
  [
    "a campaign's payout",
    async () => ask(test.director, `edit_motivation_payout($1, 4000, null, 'xato kiritilgan')`, await earnBonus()),
    "Motiv to'lovi tuzatildi: 10.03.2026, Aziz: 5 000 so'm → 4 000 so'm. Sabab: xato kiritilgan",
    "Bonus to'lovi tuzatildi: 10.03.2026 kungi to'lov: 5 000 so'm → 4 000 so'm.",
  ],
  [
    'a bonus promised to a doctor',
    async () => ask(test.director, `audit_edit('doctor_bonus_commitments', $1, '{"amount": 50}', 'xato kiritilgan')`, await promiseBonus()),
    "Tayinlangan bonus tuzatildi: 10.03.2026, Karim: 500 so'm → 50 so'm. Sabab: xato kiritilgan",
  ],
  [
    'one that is deleted',
    async () => ask(test.director, `audit_soft_delete_commitment($1, 'xato kiritilgan')`, await promiseBonus()),
    "Tayinlangan bonus o'chirildi: 10.03.2026, Karim: 500 so'm. Sabab: xato kiritilgan",
  ],
  [
    "a month's expired goods",
    async () => {
      const id = await branch.save(branch.manager, 'expired_products', { year: 2026, month: 3, amount: 500 })
      await test.ask(test.director, 'update expired_products set amount = 50, created_by = $2 where id = $1', [id, test.director.id])
    },
    "Muddati o'tgan tovar tuzatildi: 10.03.2026: 500 so'm → 50 so'm",
  ],
  [
    "a client's debt",
    async () => ask(test.director, 'delete_client_debt($1)', await sellOnCredit()),
    "Mijoz qarzi o'chirildi: 10.03.2026, Vali: 500 so'm",
  ],
  [
    "a client's payment",
    async () => {
      const debt = await sellOnCredit()
      await ask(branch.manager, `apply_client_payment($1, 'p:998901234567', 200, 'naxt', null)`, branch.id)
      await test.ask(test.director, 'select delete_client_debt_payment(id) from client_debt_payments where debt_id = $1', [debt])
    },
    "Mijoz to'lovi o'chirildi: 10.03.2026, Vali: 200 so'm",
  ],
]

it.each(cases)('whom it concerns reads of the correction: %s', async (_, work, manager, paid) => {
  await work()
  const told = async (person: typeof employee) => {
    const rows = await test.ask<{ text: string }>(
      person,
      `select title || ': ' || message as text from notifications where title ~ 'tuzatildi|chirildi'`,
    )
    return rows.map(({ text }) => text.replaceAll('\u00a0', ' '))
  }
  expect(await told(branch.manager)).toEqual([manager])
  expect(await told(employee)).toEqual(paid ? [paid] : [])
})

it('both managers read of a corrected transfer', async () => {
  const other = await test.newBranch()
  async function send() {
    const group = await ask(branch.manager, `transfer_branch_asset($1, $2, 500, null, null) ->> 'group_id'`, branch.id, other.id)
    await ask(other.manager, 'approve_branch_transfer($1, null)', group)
    return group
  }
  await ask(test.director, `reverse_branch_transfer($1, 'xato filial', null)`, await send())
  const sent = await send()
  const sides = await test.stored<{ id: string }>('select id from branch_asset_logs where transfer_group_id = $1 order by type desc', [
    sent,
  ])
  const rows = sides.map(({ id }) => id)
  await ask(test.director, 'edit_transfer_pair($1, $2, 50, $3, $4, null)', ...rows, branch.id, other.id)
  await ask(test.director, `delete_transfer_pair($1, $2, 'xato kiritilgan')`, ...rows)
  for (const { manager } of [branch, other]) {
    const told = await test.ask<{ title: string }>(
      manager,
      `select title from notifications where link = '/transfers' and title ~ '(tuzat|chir|qaytar)ildi' order by title`,
    )
    expect(told.map(({ title }) => title)).toEqual(["Transfer o'chirildi", 'Transfer qaytarildi', 'Transfer tuzatildi'])
  }
})
