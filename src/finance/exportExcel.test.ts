import { expect, it } from 'vitest'
import { salesReport } from './exportExcel'

it('tells of each day what the reports tell', () => {
  const sana = '2026-09-10'
  const report = salesReport(
    {
      sales: [{ sana, branch_id: 'b', naxt: 1000, humo: 100, uzkard: 10, click: 1, qora_kassa: 5, uyga_pul: 82, ortiqcha_summa: 7 }],
      returns: [],
      expenses: [
        { sana, miqdor: 100, turi: 'Ijara', source: 'branch' },
        { sana, miqdor: 900, turi: 'Oylik', source: 'branch' },
      ],
      supplierRows: [{ sana, miqdor: 30, tur: 'tolov' }],
      payouts: [],
      srogSales: [],
    },
    'Chilonzor',
    20,
  )
  const [, { columns, rows, branchName }] = report
  const day = Object.fromEntries(columns.map(({ header }, index) => [header, rows[0]?.[index]]))
  expect(branchName).toBe('Chilonzor')
  expect(day).toMatchObject({ Daromad: 1111, Xarajat: 100, "Distribyutor to'lov": 30, 'Sof foyda': 100, 'Jami savdo': 1200 })
})
