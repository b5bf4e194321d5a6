import { Minus, TrendingDown, TrendingUp } from 'lucide-react'

type ChangeProps = {
  percent: number
  /** What it is compared with: "oldingi davrga nisbatan". */
  comparedWith?: string
  /** Of expenses and debts, where more is worse. */
  isCost?: boolean
}

/** "+8.1%" with its arrow, green for better and red for worse. */
export function Change({ percent, comparedWith, isCost = false }: ChangeProps) {
  const Arrow = percent > 0 ? TrendingUp : percent < 0 ? TrendingDown : Minus
  const isBetter = percent > 0 !== isCost
  return (
    <span className="block text-ink-3 text-xs">
      <span
        className={`flex items-center gap-1 font-semibold text-sm ${percent === 0 ? '' : isBetter ? 'text-success' : 'text-destructive'}`}
      >
        <Arrow aria-hidden size={16} />
        {percent > 0 && '+'}
        {percent.toFixed(1)}%
      </span>
      {comparedWith}
    </span>
  )
}
