import { useQuery } from '@tanstack/react-query'
import { PenLine } from 'lucide-react'
import { formatDateDmy } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { tashkentDate } from '#/core/tashkent'
import { Notice } from '#/core/ui/Notice'
import { collectionTypeLabel } from '../cashCollectionsPage/collectionRules'
import { type DayOfSale, signedForQuery } from './correctSale'

/** A corrected sale no longer agrees with the paper that somebody has signed. */
export function SignedFor({ sale }: { sale: DayOfSale }) {
  const signedFor = signedForQuery(sale)
  const { data: parts = [] } = useQuery(signedFor)
  // Somebody may sign while the correction is being typed.
  useRealtimeTable('cash_collections', [signedFor.queryKey])
  if (parts.length === 0) return null
  return (
    <Notice tone="warning" icon={PenLine} title="Bu kunning puli imzo bilan topshirilgan">
      <ul>
        {parts.map(({ amount, cash_collections: { collection_no, payment_type, submitter_name, created_at } }) => (
          <li key={collection_no}>
            {collectionTypeLabel(payment_type)}: {fmtSom(amount)} · {submitter_name} · {formatDateDmy(tashkentDate(created_at))} · №
            {collection_no}
          </li>
        ))}
      </ul>
      Savdo kamaysa, topshirilgan summa ham shuncha kamayadi. Summa boshqa pul turiga ko'chsa, o'sha tur bo'yicha topshirilgan hisoblanadi.
      Imzo qo'ygan odamga xabar boradi.
    </Notice>
  )
}
