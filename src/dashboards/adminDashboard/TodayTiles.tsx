import { Figure } from '#/core/ui/Figure'
import { Skeleton } from '#/core/ui/Skeleton'
import { compactAmount } from './amounts'

type TodayTilesProps = { todaySales?: number; todayExpense?: number; branchCount?: number; loading: boolean }

export function TodayTiles({ todaySales, todayExpense, branchCount, loading }: TodayTilesProps) {
  const tiles = [
    { label: 'Bugungi savdo', value: todaySales === undefined ? undefined : compactAmount(todaySales) },
    { label: 'Bugungi xarajat', value: todayExpense === undefined ? undefined : compactAmount(todayExpense) },
    { label: 'Faol filiallar', value: branchCount },
  ]
  return (
    <dl className="grid grid-cols-3 gap-2">
      {tiles.map(({ label, value }) => (
        <div key={label} className="card flex flex-col justify-between px-2.5 py-2">
          <dt className="text-[11px]/4 text-ink-3">{label}</dt>
          <dd>{value === undefined && loading ? <Skeleton className="my-0.5 h-5.5 w-12" /> : <Figure value={value ?? '—'} unit="" />}</dd>
        </div>
      ))}
    </dl>
  )
}
