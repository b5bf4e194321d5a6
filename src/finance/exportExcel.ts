import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { todayYmd } from '#/core/days'
import { saveFile } from '#/core/files/saveFile'
import { exportSimpleReport, type ReportColumn } from '#/core/files/workbook'
import { sumMoney } from '#/core/money'
import { isOnline } from '#/core/offline/online'
import { listPendingSaleCopies } from '#/core/offline/pendingSales'
import { readStaffPay } from '#/core/session/staffPay'
import { fetchAvgUstama } from '#/sales/useAvgUstama'
import { buildDailyReportRows, type ReportDayRow } from './dailyReportRows'
import { describeTurnover, type FinanceRows, NO_ROWS, NOT_IN_PROFIT } from './financeTotals'
import { fetchReportRows } from './periodRows'

/** The takings of all days, of one branch or of all. Without a network it holds the sales that were entered on this device. */
export async function exportSalesExcel(branch?: { id: string; nom: string }): Promise<string | null> {
  if (!isOnline()) {
    const sales = (await listPendingSaleCopies()).filter(({ branch_id }) => !branch || branch_id === branch.id)
    return exportSimpleReport(...salesReport({ ...NO_ROWS, sales }, branch?.nom))
  }
  const rows = await fetchReportRows({ branchIds: branch && [branch.id] })
  return exportSimpleReport(...salesReport(rows, branch?.nom, await fetchAvgUstama('2000-01-01', todayYmd(), branch?.id)))
}

/** `isPaidOut`: a device without a network does not know it. */
type SalesColumn = ReportColumn & { value: (day: ReportDayRow) => string | number; isPaidOut?: true }

const COLUMNS: SalesColumn[] = [
  { header: 'Sana', width: 13, value: (day) => day.sana },
  { header: 'Bank naqt puli', type: 'money', width: 16, value: (day) => day.naxt },
  { header: 'Humo', type: 'money', value: (day) => day.humo },
  { header: 'UzCard', type: 'money', value: (day) => day.uzkard },
  { header: 'Click', type: 'money', value: (day) => day.click },
  { header: 'Xarajat', type: 'money', value: (day) => day.realExpense, isPaidOut: true },
  { header: "Distribyutor to'lov", type: 'money', width: 18, value: (day) => day.supplierPayment, isPaidOut: true },
  { header: 'Qora kassa', type: 'money', value: (day) => day.qoraKassa },
  { header: 'Ikkinchi kassa', type: 'money', value: (day) => day.uygaPul },
  { header: 'Daromad', type: 'money', value: (day) => day.daromad },
  { header: 'Sof foyda', type: 'money', value: (day) => day.netProfit, isPaidOut: true },
  { header: 'Jami savdo', type: 'money', value: (day) => day.turnover },
]

/** The newest day first. `ustama` is missing without a network. */
export function salesReport(rows: FinanceRows, branchName?: string, ustama?: number): Parameters<typeof exportSimpleReport> {
  const isKnown = ustama !== undefined
  const days = buildDailyReportRows(rows, ustama).reverse()
  const columns = COLUMNS.filter(({ isPaidOut }) => isKnown || !isPaidOut)
  const sumOf = (field: 'daromad' | 'realExpense' | 'turnover') => sumMoney(days.map((day) => day[field]))
  const [newest, oldest] = [days[0]?.sana, days.at(-1)?.sana]
  return [
    {
      title: 'SAVDO HISOBOTI',
      sheetName: 'Savdo',
      period: newest && `${oldest} — ${newest}`,
      subtitle: isKnown ? undefined : 'Offline maʼlumot (lokal baza)',
    },
    {
      branchName,
      kpis: [
        { label: 'Kunlar', value: days.length, type: 'int', tone: 'info' },
        { label: 'Daromad', value: sumOf('daromad'), tone: 'good' },
        ...(isKnown ? [{ label: 'Xarajat', value: sumOf('realExpense'), tone: 'bad' as const }] : []),
        { label: 'Jami savdo', value: sumOf('turnover') },
      ],
      columns,
      rows: days.map((day) => columns.map(({ value }) => value(day))),
      notes: [`Jami savdo: ${describeTurnover(oldest ?? todayYmd())}`, ...(isKnown ? [`Sof foyda: ${NOT_IN_PROFIT}`] : [])],
    },
  ]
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
