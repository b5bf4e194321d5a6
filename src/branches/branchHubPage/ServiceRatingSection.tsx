import { useQuery } from '@tanstack/react-query'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { Loaded } from '#/core/ui/Loaded'
import { Skeleton } from '#/core/ui/Skeleton'
import { summarizeRatings } from '../customers/ratings'
import { serviceRatingsQuery } from '../customers/submissionQueries'
import { Stars } from './Stars'

export function ServiceRatingSection({ branchId }: { branchId: string }) {
  const ratings = useQuery(serviceRatingsQuery(branchId))
  return (
    <Loaded query={ratings} waiting={<Skeleton className="h-64 rounded-card" />}>
      {(given) => (
        <Card className="grid gap-4">
          {given.length === 0 ? <EmptyState title="Hali baho berilmagan." /> : <Summary ratings={given} />}
        </Card>
      )}
    </Loaded>
  )
}

function Summary({ ratings }: { ratings: readonly number[] }) {
  const { average, shares } = summarizeRatings(ratings)
  return (
    <>
      <div className="text-center">
        <h2>Umumiy baho</h2>
        <p className="font-bold text-3xl">{average.toFixed(1)} ⭐ / 5</p>
        <p className="text-ink-3 text-sm">{ratings.length} ta baho asosida</p>
      </div>
      <ul className="grid gap-2.5">
        {shares.map(({ stars, share }) => (
          <li key={stars} className="flex items-center gap-3">
            <Stars count={stars} />
            <span className="sr-only">{stars} yulduz:</span>
            <span aria-hidden className="h-2.5 flex-1 overflow-hidden rounded-full bg-sunken">
              <span className="block h-full bg-gold" style={{ width: `${share}%` }} />
            </span>
            <span className="w-11 text-right font-semibold text-sm">{share}%</span>
          </li>
        ))}
      </ul>
    </>
  )
}
