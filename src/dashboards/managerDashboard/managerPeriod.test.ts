import { expect, test } from 'vitest'
import { managerFigures, managerPeriodRange } from './managerPeriod'

test.each([
  ['1d', '2026-12-30', undefined, undefined, '2026-12-30', '2026-12-30'],
  ['1w', '2026-12-30', undefined, undefined, '2026-12-24', '2026-12-30'],
  ['1m', '2026-03-31', undefined, undefined, '2026-02-28', '2026-03-31'],
  ['1m', '2026-01-15', undefined, undefined, '2025-12-15', '2026-01-15'],
  ['1y', '2026-12-30', undefined, undefined, '2025-12-30', '2026-12-30'],
  ['custom', '2026-12-30', '2026-12-01', '2026-12-05', '2026-12-01', '2026-12-05'],
  ['custom', '2026-12-30', '2026-12-07', '2026-12-05', '2026-12-07', '2026-12-30'],
  ['custom', '2026-12-30', '2027-01-02', undefined, '2027-01-02', '2027-01-02'],
] as const)('"%s" on %s, chosen %s to %s: from %s to %s', (period, today, start, end, from, to) => {
  expect(managerPeriodRange(period, start, end, today)).toEqual({ from, to })
})

test('the first day of the period decides what turnover and profit count', () => {
  const sale = { naxt: 600, humo: 200, uzkard: 100, click: 100, qora_kassa: 70, uyga_pul: 200, ortiqcha_summa: 50 }
  const expense = (turi: string, miqdor: number, source = 'branch') => ({ turi, miqdor, source })
  const expenses = [
    expense('Transport', 100),
    expense('Kommunal', 30, 'director'),
    expense('Xodim oyligi', 9),
    expense('doktor_bonus', 4),
    expense('supplier_payment', 1000),
  ]
  const rows = { sales: [sale], expenses, supplierPayments: 3, payouts: 2, srogSales: 1 }
  const common = { daromad: 1050, xarajat: 100, qoraKassa: 70, uygaPul: 200, ortiqcha: 50 }
  expect(managerFigures(rows, '2026-09-10', 25)).toEqual({ ...common, jamiSavdo: 1250, sofFoyda: 150, profitBase: 1250 })
  expect(managerFigures(rows, '2026-09-09', 25)).toEqual({ ...common, jamiSavdo: 1439, sofFoyda: 950, profitBase: 1050 })
})
