import { formatDateDmy } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { type ClientDebt, isImported } from './clientDebts'

type SalesOfDebtsProps = { debts: readonly ClientDebt[]; nameOf: (userId: string | null) => string }

/** Before debts are deleted: what was taken on credit often stands in a day's sale too, and would be missing in the till from then on. */
export function SalesOfDebts({ debts, nameOf }: SalesOfDebtsProps) {
  const lent = debts.filter((debt) => !isImported(debt))
  if (lent.length === 0) return null
  return (
    <span className="grid gap-2">
      {lent.map((debt) => (
        <span key={debt.id}>
          {nameOf(debt.created_by_employee_id || debt.employee_id)} uni {formatDateDmy(debt.debt_date)} kungi savdosiga qo'shgan bo'lsa,
          o'sha savdoni {formatUz(debt.amount)} so'mga kamaytiring ("Ikkinchi kassa"), aks holda kassada shuncha yetmaydi.
        </span>
      ))}
      <span>
        To'g'ri qarzni yangidan yozsangiz, savdoni faqat ikki summaning farqiga kamaytiring: boshqa mijozga o'sha summa yozilsa, savdo
        o'zgarmaydi.
      </span>
    </span>
  )
}
