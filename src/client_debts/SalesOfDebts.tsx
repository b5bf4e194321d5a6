import { useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { readInGroups } from '#/core/backend/requests'
import { type DayKey, formatDateDmy } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { queryKeys } from '#/core/query/queryKeys'
import type { ClientDebt } from './clientDebts'

/**
 * The day of the sale that holds each debt: the first one from the debt's shift on. Those that no sale holds yet are left out, and those
 * that were typed in from an older book.
 */
async function readSaleDays(debts: readonly ClientDebt[]): Promise<ReadonlyMap<string | null, DayKey>> {
  const ids = debts.map(({ id }) => id)
  const lent = await readInGroups(ids, (some) => {
    const standing = backendClient.from('cash_ledger').select('ref_id, branch_id, sana').is('reversed_at', null).is('reversal_of_id', null)
    return standing.in('ref_id', some).throwOnError()
  })
  const days = lent.flatMap(({ data }) =>
    data.map(async ({ ref_id, branch_id, sana }) => {
      const sales = backendClient.from('sales').select('sana').match({ branch_id, is_deleted: false }).gte('sana', sana)
      return (await sales.order('sana').limit(1).throwOnError()).data.map((sale) => [ref_id, sale.sana] as const)
    }),
  )
  return new Map((await Promise.all(days)).flat())
}

type SalesOfDebtsProps = { debts: readonly ClientDebt[]; nameOf: (userId: string | null) => string }

/** Before debts are deleted: what was taken on credit stands in a day's sale too, and would be missing in the till from then on. */
export function SalesOfDebts({ debts, nameOf }: SalesOfDebtsProps) {
  const queryKey = queryKeys.cashLedger(
    'sales-of-debts',
    debts.map(({ id }) => id),
  )
  const { data: saleDays } = useQuery({ queryKey, queryFn: () => readSaleDays(debts), staleTime: 0 })
  const sold = debts.filter(({ id }) => saleDays?.has(id))
  if (sold.length === 0) return null
  return (
    <>
      <span className="block">
        Faqat summasi yoki faqat mijozi xato bo'lsa, to'g'risini bugun kiriting. Savdoga ham xato summa qo'shilgan bo'lsa, savdoni farqiga
        to'g'rilang.
      </span>
      {sold.map(({ id, amount, created_by_employee_id, employee_id }) => (
        <span key={id} className="block">
          Bunday qarz bo'lmagan yoki xodim to'g'risini kiritib bo'lgan, lekin {nameOf(created_by_employee_id || employee_id)} uni{' '}
          {formatDateDmy(saleDays?.get(id))} kungi savdosiga qo'shgan bo'lsa, o'sha savdoni {formatUz(amount)} so'mga kamaytiring ("Ikkinchi
          kassa"), aks holda kassada shuncha yetmaydi.
        </span>
      ))}
    </>
  )
}
