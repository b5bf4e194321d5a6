/*
 * Reads somebody's salary payments, groups them by month and draws them as bars, with their total
 * above. The grouping is done on each render from the rows and today's day, so a new day can move
 * the months without anything in the query changing.
 */
import { useQuery } from '@tanstack/react-query'
import { sumMoney } from '#/core/money'
import { fmtSom, formatShortAmount } from '#/core/numberFormat'
import { BarChart } from '#/core/ui/BarChart'
import { ChartCard } from '#/core/ui/ChartCard'
import { Loaded } from '#/core/ui/Loaded'
import { Waiting } from '#/core/ui/Waiting'
import { useToday } from '#/core/useToday'
import { salaryByMonth, salaryHistoryQuery } from './salaryHistory'

const axisLabel = (value: number) => formatShortAmount(value, { wholeThousands: true, withoutBillions: true })

/** What somebody was paid in each of the last twelve months. */
export function SalaryHistoryChart({ userId }: { userId: string }) {
  const today = useToday()
  const query = useQuery(salaryHistoryQuery(userId))
  // Undefined until the rows are there, and everything below relies on that to tell waiting from
  // an empty history.
  const months = query.data && salaryByMonth(query.data, today)
  // Also 0 while nothing has been read. That is why the total and the empty text both ask for
  // `months` first; otherwise "no payments" would show during loading.
  const total = sumMoney(months?.map(({ paid }) => paid) ?? [])
  return (
    <ChartCard
      title="Oxirgi 12 oy oyligi"
      detail={months && `Jami: ${fmtSom(total)}`}
      empty={months && total === 0 && "Hozircha oylik to'lovlar yo'q"}
    >
      <Loaded query={{ ...query, data: months }} waiting={<Waiting label="Yuklanmoqda..." className="min-h-55" />}>
        {(shown) => (
          <BarChart
            labels={shown.map(({ label }) => label)}
            series={[{ name: "To'langan", values: shown.map(({ paid }) => paid) }]}
            formatAxis={axisLabel}
            formatValue={fmtSom}
            shortenLabel={(label) => label.slice(0, 3)}
          />
        )}
      </Loaded>
    </ChartCard>
  )
}
