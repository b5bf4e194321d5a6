import { expect, test } from 'vitest'
import { NO_ROWS } from '../financeTotals'
import { type AuditRow, auditBooks, type Books } from './financeAudit'

const today = '2026-11-15'
const branches = [
  { id: 'a', nom: 'Chilonzor' },
  { id: 'b', nom: 'Sergeli' },
]
const nothing: Books = {
  ...NO_ROWS,
  ustama: { today: 20, ever: 25 },
  salaryPayments: [],
  suppliers: [],
  supplierTotals: [],
  branches,
}
const salary = {
  user_id: 'x',
  jami_maosh: 500,
  paid_amount: 400,
  loan_deduction: 100,
  jarima: 0,
  expenses: { miqdor: 500, is_deleted: false },
  cycle_id: 'cycle',
  salary_cycles: { base_salary: 1000 },
}

/** What is not as it should be. */
const findings = (rows: AuditRow[]) =>
  rows.filter(({ status }) => status !== 'ok').map(({ label, value, status, note }) => [label, value, status, note])

test('of an empty pharmacy only the branches without a sale are found', () => {
  const rows = auditBooks(nothing, today)
  expect(rows).toHaveLength(18)
  expect(findings(rows)).toEqual([['Savdosiz filiallar', 2, 'warning', 'Chilonzor, Sergeli']])
})

test('faults in the books are found', () => {
  const rows = auditBooks(
    {
      ...nothing,
      sales: [
        { sana: today, branch_id: 'a', naxt: 600, qora_kassa: -5 },
        { sana: '2026-10-01', branch_id: 'b', humo: -1 },
      ],
      expenses: [
        { sana: '2026-11-10', miqdor: 500, turi: 'Xodim oyligi' },
        { sana: today, miqdor: 700, turi: 'Ijara' },
        { sana: '2026-10-01', miqdor: -1, turi: 'Ijara' },
      ],
      salaryPayments: [salary, { ...salary, expenses: { miqdor: 500, is_deleted: true } }],
      suppliers: [{ id: 's', initial_debt: 100 }],
      supplierTotals: [
        { supplier_id: 's', tur: 'qarz', miqdor: 50 },
        { supplier_id: 's', tur: 'tolov', miqdor: 200 },
        { supplier_id: 's', tur: 'qaytarish', miqdor: 30 },
      ],
    },
    today,
  )
  expect(findings(rows)).toEqual([
    ['Manfiy savdo yozuvlari', 1, 'error', '1 ta manfiy qiymatli yozuv topildi'],
    ['Manfiy xarajat yozuvlari', 1, 'error', '1 ta manfiy xarajat topildi'],
    ['Oylik xarajat moslik (salary vs expense)', 500, 'warning', "Farq: 500 so'm. Oylik maosh to'liq xarajat sifatida yozilishi kerak."],
    ['Manfiy qarzli distribyutorlar', 1, 'warning', "1 ta distribyutorda to'lov qarzdan oshib ketgan (ortiqcha to'lov)"],
    ['Bugungi sof foyda', -600, 'warning', 'Bugungi xarajatlar daromaddan oshib ketgan'],
    ['Umumiy sof foyda', -579, 'warning', 'Oylik va shifokor bonusi ayrilmagan'],
    ["Takroriy oylik to'lovlar", 1, 'error', '1 ta takroriy oylik yozuv topildi — tekshirilishi kerak'],
  ])
  expect(rows.find(({ label }) => label === 'Jami distribyutor qarz')?.value).toBe(-50)
})

test('only what goes beyond the wage of its period is paid twice', () => {
  const overpaid = (...amounts: number[]) => {
    const salaryPayments = amounts.map((jami_maosh, jarima) => ({ ...salary, jami_maosh, jarima }))
    return auditBooks({ ...nothing, salaryPayments }, today).at(-1)
  }
  expect(overpaid(400, 599)).toMatchObject({ value: 0, status: 'ok' })
  expect(overpaid(400, 1000)).toMatchObject({ value: 401, status: 'error', note: "1 ta davr uchun maoshidan ortiq to'langan" })
})
