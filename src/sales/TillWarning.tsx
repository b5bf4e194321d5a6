import { fmtSom } from '#/core/numberFormat'
import { useTill } from './useCashLedger'

type TillWarningProps = {
  branchId: string | null | undefined
  amount: number
  /** What lay in the till when the page was read: the warning stands at once, and moves nothing later. */
  known?: number
}

/** Tells before saving that a branch's till does not hold what shall be paid out of it. Without a branch no till pays. */
export function TillWarning({ branchId, amount, known }: TillWarningProps) {
  const till = useTill(amount > 0 ? branchId : null) ?? known
  return <Overdraft till={till} amount={amount} />
}

/** Paying stays possible: the day's takings lie in the drawer long before they are entered. */
export function Overdraft({ till, amount }: { till: number | null | undefined; amount: number }) {
  if (till == null || amount <= 0 || amount <= till) return null
  return (
    <p role="status" className="font-medium text-sm text-warning">
      Diqqat: kassa qoldig'i minusga o'tadi (hozir: <span className="amount">{fmtSom(till)}</span>). To'lov qilish mumkin. Hali kiritilmagan
      savdo puli qo‘shilmagan.
    </p>
  )
}
