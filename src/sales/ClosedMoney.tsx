import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import type { CashLedgerBalance } from './secondCash'
import { useCashLedgerBalances } from './useCashLedger'

/** An old-period close leaves the balance as it is, but its money had gone before. */
export function describeClosed(rows: readonly CashLedgerBalance[]): string | undefined {
  const till = sumMoney(rows.map((row) => row.till))
  const closed = sumMoney([...rows.map((row) => row.current_balance), -till])
  return closed === 0 ? undefined : `${fmtSom(closed)} eski davr bilan yopilgan. Kassada jami: ${fmtSom(till)}`
}

/** Above movements with their balances: why the newest is not what lies in the till. */
export function ClosedMoney({ branchId }: { branchId: string | null }) {
  const { data } = useCashLedgerBalances(branchId)
  const explanation = branchId && data && describeClosed(data)
  return explanation ? <p className="text-ink-3 text-sm">{explanation}</p> : null
}
