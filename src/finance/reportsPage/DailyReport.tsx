import { formatDateDmy } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { Amount } from '#/core/ui/Amount'
import { Badge } from '#/core/ui/Badge'
import { BarChart } from '#/core/ui/BarChart'
import { Card } from '#/core/ui/Card'
import { Records } from '#/core/ui/Records'
import type { Column } from '#/core/ui/recordColumns'
import type { ReportDayRow } from '../dailyReportRows'

const amountColumn = (label: string, value: (day: ReportDayRow) => number): Column<ReportDayRow> => ({
  label,
  value: (day) => <Amount value={value(day)} />,
  amount: true,
})

const COLUMNS: Column<ReportDayRow>[] = [
  { label: 'Sana', value: ({ sana }) => sana },
  amountColumn('Bank naqt puli', ({ naxt }) => naxt),
  amountColumn('Humo', ({ humo }) => humo),
  amountColumn('UzCard', ({ uzkard }) => uzkard),
  amountColumn('Click', ({ click }) => click),
  amountColumn('Terminal', ({ terminal }) => terminal),
  amountColumn('Daromad', ({ daromad }) => daromad),
  amountColumn('Xarajat', ({ realExpense }) => realExpense),
  { label: 'Sof foyda', value: ({ netProfit }) => <Profit value={netProfit} />, amount: true, strong: true, stays: true },
  amountColumn('Q. kassa', ({ qoraKassa }) => qoraKassa),
  amountColumn('Ikkinchi kassa', ({ uygaPul }) => uygaPul),
  { ...amountColumn('Jami', ({ turnover }) => turnover), strong: true },
  { label: 'Kassa farqi', value: (day) => <CashDifference {...day} />, amount: true },
]

/** The days of a period, given from the oldest on. */
export function DailyReport({ days }: { days: readonly ReportDayRow[] }) {
  return (
    <>
      {days.length > 1 && (
        <Card>
          <h2 className="mb-2">📊 Kunlik savdo trend</h2>
          <BarChart
            labels={days.map(({ sana }) => sana.slice(5))}
            series={[
              { name: 'Bank naqt puli', values: days.map(({ naxt }) => naxt) },
              { name: 'Click', values: days.map(({ click }) => click) },
              { name: 'Terminal', values: days.map(({ terminal }) => terminal) },
            ]}
            formatAxis={(value) => `${(value / 1_000_000).toFixed(1)}M`}
          />
        </Card>
      )}
      <Records
        title="Kunlik hisobot"
        end={<span className="text-ink-3 text-sm max-xl:hidden">so'm</span>}
        rows={days.toReversed()}
        columns={COLUMNS}
        card={(day) => <DayCard day={day} />}
        first={10}
      />
    </>
  )
}

function DayCard({ day }: { day: ReportDayRow }) {
  const lines = [
    ['Bank naqt puli', day.naxt],
    ['Humo', day.humo],
    ['UzCard', day.uzkard],
    ['Click', day.click],
    ['Terminal', day.terminal],
    ['Qora kassa', day.qoraKassa],
    ['Ikkinchi kassa', day.uygaPul],
    ['Jami', day.turnover],
  ] as const
  return (
    <>
      <p className="flex flex-wrap items-center justify-between gap-2">
        <span className="font-bold text-lg">{formatDateDmy(day.sana)}</span>
        <Badge>
          Kassa farqi: <CashDifference {...day} />
        </Badge>
      </p>
      <dl className="record-amounts font-bold text-base">
        <div>
          <dt className="font-normal">Daromad</dt>
          <dd>{formatUz(day.daromad)}</dd>
        </div>
        <div>
          <dt className="font-normal">Xarajat</dt>
          <dd>{formatUz(day.realExpense)}</dd>
        </div>
        <div>
          <dt className="font-normal">Sof foyda</dt>
          <dd>
            <Profit value={day.netProfit} />
          </dd>
        </div>
      </dl>
      <dl className="mt-2 grid gap-x-8 gap-y-1 text-ink-2 text-xs sm:grid-cols-2">
        {lines.map(([label, amount]) => (
          <div key={label} className="flex justify-between gap-2 last:font-semibold last:text-ink sm:justify-start">
            <dt className="text-ink-3">{label}</dt>
            <dd>{formatUz(amount)}</dd>
          </div>
        ))}
      </dl>
    </>
  )
}

const Profit = ({ value }: { value: number }) => <Amount value={value} className={value >= 0 ? 'text-success' : 'text-destructive'} />

/** Counted beyond the books, or less; a dash when nobody has counted. */
function CashDifference({ hasRecon, kassaFarq }: Pick<ReportDayRow, 'hasRecon' | 'kassaFarq'>) {
  if (!hasRecon) return '—'
  return (
    <span className={kassaFarq === 0 ? 'text-success' : 'text-destructive'}>
      {kassaFarq >= 0 && '+'}
      {formatUz(kassaFarq)}
      {kassaFarq !== 0 && <span className="text-ink-3"> (savdo tuzatilgan)</span>}
    </span>
  )
}
