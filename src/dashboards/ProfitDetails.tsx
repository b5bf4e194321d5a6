import { formatUz } from '#/core/numberFormat'
import { classes } from '#/core/ui/classes'
import { DetailTiles } from './details/DetailTiles'
import { profitShare } from './details/detailRules'

type ProfitDetailsProps = {
  income: number
  expense: number
  profit: number
  /** What the profit is a part of. */
  taken: number
}

export function ProfitDetails({ income, expense, profit, taken }: ProfitDetailsProps) {
  const { isLoss, percent, perThousand } = profitShare(profit, taken)
  return (
    <div className="grid gap-3">
      <DetailTiles
        tiles={[
          { label: 'Daromad', value: income },
          { label: 'Xarajat', value: expense },
        ]}
      />
      <div className={classes('rounded-field px-3 py-2.5', isLoss ? 'tone-destructive' : 'tone-success')}>
        <p className="flex items-baseline justify-between gap-3 font-semibold">
          Marjinallik <span className="text-xl">{percent.toFixed(1)}%</span>
        </p>
        <p className="text-sm">
          {isLoss ? 'Zarar holati — xarajatlar daromaddan ortiq' : `Har 1000 so'm savdodan ${formatUz(perThousand)} so'm foyda`}
        </p>
      </div>
    </div>
  )
}
