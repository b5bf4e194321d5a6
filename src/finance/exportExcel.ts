import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import type { DayKey } from '#/core/days'
import { saveFile } from '#/core/files/saveFile'
import { exportSimpleReport, type ReportColumn } from '#/core/files/workbook'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { isOnline } from '#/core/offline/online'
import { listPendingSaleCopies } from '#/core/offline/pendingSales'
import { readStaffPay } from '#/core/session/staffPay'
import type { SaleValues } from '#/sales/saleFields'
import { fetchListedExpenses, fetchSales, fetchSupplierRows } from './periodRows'
import { sumSales } from './saleSums'

type OfDay<Row> = Row & { sana: DayKey }
type SaleRows = readonly OfDay<SaleValues>[]
type Spent = readonly OfDay<{ miqdor: number }>[]

/** The takings of all days. Without a network it holds the sales that were entered on this device. */
export async function exportSalesExcel(): Promise<string | null> {
  if (!isOnline()) return exportSimpleReport(...salesReport(await listPendingSaleCopies()))
  const [sales, expenses, supplierRows] = await Promise.all([fetchSales({}), fetchListedExpenses({}), fetchSupplierRows({})])
  const paid = { expenses, payments: supplierRows.filter(({ tur }) => tur === 'tolov') }
  return exportSimpleReport(...salesReport(sales, paid))
}

type Day = ReturnType<typeof sumDays>[number]
/** `isPaidOut`: a device without a network does not know it. */
type SalesColumn = ReportColumn & { value: (day: Day) => string | number; isPaidOut?: true }

const COLUMNS: SalesColumn[] = [
  { header: 'Sana', width: 13, value: (day) => day.sana },
  { header: 'Bank naqt puli', type: 'money', width: 16, value: (day) => day.naxt },
  { header: 'Humo', type: 'money', value: (day) => day.humo },
  { header: 'UzCard', type: 'money', value: (day) => day.uzkard },
  { header: 'Click', type: 'money', value: (day) => day.click },
  { header: 'Xarajat', type: 'money', value: (day) => day.xarajat, isPaidOut: true },
  { header: "Distribyutor to'lov", type: 'money', width: 18, value: (day) => day.tolov, isPaidOut: true },
  { header: 'Qora kassa', type: 'money', value: (day) => day.qoraKassa },
  { header: 'Ikkinchi kassa', type: 'money', value: (day) => day.uygaPul },
  { header: 'Daromad', type: 'money', value: (day) => day.daromad },
  { header: 'Sof foyda', type: 'money', value: (day) => sumMoney([day.daromad, -day.xarajat, -day.tolov]), isPaidOut: true },
  { header: 'Jami savdo', type: 'money', value: (day) => day.jami },
]

export function salesReport(sales: SaleRows, paid?: { expenses: Spent; payments: Spent }): Parameters<typeof exportSimpleReport> {
  const days = sumDays(sales, paid)
  const columns = COLUMNS.filter(({ isPaidOut }) => paid || !isPaidOut)
  const sumOf = (field: 'daromad' | 'xarajat' | 'jami') => sumMoney(days.map((day) => day[field]))
  const [newest, oldest] = [days[0]?.sana, days.at(-1)?.sana]
  return [
    {
      title: 'SAVDO HISOBOTI',
      sheetName: 'Savdo',
      period: newest && `${oldest} — ${newest}`,
      subtitle: paid ? undefined : 'Offline maʼlumot (lokal baza)',
    },
    {
      kpis: [
        { label: 'Kunlar', value: days.length, type: 'int', tone: 'info' },
        { label: 'Daromad', value: sumOf('daromad'), tone: 'good' },
        ...(paid ? [{ label: 'Xarajat', value: sumOf('xarajat'), tone: 'bad' as const }] : []),
        { label: 'Jami savdo', value: sumOf('jami') },
      ],
      columns,
      rows: days.map((day) => columns.map(({ value }) => value(day))),
    },
  ]
}

/** The newest day first. */
function sumDays(sales: SaleRows, { expenses, payments }: { expenses: Spent; payments: Spent } = { expenses: [], payments: [] }) {
  const dayOf = ({ sana }: { sana: DayKey }) => sana
  const [salesByDay, expensesByDay, paymentsByDay] = [groupBy(sales, dayOf), groupBy(expenses, dayOf), groupBy(payments, dayOf)]
  const days = new Set([...salesByDay.keys(), ...expensesByDay.keys(), ...paymentsByDay.keys()])
  const sumSpent = (rows: Spent = []) => sumMoney(rows.map(({ miqdor }) => miqdor))
  return [...days]
    .sort()
    .reverse()
    .map((sana) => {
      const sums = sumSales(salesByDay.get(sana) ?? [])
      const [xarajat, tolov] = [sumSpent(expensesByDay.get(sana)), sumSpent(paymentsByDay.get(sana))]
      return { ...sums, sana, xarajat, tolov, jami: sumMoney([sums.daromad, xarajat, tolov, sums.qoraKassa, sums.uygaPul]) }
    })
}

const BACKUP_TABLES = ['sales', 'expenses', 'supplier_transactions', 'suppliers', 'branches', 'profiles'] as const

/** Every row of the main tables as the backend has it, also what was deleted or archived. */
export async function exportBackupJson(): Promise<void> {
  const tables = await Promise.all(BACKUP_TABLES.map(async (table) => [table, await fetchTable(table)] as const))
  const exported_at = new Date().toISOString()
  await saveFile({
    filename: `backup_${exported_at.slice(0, 10)}.json`,
    mimeType: 'application/json',
    data: JSON.stringify({ exported_at, ...Object.fromEntries(tables) }, null, 2),
  })
}

async function fetchTable(table: (typeof BACKUP_TABLES)[number]): Promise<unknown[]> {
  const read = (from: number, to: number) => backendClient.from(table).select('*').order('id').range(from, to)
  const rows = await fetchAllPages<{ id: string }>(read, { pageSize: 1000 })
  if (table !== 'profiles') return rows
  const pays = await readStaffPay()
  return rows.map((person) => ({ ...person, ...pays.get(person.id) }))
}
