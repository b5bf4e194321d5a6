import { ChevronRight } from 'lucide-react'
import { Suspense, useState } from 'react'
import { Figure } from '#/core/ui/Figure'
import { lazyDialog } from '#/core/ui/lazyDialog'
import { Skeleton } from '#/core/ui/Skeleton'
import type { DirectorOverview } from '../directorOverview'
import { AnimatedSom } from './AnimatedSom'

const AssetDetailSheet = lazyDialog(async () => (await import('#/branches/AssetDetailSheet')).AssetDetailSheet)

type TotalBalanceCardProps = { total?: number; branches?: DirectorOverview['assetBranches']; loading: boolean }

/** What all branches own, in one quiet row. A tap shows each of them. */
export function TotalBalanceCard({ total, branches, loading }: TotalBalanceCardProps) {
  const [isOpen, setIsOpen] = useState<boolean>()
  return (
    <>
      <button
        type="button"
        onClick={() => setIsOpen(true)}
        className="card flex w-full flex-wrap items-center gap-x-2 py-2 pr-2.5 pl-3.5 active:bg-sunken lg:content-center"
      >
        <span className="min-w-0 lg:basis-full">
          <span className="block font-medium text-sm">Jami qoldiq</span>
          <span className="block min-h-4 text-ink-3 text-xs">
            {branches && (branches.length ? `${branches.length} ta faol filial balansi` : 'Faol filiallar mavjud emas')}
          </span>
        </span>
        <span className="flex min-w-0 flex-1 basis-36 items-center gap-1 text-right lg:text-left">
          <span className="min-w-0 flex-1">
            {total !== undefined ? (
              <AnimatedSom value={total} />
            ) : loading ? (
              <Skeleton className="ml-auto h-6.5 w-36 max-w-full lg:ml-0" />
            ) : (
              <Figure value="—" />
            )}
          </span>
          <ChevronRight aria-hidden className="size-5 shrink-0 text-ink-3" />
        </span>
      </button>
      {isOpen !== undefined && (
        <Suspense>
          <AssetDetailSheet open={isOpen} onOpenChange={setIsOpen} />
        </Suspense>
      )}
    </>
  )
}
