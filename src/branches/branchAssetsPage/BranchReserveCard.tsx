import { History, Pencil, RotateCcw, Trash2 } from 'lucide-react'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { Figure } from '#/core/ui/Figure'
import { RowMenu } from '#/core/ui/RowMenu'
import type { BalanceLogRow } from '../branchBalance'
import type { AssetAction } from './assetActions'
import { ReserveOperations } from './ReserveOperations'
import type { BranchAssetMetrics } from './reserveRules'

type BranchReserveCardProps = {
  metrics: BranchAssetMetrics
  isDirector: boolean
  onAction: (action: AssetAction) => void
  /** The period's entries of this branch, while they are shown. */
  operations: readonly BalanceLogRow[] | undefined
  onToggleOperations: () => void
}

const rounded = (amount: number) => Math.round(amount)

export function BranchReserveCard({ metrics, isDirector, onAction, operations, onToggleOperations }: BranchReserveCardProps) {
  const { branch, initial, balance, sales, expired, score } = metrics
  const isSetUp = initial > 0
  const figures = [
    { label: "Boshlang'ich", value: initial },
    { label: 'Balans', value: balance, ink: balance < 0 ? 'text-destructive' : 'text-success' },
    { label: 'Savdo (davr)', value: sales },
    { label: "Muddati o'tgan", value: expired, ink: 'text-destructive' },
  ]
  return (
    <Card role="group" aria-label={branch.nom} className="grid gap-3 p-0 py-4">
      <div className="flex items-start px-4">
        <div className="badge-row flex min-w-0 flex-1 flex-wrap items-center gap-2">
          <h3 className="min-w-0 font-semibold text-base wrap-anywhere">{branch.nom}</h3>
          {!isSetUp && <Badge tone="warning">Sozlanmagan</Badge>}
          {isSetUp && balance < 0 && <Badge tone="destructive">Manfiy!</Badge>}
          {isSetUp && <Badge tone="primary">Reyting: {score}/100</Badge>}
        </div>
        {isSetUp && isDirector && (
          <RowMenu
            of={branch.nom}
            actions={[
              { label: 'Qayta ishga tushirish', icon: RotateCcw, onClick: () => onAction('init') },
              { label: 'Tahrirlash', icon: Pencil, onClick: () => onAction('edit') },
              { label: "O'chirish", icon: Trash2, onClick: () => onAction('delete'), destructive: true },
            ]}
          />
        )}
      </div>
      <dl className="grid grid-cols-2 gap-x-4 gap-y-2 px-4 lg:grid-cols-4">
        {figures.map(({ label, value, ink }) => (
          <div key={label} className="min-w-0">
            <dt className="text-ink-3 text-xs">{label}</dt>
            <dd className={ink}>
              <Figure size="row" value={rounded(value)} />
            </dd>
          </div>
        ))}
      </dl>
      <div className="flex flex-wrap items-center gap-1.5 px-4 *:[&.button-small]:px-2.5">
        {isSetUp ? (
          <>
            <Button size="small" variant="quiet" onClick={() => onAction('deposit')}>
              Qo'shish
            </Button>
            <Button size="small" variant="outline" onClick={() => onAction('expired')}>
              Muddati o'tgan
            </Button>
          </>
        ) : isDirector ? (
          <Button size="small" onClick={() => onAction('init')}>
            Ishga tushirish
          </Button>
        ) : (
          <p className="text-ink-3 text-sm">Qoldiqni direktor ishga tushiradi</p>
        )}
        <Button size="small" variant="outline" aria-expanded={operations !== undefined} onClick={onToggleOperations}>
          <History aria-hidden /> Tarix
        </Button>
      </div>
      {operations && <ReserveOperations branchName={branch.nom} logs={operations} />}
    </Card>
  )
}
