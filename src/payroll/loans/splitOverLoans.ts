import { sumMoney, toAmount } from '#/core/money'

/** What each loan gets of a repayment. The loans come oldest first; one that gets nothing is left out. */
export function splitOverLoans<Loan extends { qoldiq: number | string | null }>(
  amount: number,
  loans: readonly Loan[],
): { loan: Loan; part: number }[] {
  let rest = amount
  return loans.flatMap((loan) => {
    const part = Math.min(toAmount(loan.qoldiq), rest)
    if (part <= 0) return []
    rest = sumMoney([rest, -part])
    return { loan, part }
  })
}
