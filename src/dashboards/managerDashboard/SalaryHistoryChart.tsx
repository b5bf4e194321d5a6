import { useQuery } from '@tanstack/react-query'
import { sumMoney } from '#/core/money'
import { fmtSom, formatShortAmount } from '#/core/numberFormat'
import { BarChart } from '#/core/ui/BarChart'
import { Card } from '#/core/ui/Card'
import { Loaded } from '#/core/ui/Loaded'
import { Waiting } from '#/core/ui/Waiting'
import { useToday } from '#/core/useToday'
import { salaryByMonth, salaryHistoryQuery } from './salaryHistory'

const axisLabel = (value: number) => formatShortAmount(value, { wholeThousands: true, withoutBillions: true })

/** What somebody was paid in each of the last twelve months. */
export function SalaryHistoryChart({ userId }: { userId: string }) {
  const today = useToday()
  const query = useQuery(salaryHistoryQuery(userId))
  const months = query.data && salaryByMonth(query.data, today)
  const total = sumMoney(months?.map(({ paid }) => paid) ?? [])
  return (
    <Card className="flex min-h-72 flex-col gap-3">
      <div className="flex flex-wrap items-baseline justify-between gap-x-3">
        <h2>Oxirgi 12 oy oyligi</h2>
        {months && <span className="text-ink-3 text-sm">Jami: {fmtSom(total)}</span>}
      </div>
      <Loaded query={{ ...query, data: months }} waiting={<Waiting label="Yuklanmoqda..." className="m-auto" />}>
        {(shown) =>
          total === 0 ? (
            <p className="m-auto text-ink-3">Hozircha oylik to'lovlar yo'q</p>
          ) : (
            <BarChart
              labels={shown.map(({ label }) => label)}
              series={[{ name: "To'langan", values: shown.map(({ paid }) => paid) }]}
              formatAxis={axisLabel}
              formatValue={fmtSom}
              shortenLabel={(label) => label.slice(0, 3)}
            />
          )
        }
      </Loaded>
    </Card>
  )
}
