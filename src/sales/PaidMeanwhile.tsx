import { useState } from 'react'
import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'

type PaidMeanwhileProps = {
  /** All that the receiver got, as it stands now. */
  payments: readonly { id: string; amount: number }[]
  /** What was done with the money, if it is not paid yet. */
  verb?: string
  /** They are being read: the list may still lack what was paid long ago. */
  isReading?: boolean
  /** The own payment is on its way, and may already be among them. */
  isPaying: boolean
}

/** Says above the buttons of an open dialog what a colleague has just paid: it may be the same bonus or delivery. */
export function PaidMeanwhile({ payments, verb = "to'landi", isReading, isPaying }: PaidMeanwhileProps) {
  const [before, setBefore] = useState<readonly string[]>()
  if (!before && !isReading) setBefore(payments.map(({ id }) => id))
  const meanwhile = sumMoney(payments.filter(({ id }) => before && !before.includes(id)).map(({ amount }) => amount))
  if (meanwhile === 0 || isPaying) return null
  // While the dialog closes, the own payment is among them.
  return (
    <p
      role="status"
      className="tone-warning rounded-field px-3 py-2 text-center font-semibold in-data-[state=closed]:hidden sm:order-first sm:basis-full"
    >
      Hozirgina {verb}: {fmtSom(meanwhile)}
    </p>
  )
}
