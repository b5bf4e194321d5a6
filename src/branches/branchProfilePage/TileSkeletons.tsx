import { Skeleton } from '#/core/ui/Skeleton'

export function TileSkeletons({ count }: { count: number }) {
  return (
    <div className="tiles">
      {Array.from({ length: count }, (_, tile) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they are all the same
        <Skeleton key={tile} className="h-18 rounded-card" />
      ))}
    </div>
  )
}
