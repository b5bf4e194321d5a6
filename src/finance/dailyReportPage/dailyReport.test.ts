import { expect, it } from 'vitest'
import type { CashLedgerEntry } from '#/sales/secondCash'
import { buildDailyReport, type ReportRecords, readCashDay } from './dailyReport'
import { dailyReportReceiptLines } from './receiptLines'

const day = '2026-03-10'

function row(category: CashLedgerEntry['category'], amount: number, more: Partial<CashLedgerEntry> = {}): CashLedgerEntry {
  const isIncoming = ['sale_second_cash', 'surplus', 'shortage_fill', 'client_debt_payment'].includes(category)
  return {
    id: `${category} ${amount}`,
    category,
    amount,
    direction: isIncoming ? 'in' : 'out',
    ref_id: null,
    note: null,
    ...more,
  } as CashLedgerEntry
}

const nothing: ReportRecords = {
  sales: [],
  ledger: [],
  handOver: { isShort: false, handedOver: 0, isSettled: false },
  details: { expenses: [], supplierPayments: [], loans: [] },
  external: [],
  directorLoans: [],
  clientDebts: { payments: [], debts: [] },
}
const names = new Map([
  ['ali', 'Ali'],
  ['vali', 'Vali'],
])

const print = (records: Partial<ReportRecords>) =>
  dailyReportReceiptLines(buildDailyReport('Chilonzor', day, { ...nothing, ...records }, names)).map(({ label, value }) =>
    `${label} ${value}`.trimEnd().replaceAll('\u00a0', ' '),
  )

it('prints the whole day, and each payment in the words of its record', () => {
  const longName = 'Toshkent shahar farmatsevtika markazi MChJ'
  const payment = { miqdor: 0, sabab: 'naqd', invoice_number: '17', suppliers: { nom: longName } }
  const lines = print({
    sales: [{ naxt: 1_000_000, humo: 200_000, uyga_pul: 300_000, ortiqcha_summa: 5000, qora_kassa: 7000 }],
    ledger: [
      row('sale_second_cash', 300_000),
      row('surplus', 5000),
      row('client_debt_payment', 50_000),
      row('expense', 40_000, { ref_id: 'e' }),
      row('expense', 900, { reversed_at: 'now' }),
      row('supplier_payment', 30_000, { ref_id: 's' }),
      row('employee_loan_issued', 20_000, { ref_id: 'l' }),
      row('customer_return', 60_000),
      row('collection_out', 100_000),
    ],
    details: {
      expenses: [{ id: 'e', turi: 'Transport', sabab: 'taksi', miqdor: 40_000 }],
      supplierPayments: [{ id: 's', ...payment }],
      loans: [{ id: 'l', user_id: 'ali', sabab: null, created_at: `${day}T10:00:00+05:00`, smena_sana: day }],
    },
    external: [{ id: 'x', ...payment, miqdor: 9000, sabab: null, payment_source: 'click' }],
    directorLoans: [{ id: 'd', user_id: 'vali', miqdor: 1000, sabab: 'to‘y' }],
    clientDebts: {
      payments: [
        {
          id: 'p',
          amount: 50_000,
          payment_method: 'naxt',
          paid_by: 'nobody',
          received_by_employee_id: null,
          created_at: `${day}T04:05:00Z`,
          client_debts: { client_name: 'Nodira' },
        },
      ],
      debts: [],
    },
  })
  expect(lines).toEqual([
    'Filial: Chilonzor',
    'Sana: 10.03.2026',
    '--- KIRIMLAR ---',
    "Bank naxt: 1 000 000 so'm",
    "Humo: 200 000 so'm",
    "Uzcard: 0 so'm",
    "Click: 0 so'm",
    "Ikkinchi kassa: 300 000 so'm",
    "Ortiqcha summa: 5 000 so'm",
    "Jami kirim: 1 505 000 so'm",
    '--- CHIQIMLAR ---',
    "Qaytarib olingan tovar: 60 000 so'm",
    'XARAJATLAR:',
    " Transport: 40 000 so'm",
    '   Izoh: taksi',
    'DISTRIBYUTORLAR:',
    " Toshkent shahar farmatsevti…: 30 000 so'm",
    '   Izoh: faktura 17, naqd',
    'XODIM QARZLARI:',
    " Ali: 20 000 so'm",
    "Jami chiqim: 150 000 so'm",
    '--- BOSHQA MANBA (hisobga kirmaydi) ---',
    " Toshkent shahar farmatsevti…: 9 000 so'm",
    '   Izoh: faktura 17',
    " Vali — qarz (Direktor): 1 000 so'm",
    '   Izoh: to‘y',
    "Jami (hisobga kirmaydi): 10 000 so'm",
    '--- MIJOZLAR QARZINI QAYTARDI ---',
    " Nodira: 50 000 so'm",
    '   Naqd, —, 09:05',
    "Jami: 50 000 so'm",
    '--- MIJOZGA NASIYA BERILDI ---',
    ' Yo‘q',
    '--- IKKINCHI KASSA ---',
    "Kiritilgan: 300 000 so'm",
    "Ortiqcha summa: 5 000 so'm",
    "Mijoz qarz to‘lovi: 50 000 so'm",
    "Chiqimlar: 130 000 so'm",
    "Mijozlar qarzlari: 0 so'm",
    "Xodim qarzlari: 20 000 so'm",
    // Only the sale knows of it: the till did not pay it out.
    "Qora kassa: 7 000 so'm",
    "UYGA TOPSHIRISHGA QOLDI: 205 000 so'm",
    "shundan ortiqcha: 5 000 so'm",
    'Holat: Inkassatsiya kutilmoqda',
  ])
})

it('tells a day that spent more than it took, and one that spent nothing', () => {
  const ledger = [row('expense', 4000)]
  expect(print({ ledger, handOver: { isShort: true, handedOver: 0, isSettled: true } })).toEqual(
    expect.arrayContaining([" Xarajat: 4 000 so'm", "UYGA TOPSHIRISHGA QOLDI: -4 000 so'm", 'Holat: Kassa minusda']),
  )
  // paid from what the days before had left
  expect(print({ ledger }).at(-1)).toBe("UYGA TOPSHIRISHGA QOLDI: -4 000 so'm")
  expect(print({})).toEqual(expect.arrayContaining(['Chiqim yo‘q', 'Holat: Bo‘sh kun']))
  const takings = { ledger: [row('sale_second_cash', 4000)], sales: [{ uyga_pul: 4000 }] }
  expect(print(takings).at(-1)).toBe('Holat: Inkassatsiya kutilmoqda')
  expect(print({ ...takings, handOver: { isShort: false, handedOver: 4000, isSettled: true } }).at(-1)).toBe('Holat: Kassa yopilgan')
  expect(print({ sales: [{ naxt: 5 }] }).at(-1)).toBe("UYGA TOPSHIRISHGA QOLDI: 0 so'm")
})

it('knows hand-overs only by the status of their day', () => {
  const { movements, totalOut, cashRemaining, status } = readCashDay([row('collection_out', 70_000)])
  expect({ movements, totalOut, cashRemaining, status: status.key }).toEqual({
    movements: [],
    totalOut: 0,
    cashRemaining: 0,
    status: 'clean',
  })
})
