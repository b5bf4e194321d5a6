import { formatDateDmy } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { type ClientDebt, isImported } from './clientDebts'

type SaleOfDebtProps = { debt: ClientDebt; nameOf: (userId: string | null) => string }

/** Before a debt is deleted: what was taken on credit often stands in a day's sale too, and would be missing in the till from then on. */
export function SaleOfDebt({ debt, nameOf }: SaleOfDebtProps) {
  if (isImported(debt)) return null
  return (
    <span className="block">
      Bu qarz aslida bo'lmagan, lekin {nameOf(debt.created_by_employee_id || debt.employee_id)} uni {formatDateDmy(debt.debt_date)} kungi
      savdosiga qo'shgan bo'lsa, o'sha savdoni {formatUz(debt.amount)} so'mga kamaytiring ("Ikkinchi kassa"), aks holda kassada shuncha
      yetmaydi.
    </span>
  )
}
