import { Figure } from '#/core/ui/Figure'
import { Skeleton } from '#/core/ui/Skeleton'
import { compactAmount } from './amounts'

type Tile = { value?: number; isLoading: boolean }
type TodayTilesProps = { sales: Tile; expense: Tile; branchCount: Tile }

const compact = ({ value, isLoading }: Tile) => ({ value: value === undefined ? undefined : compactAmount(value), isLoading })

export function TodayTiles({ sales, expense, branchCount }: TodayTilesProps) {
  const tiles = [
    { label: 'Bugungi savdo', ...compact(sales) },
    { label: 'Bugungi xarajat', ...compact(expense) },
    { label: 'Faol filiallar', ...branchCount },
  ]
  return (
    <dl className="tiles tiles-3">
      {tiles.map(({ label, value, isLoading }) => (
        <div key={label} className="card stat-card justify-between px-2.5 py-2 lg:justify-center">
          <dt className="text-[11px]/4 text-ink-3">{label}</dt>
          <dd>{value === undefined && isLoading ? <Skeleton className="my-0.5 h-5.5 w-12" /> : <Figure value={value ?? '—'} unit="" />}</dd>
        </div>
      ))}
    </dl>
  )
}
