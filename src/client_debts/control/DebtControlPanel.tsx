import { FileSpreadsheet, Printer } from 'lucide-react'
import { type DayKey, dayAndMonth, formatDateDmy } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { Badge } from '#/core/ui/Badge'
import { BarChart } from '#/core/ui/BarChart'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { DonutChart } from '#/core/ui/DonutChart'
import { Select } from '#/core/ui/form/Select'
import { LineChart } from '#/core/ui/LineChart'
import type { Column } from '#/core/ui/recordColumns'
import type { ClientDebt } from '../clientDebts'
import { describeCut, type PaymentsRead } from '../clientDebtsPage/creditBookQueries'
import {
  type BranchRow,
  branchRows,
  CONTROL_RANGES,
  type ControlRange,
  computeKpis,
  dailySeries,
  dueSoon,
  type EmployeeRow,
  employeeRows,
  inRange,
  sumByMethod,
} from './control'
import { DebtKpiCards } from './DebtKpiCards'
import { DebtSmsStatusCard } from './DebtSmsStatusCard'
import './paper.css'
import { ReportList } from './ReportList'

type DebtControlPanelProps = {
  debts: readonly ClientDebt[]
  payments: PaymentsRead
  employeeName: (userId: string | null) => string
  branchName: (branchId: string | null) => string
  branchOf: (userId: string) => string
  today: DayKey
  range: ControlRange
  onRangeChange: (range: ControlRange) => void
  onExport: () => void
  onPrint: () => void
  isExporting: boolean
}

/** The director sees what is owed, what comes back, and who answers for it. */
export function DebtControlPanel(props: DebtControlPanelProps) {
  const { debts, payments: read, employeeName, branchName, branchOf, today, range, onRangeChange } = props
  const { payments } = read
  const rangePayments = inRange(payments, range, today)
  const series = dailySeries(inRange(debts, range, today), rangePayments)
  const branches = branchRows(debts)
  const cut = describeCut(read)

  return (
    <div className="paper-report grid gap-3">
      <header className="hidden print:block">
        <h1 className="font-bold text-2xl">Qarz daftari</h1>
        <p>
          {formatDateDmy(today)} · {CONTROL_RANGES.find(({ value }) => value === range)?.label}
        </p>
      </header>
      <div className="print:hidden">
        <DebtSmsStatusCard />
      </div>
      <div className="flex gap-2 print:hidden">
        <Select aria-label="Davr" value={range} onChange={onRangeChange} options={CONTROL_RANGES} className="flex-1" />
        <Button
          variant="outline"
          size="icon"
          aria-label="Excel"
          title="Excel"
          busy={props.isExporting}
          onClick={props.onExport}
          className="size-12"
        >
          <FileSpreadsheet aria-hidden />
        </Button>
        <Button variant="outline" size="icon" aria-label="Chop etish" title="Chop etish" onClick={props.onPrint} className="size-12">
          <Printer aria-hidden />
        </Button>
      </div>
      <DebtKpiCards kpis={computeKpis(debts, payments, today, employeeName)} />
      <Card className="grid gap-3">
        <h2>Yangi qarz vs Yig'ilgan</h2>
        {series.days.length === 0 && <NoData />}
        {series.days.length > 0 && (
          <LineChart
            labels={series.days}
            formatLabel={formatDateDmy}
            shortenLabel={dayAndMonth}
            series={[
              { name: 'Yangi qarz', values: series.lent, color: 'var(--color-destructive)' },
              { name: "Yig'ilgan", values: series.collected, color: 'var(--color-success)' },
            ]}
          />
        )}
        {cut && <p className="text-ink-3 text-sm">{cut}</p>}
      </Card>
      <div className="grid items-start gap-3 md:grid-cols-2 print:grid-cols-2">
        <Card className="grid gap-3">
          <h2>Filiallar bo'yicha qoldiq</h2>
          {branches.length > 0 ? (
            <BarChart
              labels={branches.slice(0, 6).map(({ id }) => branchName(id))}
              series={[{ name: 'Qoldiq', values: branches.slice(0, 6).map(({ remaining }) => remaining) }]}
            />
          ) : (
            <NoData />
          )}
        </Card>
        <Card className="grid gap-3">
          <h2>To'lov usullari</h2>
          {rangePayments.length > 0 ? (
            <DonutChart slices={sumByMethod(rangePayments).map((slice, index) => ({ ...slice, color: SLICES[index % SLICES.length] }))} />
          ) : (
            <NoData />
          )}
          {cut && <p className="text-ink-3 text-sm">{cut}</p>}
        </Card>
      </div>
      <ReportList
        title="Xodimlar tahlili"
        rows={employeeRows(debts)}
        columns={employeeColumns(employeeName, (id) => branchName(branchOf(id)))}
        empty="Ma'lumot yo'q"
      />
      <ReportList title="Filiallar tahlili" rows={branches} columns={branchColumns(branchName)} empty="Ma'lumot yo'q" />
      <ReportList
        title="Yaqin 7 kun muddatlari"
        rows={dueSoon(debts, today)}
        columns={soonColumns(employeeName, branchName)}
        empty="Yaqin muddat yo'q"
      />
    </div>
  )
}

