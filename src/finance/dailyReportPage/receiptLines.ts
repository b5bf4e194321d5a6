import { formatDateDmy } from '#/core/days'
import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import type { ReceiptRow } from '#/device/btPrinter'
import type { DailyReport, ReportItem } from './dailyReport'

const TITLE_LENGTH = 28
const NOTE_LENGTH = 60

/** Whole signs, so that no emoji is cut in two. */
export function clipText(text: string, length = NOTE_LENGTH): string {
  const signs = [...text]
  return signs.length > length ? `${signs.slice(0, length - 1).join('')}…` : text
}

const heading = (label: string): ReceiptRow => ({ label, value: '' })
const money = (label: string, amount: number): ReceiptRow => ({ label: `${label}:`, value: fmtSom(amount) })

const itemLines = (items: readonly ReportItem[], noteLabel = 'Izoh: '): ReceiptRow[] =>
  items.flatMap(({ title, amount, note }) => [
    money(` ${clipText(title, TITLE_LENGTH)}`, amount),
    ...(note ? [heading(`   ${noteLabel}${clipText(note)}`)] : []),
  ])

const sumOf = (items: readonly ReportItem[]) => sumMoney(items.map(({ amount }) => amount))

/** The daily report as the lines of a receipt. A line without a value is a heading or a note. */
export function dailyReportReceiptLines(report: DailyReport): ReceiptRow[] {
  const { externalItems, surplus } = report
  return [
    { label: 'Filial:', value: report.branchName || '—' },
    { label: 'Sana:', value: formatDateDmy(report.date) },
    heading('--- KIRIMLAR ---'),
    ...report.takings.map(({ label, amount }) => money(label, amount)),
    money('Jami kirim', report.totalIn),
    heading('--- CHIQIMLAR ---'),
    ...outflowLines(report),
    money('Jami chiqim', report.totalOut),
    ...(externalItems.length > 0
      ? [
          heading('--- BOSHQA MANBA (hisobga kirmaydi) ---'),
          ...itemLines(externalItems),
          money('Jami (hisobga kirmaydi)', sumOf(externalItems)),
        ]
      : []),
    heading('--- MIJOZLAR QARZINI QAYTARDI ---'),
    ...clientLines(report.clientPaymentItems),
    heading('--- MIJOZGA NASIYA BERILDI ---'),
    ...clientLines(report.clientIssuedItems),
    heading('--- IKKINCHI KASSA ---'),
    money('Kiritilgan', report.secondCashSales),
    money('Ortiqcha summa', surplus),
    ...report.otherInflow.map(({ label, amount }) => money(label, amount)),
    money('Chiqimlar', report.spendOut),
    money('Mijozlar qarzlari', report.clientDebts),
    money('Xodim qarzlari', report.employeeLoans),
    money('Qora kassa', report.qoraKassa),
    money('UYGA TOPSHIRISHGA QOLDI', report.remaining),
    ...(surplus > 0 ? [money('shundan ortiqcha', surplus)] : []),
    ...(report.statusLabel ? [{ label: 'Holat:', value: report.statusLabel }] : []),
  ]
}

function outflowLines({ outflow, expenseItems, supplierItems, employeeLoanItems }: DailyReport): ReceiptRow[] {
  if (outflow.length === 0) return [heading('Chiqim yo‘q')]
  const itemized: Record<string, { title: string; items: readonly ReportItem[] }> = {
    expense: { title: 'XARAJATLAR:', items: expenseItems },
    supplier_payment: { title: 'DISTRIBYUTORLAR:', items: supplierItems },
    employee_loan_issued: { title: 'XODIM QARZLARI:', items: employeeLoanItems },
  }
  return outflow.flatMap(({ category, label, amount }) => {
    const { title = '', items = [] } = itemized[category] ?? {}
    return items.length > 0 ? [heading(title), ...itemLines(items)] : [money(label, amount)]
  })
}

function clientLines(items: readonly ReportItem[]): ReceiptRow[] {
  return items.length > 0 ? [...itemLines(items, ''), money('Jami', sumOf(items))] : [heading(' Yo‘q')]
}
