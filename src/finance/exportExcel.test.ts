import { expect, it } from 'vitest'
import { salesReport } from './exportExcel'

it('a day leaves what went through the register, less what was paid', () => {
  const sana = '2026-09-10'
  const sale = { sana, naxt: 1000, humo: 100, uzkard: 10, click: 1, qora_kassa: 5, uyga_pul: 2, ortiqcha_summa: 7 }
  const [, { columns, rows }] = salesReport([sale], { expenses: [{ sana, miqdor: 100 }], payments: [{ sana, miqdor: 30 }] })
  const day = Object.fromEntries(columns.map(({ header }, index) => [header, rows[0]?.[index]]))
  expect(day).toMatchObject({ Daromad: 1111, 'Sof foyda': 981, 'Jami savdo': 1248 })
})