const SLICES = ['primary', 'success', 'warning', 'destructive', 'gold'].map((name) => `var(--color-${name})`)

const NoData = () => <p className="py-4 text-center text-ink-3">Ma'lumot yo'q</p>

function RateBadge({ rate }: { rate: number }) {
  return <Badge tone={rate >= 70 ? 'primary' : rate >= 40 ? 'neutral' : 'destructive'}>{rate}%</Badge>
}

/** On a card the rate stands beside the name. */
const withRate = (name: string, rate: number) => (
  <span className="flex flex-wrap items-center gap-2">
    {name} <RateBadge rate={rate} />
  </span>
)

type Name = (id: string) => string

const employeeColumns = (nameOf: Name, branchOf: Name): Column<EmployeeRow>[] => [
  { label: 'Xodim', value: ({ id, rate }) => withRate(nameOf(id), rate), only: 'cards' },
  { label: 'Xodim', value: ({ id }) => nameOf(id), only: 'table' },
  { label: 'Filial', value: ({ id }) => branchOf(id) },
  { label: 'Mijozlar', value: ({ count }) => `${count} mijoz`, only: 'cards' },
  { label: 'Soni', value: ({ count }) => count, amount: true, only: 'table' },
  { label: 'Berilgan', value: ({ total }) => total, amount: true },
  { label: 'Qoldiq', value: ({ remaining }) => <Owed value={remaining} />, amount: true },
  { label: "Muddati o'tgan", value: ({ overdue }) => overdue, amount: true },
  { label: "Yig'ish %", value: ({ rate }) => <RateBadge rate={rate} />, only: 'table' },
]

const branchColumns = (nameOf: Name): Column<BranchRow>[] => [
  { label: 'Filial', value: ({ id, rate }) => withRate(nameOf(id), rate), only: 'cards' },
  { label: 'Filial', value: ({ id }) => nameOf(id), only: 'table' },
  { label: 'Mijoz', value: ({ clients }) => clients, amount: true },
  { label: 'Berilgan', value: ({ total }) => total, amount: true },
  { label: 'Qoldiq', value: ({ remaining }) => <Owed value={remaining} />, amount: true },
  { label: "Yig'ish %", value: ({ rate }) => <RateBadge rate={rate} />, only: 'table' },
]

const soonColumns = (employeeName: (id: string | null) => string, branchName: Name): Column<ClientDebt>[] => [
  { label: 'Mijoz', value: (debt) => debt.client_name },
  { label: 'Muddat', value: (debt) => formatDateDmy(debt.due_date) },
  { label: 'Xodim', value: (debt) => employeeName(debt.employee_id) },
  { label: 'Filial', value: (debt) => branchName(debt.branch_id) },
  { label: 'Qoldiq', value: (debt) => <Owed value={debt.remaining_amount} />, amount: true },
]

const Owed = ({ value }: { value: number }) => <span className="text-destructive">{formatUz(value)}</span>
