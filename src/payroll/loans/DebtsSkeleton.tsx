import { ListRowSkeletons } from '#/core/ui/ListRow'
import { Skeleton } from '#/core/ui/Skeleton'

/** Buttons, figures and list of a page about loans, while these are read. */
export function DebtsSkeleton() {
  return (
    <>
      <Skeleton className="h-12 rounded-field" />
      <div className="grid grid-cols-2 gap-2 md:grid-cols-4">
        {['total', 'paid', 'left', 'count'].map((figure) => (
          <Skeleton key={figure} className="h-17 rounded-card" />
        ))}
      </div>
      <div className="card p-0">
        <ListRowSkeletons />
      </div>
    </>
  )
}
