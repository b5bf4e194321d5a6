import { inBatches } from '#/core/files/inBatches'
import { createReport, type ReportSheet } from '#/core/files/workbook'
import { sumMoney } from '#/core/money'
import { DEBT_EVENT_NAMES, formatDebtDate } from './debtHistory'
import { debtJournal, type EmployeeDebtExportRow, sumExport } from './debtJournal'

/** The workbook: what each employee owes, and the journal of all that was lent and paid back. */
export async function exportEmployeeDebts(rows: readonly EmployeeDebtExportRow[], period: string): Promise<void> {
  const report = createReport({ title: 'XODIMLAR QARZI HISOBOTI', period })
  report.addSheet(debtorsSheet(rows))
  const journal = await journalSheet(rows)
  if (journal.rows.length > 0) report.addSheet(journal)
  await report.save('Xodim-qarzlari')
}

function debtorsSheet(rows: readonly EmployeeDebtExportRow[]): ReportSheet {
  const sums = sumExport(rows)
  return {
    name: 'Xodimlar',
    title: 'XODIMLAR QARZ QOLDIQLARI',
    kpis: [
      { label: 'Xodimlar', value: rows.length, type: 'int', tone: 'info' },
      { label: 'Umumiy qarz', value: sums.totalDebt, type: 'money' },
      { label: "To'langan", value: sums.paid, type: 'money', tone: 'good' },
      { label: 'Hozirgi qarzdorlik', value: sums.remaining, type: 'money', tone: 'bad' },
    ],
    columns: [
      { header: 'Xodim', width: 24 },
      { header: 'Filial', width: 20 },
      { header: 'Lavozim', width: 14 },
      { header: 'Umumiy qarz', type: 'money', width: 17 },
      { header: "To'langan", type: 'money', width: 17 },
      { header: 'Qoldiq', type: 'money', width: 17 },
      { header: 'Holat', type: 'status', width: 15 },
    ],
    rows: rows.map((row) => [row.employee, row.branch, row.role, row.totalDebt, row.paid, row.remaining, stateOf(row)]),
  }
}

function stateOf({ remaining, paid }: EmployeeDebtExportRow): string {
  if (remaining <= 0) return "To'langan"
  return paid > 0 ? 'Qisman' : 'Qarzdor'
}

async function journalSheet(employees: readonly EmployeeDebtExportRow[]): Promise<ReportSheet> {
  const rows: ReportSheet['rows'][number][] = []
  let debit = 0
  let credit = 0
  for await (const batch of inBatches(debtJournal(employees))) {
    for (const { row, line } of batch) {
      debit = sumMoney([debit, line.debit])
      credit = sumMoney([credit, line.credit])
      const operation = DEBT_EVENT_NAMES[line.type]
      const amounts = [line.debit, line.credit, line.balance]
      rows.push([formatDebtDate(line.date).slice(0, 10), row.employee, row.branch, row.role, operation, ...amounts, line.note || '—'])
    }
  }
  return {
    name: 'Jurnal',
    title: 'QARZ OPERATSIYALARI JURNALI',
    kpis: [
      { label: 'Operatsiyalar', value: rows.length, type: 'int', tone: 'info' },
      { label: 'Debit (qarz)', value: debit, type: 'money', tone: 'bad' },
      { label: "Kredit (to'lov)", value: credit, type: 'money', tone: 'good' },
      { label: 'Sof qoldiq', value: sumExport(employees).remaining, type: 'money' },
    ],
    columns: [
      { header: 'Sana', width: 13 },
      { header: 'Xodim', width: 24 },
      { header: 'Filial', width: 20 },
      { header: 'Lavozim', width: 14 },
      { header: 'Operatsiya', type: 'status', width: 20 },
      { header: 'Debit (+)', type: 'money', width: 16 },
      { header: 'Kredit (−)', type: 'money', width: 16 },
      { header: 'Qoldiq', type: 'money', width: 17, total: false },
      { header: 'Izoh', type: 'note' },
    ],
    rows,
    notes: ["Qoldiq ustuni har bir xodim bo'yicha ketma-ket hisoblangan yugurib boruvchi balans."],
  }
}
