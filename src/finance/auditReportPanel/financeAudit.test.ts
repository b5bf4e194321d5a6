import { expect, test } from 'vitest'
import { type AuditRow, auditBooks, type Books } from './financeAudit'

const today = '2026-03-15'
const branches = [
  { id: 'a', nom: 'Chilonzor' },
  { id: 'b', nom: 'Sergeli' },
]
const nothing: Books = { sales: [], expenses: [], salaryPayments: [], suppliers: [], supplierTotals: [], branches }
const salary = { user_id: 'x', jami_maosh: 500, paid_amount: 400, loan_deduction: 100, expense_id: 'salary' }

/** What is not as it should be. */
const findings = (rows: AuditRow[]) =>
  rows.filter(({ status }) => status !== 'ok').map(({ label, value, status, note }) => [label, value, status, note])

test('of an empty pharmacy only the branches without a sale are found', () => {
  const rows = auditBooks(nothing, today)
  expect(rows).toHaveLength(17)
  expect(findings(rows)).toEqual([['Savdosiz filiallar', 2, 'warning', 'Chilonzor, Sergeli']])
})

test('faults in the books are found', () => {
  const rows = auditBooks(
    {
      sales: [
        { sana: today, branch_id: 'a', naxt: 100, qora_kassa: -5 },
        { sana: '2026-01-01', branch_id: 'b', humo: -1 },
      ],
      expenses: [
        { id: 'salary', sana: '2026-03-10', miqdor: 500 },
        { id: 'rent', sana: today, miqdor: 700 },
        { id: 'odd', sana: '2026-01-01', miqdor: -1 },
      ],
      salaryPayments: [salary, { ...salary, expense_id: null }],
      suppliers: [{ id: 's', initial_debt: 100 }],
      supplierTotals: [
        { supplier_id: 's', tur: 'qarz', miqdor: 50 },
        { supplier_id: 's', tur: 'tolov', miqdor: 200 },
        { supplier_id: 's', tur: 'qaytarish', miqdor: 30 },
      ],
      branches,
    },
    today,
  )
  expect(findings(rows)).toEqual([
    ['Manfiy savdo yozuvlari', 1, 'error', '1 ta manfiy qiymatli yozuv topildi'],
    ['Manfiy xarajat yozuvlari', 1, 'error', '1 ta manfiy xarajat topildi'],
    ['Oylik xarajat moslik (salary vs expense)', 500, 'warning', "Farq: 500 so'm. Oylik maosh to'liq xarajat sifatida yozilishi kerak."],
    ['Manfiy qarzli distribyutorlar', 1, 'warning', "1 ta distribyutorda to'lov qarzdan oshib ketgan (ortiqcha to'lov)"],
    ['Bugungi sof foyda', -600, 'warning', 'Bugungi xarajatlar daromaddan oshib ketgan'],
    ['Umumiy sof foyda', -1100, 'warning', undefined],
    ["Takroriy oylik to'lovlar", 1, 'error', '1 ta takroriy oylik yozuv topildi — tekshirilishi kerak'],
  ])
  expect(rows.find(({ label }) => label === 'Jami distribyutor qarz')?.value).toBe(-50)
})
