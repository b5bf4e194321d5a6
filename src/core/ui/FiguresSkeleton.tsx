import { Skeleton } from './Skeleton'

/** Four key figures and a card below them, while they are read. */
export function FiguresSkeleton() {
  return (
    <div role="status" aria-label="Yuklanmoqda" className="grid gap-3">
      <div className="grid grid-cols-2 gap-2">
        {['first', 'second', 'third', 'fourth'].map((figure) => (
          <Skeleton key={figure} className="h-17 rounded-card" />
        ))}
      </div>
      <Skeleton className="h-70 rounded-card" />
    </div>
  )
}
