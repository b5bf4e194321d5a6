import { queryOptions, useQuery } from '@tanstack/react-query'
import { PenLine } from 'lucide-react'
import { backendClient } from '#/core/backend/client'
import { formatDateDmy } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { tashkentDate } from '#/core/tashkent'
import { Notice } from '#/core/ui/Notice'
import { COLLECTION_KEYS } from '../cashCollectionsPage/collectionQueries'
import { collectionTypeLabel } from '../cashCollectionsPage/collectionRules'
import type { DaySale } from './correctSale'

type DayOfSale = Pick<DaySale, 'branch_id' | 'sana'>

/** What the branch has handed over of the sale's day under a signature. */
const signedForQuery = ({ branch_id, sana }: DayOfSale) =>
  queryOptions({
    queryKey: [...COLLECTION_KEYS.all, 'signed-for', branch_id, sana],
    queryFn: async () => {
      const parts = backendClient
        .from('cash_collection_days')
        .select('amount, cash_collections!inner(collection_no, payment_type, submitter_name, created_at)')
        .eq('sana', sana)
        .eq('cash_collections.branch_id', branch_id)
        .eq('cash_collections.is_legacy_close', false)
        .eq('cash_collections.is_deleted', false)
      return (await parts.throwOnError()).data
    },
  })

/** A corrected sale no longer agrees with the paper that somebody has signed. */
export function SignedFor({ sale }: { sale: DayOfSale }) {
  const { data: parts = [] } = useQuery(signedForQuery(sale))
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
      Savdo o'zgarsa ham, imzolangan summa o'zgarmaydi.
    </Notice>
  )
}
