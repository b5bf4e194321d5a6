/*
 * Adds up the `asset` of each branch balance into one sum on a button, and a tap opens the sheet
 * with the details. The sheet's code comes through a dynamic import, and the sheet is put on the
 * screen only after the first tap.
 */
import { ChevronRight } from 'lucide-react'
import { Suspense, useState } from 'react'
import { formatAssetSom, useBranchBalances } from '#/branches/useBranchBalances'
import { sumMoney } from '#/core/money'
import { Figure } from '#/core/ui/Figure'
import { lazyDialog } from '#/core/ui/lazyDialog'

const AssetDetailSheet = lazyDialog(async () => (await import('#/branches/AssetDetailSheet')).AssetDetailSheet)

/** What the goods of the branch are worth; a tap shows how it came to that. */
export function BranchBalanceButton() {
  const { data, isError } = useBranchBalances()
  // Undefined until the first tap, so the sheet is not mounted at all. After that it is true or
  // false, and a closed sheet stays mounted.
  const [isOpen, setIsOpen] = useState<boolean>()
  // Data goes before the error: if both are there, the sum stays in sight.
  const value = data ? formatAssetSom(sumMoney(data.map(({ asset }) => asset))) : isError ? 'Yuklab bo‘lmadi' : '…'
  return (
    <>
      <button type="button" onClick={() => setIsOpen(true)} className="card flex min-h-13 items-center gap-2 py-2 active:bg-sunken">
        <span className="shrink-0 font-medium">Jami qoldiq</span>
        <Figure value={value} className="flex-1 text-right" />
        <ChevronRight aria-hidden className="size-5 shrink-0 text-ink-3" />
      </button>
      {isOpen !== undefined && (
        <Suspense>
          <AssetDetailSheet open={isOpen} onOpenChange={setIsOpen} />
        </Suspense>
      )}
    </>
  )
}
