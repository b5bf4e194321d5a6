import { ChevronRight } from 'lucide-react'
import { Suspense, useState } from 'react'
import { Figure } from '#/core/ui/Figure'
import { lazyDialog } from '#/core/ui/lazyDialog'
import { Skeleton } from '#/core/ui/Skeleton'
import { AnimatedSom } from './AnimatedSom'

const AssetDetailSheet = lazyDialog(async () => (await import('#/branches/AssetDetailSheet')).AssetDetailSheet)

type TotalBalanceCardProps = {
  total?: number
  branchCount?: number
  /** Given when the total could not be read. */
  onRetry?: () => void
}

/** The value of all branches' goods, in one quiet row. A tap shows each of them, or reads anew what could not be read. */
export function TotalBalanceCard({ total, branchCount, onRetry }: TotalBalanceCardProps) {
  const [isOpen, setIsOpen] = useState<boolean>()
  return (
    <>
      <button
        type="button"
        onClick={onRetry ?? (() => setIsOpen(true))}
        className="card flex w-full flex-wrap items-center gap-x-2 py-2 pr-2.5 pl-3.5 active:bg-sunken lg:content-center"
      >
        <span className="min-w-0 lg:basis-full">
          <span className="block font-medium text-sm">Jami qoldiq</span>
          <span className="block min-h-4 text-ink-3 text-xs">
            {onRetry ? (
              <span className="font-semibold underline">Qayta urinish</span>
            ) : (
              branchCount !== undefined && (branchCount ? `${branchCount} ta faol filial balansi` : 'Faol filiallar mavjud emas')
            )}
          </span>
        </span>
        <span className="flex min-w-0 flex-1 basis-36 items-center gap-1 text-right lg:text-left">
          <span className="min-w-0 flex-1">
            {total !== undefined ? (
              <AnimatedSom value={total} />
            ) : onRetry ? (
              <Figure value="—" />
            ) : (
              <Skeleton className="ml-auto h-6.5 w-36 max-w-full lg:ml-0" />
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
