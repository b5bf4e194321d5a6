import { ChevronRight, Landmark } from 'lucide-react'
import { useState } from 'react'
import { sumMoney } from '#/core/money'
import { isManagerOrDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { FailedState } from '#/core/ui/FailedState'
import { Figure } from '#/core/ui/Figure'
import { ListRow } from '#/core/ui/ListRow'
import { MoneyText } from '#/core/ui/MoneyText'
import { Spinner } from '#/core/ui/Spinner'
import { BranchBalanceHistory } from './assetDetailSheet/BranchBalanceHistory'
import { type BranchBalanceItem, formatAssetSom, useBranchBalances } from './useBranchBalances'

type AssetDetailSheetProps = { open: boolean; onOpenChange: (open: boolean) => void }

/** What all branches own, then the history of one. */
export function AssetDetailSheet({ open, onOpenChange }: AssetDetailSheetProps) {
  const { profile } = useAuth()
  const [chosenId, setChosenId] = useState<string>()
  const balances = useBranchBalances(open)
  const chosen = balances.data?.find(({ id }) => id === chosenId)
  if (!isManagerOrDirector(profile?.role)) return null

  function change(next: boolean) {
    if (!next) setChosenId(undefined)
    onOpenChange(next)
  }

  return (
    <Dialog open={open} onOpenChange={change}>
      <DialogContent className="h-[90dvh] overflow-hidden sm:h-[85dvh]">
        <DialogHeader>
          <DialogTitle>
            <Landmark aria-hidden className="mr-2 inline size-5 -translate-y-0.5 text-primary" />
            Jami qoldiq
          </DialogTitle>
          <DialogDescription className="text-sm">{chosen ? 'Filial qoldiq tarixi' : 'Faol filiallar'}</DialogDescription>
        </DialogHeader>
        {chosen ? (
          <BranchBalanceHistory key={chosen.id} branch={chosen} onBack={() => setChosenId(undefined)} />
        ) : balances.data ? (
          <BranchList branches={balances.data} onOpen={setChosenId} />
        ) : balances.isError ? (
          <FailedState title="Filiallar balansini yuklab bo‘lmadi." onRetry={() => void balances.refetch()} busy={balances.isFetching} />
        ) : (
          balances.isEnabled && <Spinner label="Filiallar yuklanmoqda" />
        )}
      </DialogContent>
    </Dialog>
  )
}

function BranchList({ branches, onOpen }: { branches: readonly BranchBalanceItem[]; onOpen: (id: string) => void }) {
  return (
    <div className="-mx-5 min-h-0 flex-1 overflow-y-auto overscroll-contain pb-5">
      <div className="border-b px-5 pb-4">
        <Figure size="hero" value={sumMoney(branches.map(({ asset }) => asset))} unit="so‘m" />
        <p className="text-ink-3 text-sm">{branches.length} ta faol filial</p>
      </div>
      {branches.length === 0 && <p className="py-8 text-center text-ink-3">Faol filiallar mavjud emas.</p>}
      {branches.map(({ id, nom, asset }) => (
        <ListRow
          key={id}
          title={nom}
          end={
            <span className="flex items-center gap-2">
              <MoneyText text={formatAssetSom(asset)} />
              <ChevronRight aria-hidden className="size-4 text-ink-3" />
            </span>
          }
          onClick={() => onOpen(id)}
        />
      ))}
    </div>
  )
}
