import { fmtSom } from '#/core/numberFormat'
import { Notice } from '#/core/ui/Notice'

type EarlierWagesProps = {
  amount: number
  /** The amount in words, where sums may be hidden. */
  shown?: string
  className?: string
}

/** Wages of ended periods that somebody still has to get: the figures of the running one leave them out. */
export function EarlierWages({ amount, shown = fmtSom(amount), className }: EarlierWagesProps) {
  const title = (
    <>
      Oldingi davrlardan: <span className="whitespace-nowrap">{shown}</span>
    </>
  )
  return amount > 0 && <Notice tone="primary" title={title} className={className} />
}
