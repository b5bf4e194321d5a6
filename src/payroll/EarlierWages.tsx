import { Wallet } from 'lucide-react'
import { fmtSom } from '#/core/numberFormat'
import { Notice } from '#/core/ui/Notice'

type EarlierWagesProps = { amount: number /** Where sums may be hidden. */; shown?: string; className?: string }

/** Wages of ended periods that somebody still has to get: the figures of the running one leave them out. */
export function EarlierWages({ amount, shown = fmtSom(amount), className }: EarlierWagesProps) {
  return amount > 0 && <Notice tone="primary" icon={Wallet} title={`Oldingi davrlardan: ${shown}`} className={className} />
}
