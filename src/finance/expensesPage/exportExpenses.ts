import { type DateRange, formatDateDmy, joinDays } from '#/core/days'
import { exportSimpleReport } from '#/core/files/workbook'
import { sumExpenses } from './expenseFilters'
import type { ListedExpense } from './expenseQueries'

type ExpenseExport = {
  expenses: readonly ListedExpense[]
  /** The chosen days. Where one is missing, the expenses themselves tell it. */
  days: Partial<DateRange>
  exportedBy?: string
  /** What else the reader must know of the figures. */
  note?: string
}

export function exportExpenses({ expenses, days, exportedBy, note }: ExpenseExport): Promise<string | null> {
  const sum = sumExpenses(expenses)
  const entered = expenses.map(({ sana }) => sana).sort()
  const from = formatDateDmy(days.from ?? entered[0])
  const to = formatDateDmy(days.to ?? entered.at(-1))
  return exportSimpleReport(
    { title: 'XARAJATLAR HISOBOTI', period: joinDays({ from, to }), exportedBy, sheetName: 'Xarajatlar' },
    {
      kpis: [
        { label: 'Yozuvlar soni', value: expenses.length, type: 'int', tone: 'info' },
        { label: 'Jami xarajat', value: sum, type: 'money', tone: 'bad' },
        { label: "O'rtacha", value: Math.round(sum / expenses.length), type: 'money' },
        { label: 'Kategoriyalar', value: new Set(expenses.map(({ turi }) => turi || 'Boshqa')).size, type: 'int' },
      ],
      columns: [
        { header: 'Sana', type: 'date', width: 13 },
        { header: 'Filial', width: 18 },
        { header: 'Turi', width: 18 },
        { header: 'Miqdor', type: 'money', width: 16 },
        { header: 'Xodim', width: 20 },
        { header: 'Rol', width: 12 },
        { header: 'Izoh', type: 'note' },
      ],
      rows: expenses.map(({ sana, branches, turi, miqdor, author, sabab }) => [
        sana,
        branches?.nom || '—',
        turi || '—',
        Number(miqdor),
        author?.name || '—',
        author?.role ?? '—',
        sabab ?? '',
      ]),
      notes: ['Distribyutor tovar kirimi (supplier_expense) xarajatga kirmaydi.', ...(note ? [note] : [])],
    },
  )
}
