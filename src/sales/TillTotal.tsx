import { useQuery } from '@tanstack/react-query'
import type { DayKey } from '#/core/days'
import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { otherDaysCashQuery } from './useCashLedger'

type TillTotalProps = {
  branchId: string
  day: DayKey
  balance: number
  /** What waits on the phone for other days. */
  unsent?: number
}

/** What lies in the second cash now, next to the balance of one day: a day may pay out what earlier ones have brought. */
export function TillTotal({ branchId, day, balance, unsent = 0 }: TillTotalProps) {
  const { data: booked } = useQuery(otherDaysCashQuery(branchId, day))
  const otherDays = booked === undefined ? 0 : sumMoney([booked, unsent])
  if (otherDays === 0) return null
  return (
    <p>
      Kassada jami: <strong className="amount">{fmtSom(sumMoney([balance, otherDays]))}</strong>
    </p>
  )
}
