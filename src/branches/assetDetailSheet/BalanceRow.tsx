import { ArrowDownLeft, ArrowUpRight, Minus } from 'lucide-react'
import { formatDateDmy } from '#/core/days'
import { toAmount } from '#/core/money'
import { tashkentTime } from '#/core/tashkent'
import { Badge } from '#/core/ui/Badge'
import { classes } from '#/core/ui/classes'
import { Tile } from '#/core/ui/ListRow'
import { MoneyText } from '#/core/ui/MoneyText'
import {
  type BalanceStep,
  type BranchBalanceLog,
  balanceEventLabel,
  isAutoSupplierPayment,
  isLoanLog,
  isNeutralExpenseLog,
} from '../branchBalance'
import { formatAssetSom } from '../useBranchBalances'

function neutralText(row: BranchBalanceLog): string | undefined {
  if (isLoanLog(row)) return `Ta’sirsiz · ${formatAssetSom(0)}`
  if (isNeutralExpenseLog(row)) return `Ta’sirsiz · Qoldiqqa ta’siri: ${formatAssetSom(0)}`
  return isAutoSupplierPayment(row) ? 'Qoldiqqa ta’sir qilmaydi' : undefined
}

type BalanceRowProps = {
  row: BranchBalanceLog
  /** Not known while the period's summary is missing. */
  step: BalanceStep | undefined
  onOpen: () => void
}

export function BalanceRow({ row, step, onOpen }: BalanceRowProps) {
  const neutral = neutralText(row)
  const effect = neutral ? null : (step?.effect ?? null)
  const [Icon, ink, tone] =
    effect !== null && effect > 0
      ? [ArrowDownLeft, 'text-success', 'tone-success']
      : effect !== null && effect < 0
        ? [ArrowUpRight, 'text-destructive', 'tone-destructive']
        : [Minus, 'text-ink-3', 'tone-neutral']
  const amount = effect === null ? toAmount(row.amount) : Math.abs(effect)
  const sign = effect ? (effect > 0 ? '+' : '−') : ''
  const showsBalances = !isLoanLog(row) && !isNeutralExpenseLog(row)
  const before = step?.before ?? row.balance_before
  return (
    <li className="border-t first:border-t-0">
      <button type="button" onClick={onOpen} className="flex w-full items-start gap-3 py-3 text-left active:bg-sunken">
        <Tile className={tone}>
          <Icon />
        </Tile>
        <span className="min-w-0 flex-1">
          <span className="flex flex-wrap items-baseline justify-between gap-x-3">
            <span className="font-semibold">{balanceEventLabel(row)}</span>
            <span className={classes('ml-auto font-semibold', ink)}>
              <MoneyText text={sign + formatAssetSom(amount)} />
            </span>
          </span>
          <span className="block text-ink-3 text-sm">
            {formatDateDmy(row.sana)} · {tashkentTime(row.created_at)}
          </span>
          {row.note && <span className="block text-ink-2 text-sm wrap-anywhere">{row.note}</span>}
          {neutral && <Badge className="mt-1">{neutral}</Badge>}
          {showsBalances && (
            <span className="block text-ink-3 text-sm">
              {before === null ? '—' : formatAssetSom(toAmount(before))} → {formatAssetSom(toAmount(row.balance_after))}
            </span>
          )}
        </span>
      </button>
    </li>
  )
}
