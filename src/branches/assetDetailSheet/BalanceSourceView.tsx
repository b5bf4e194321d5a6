import { useQuery } from '@tanstack/react-query'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { FailedState } from '#/core/ui/FailedState'
import { Notice } from '#/core/ui/Notice'
import { Spinner } from '#/core/ui/Spinner'
import { type BranchBalanceLog, canViewBranchBalance } from '../branchBalance'
import { type BalanceSource, balanceLogSource, balanceSourceQuery, sourcePairs } from './balanceSource'

/** The record that has changed the reserve. */
export function BalanceSourceView({ row }: { row: BranchBalanceLog }) {
  const { profile } = useAuth()
  const source = balanceLogSource(row)
  if (!canViewBranchBalance(profile?.role, profile?.branch_id, row.branch_id)) return <Message text="Ko‘rish uchun ruxsat yo‘q." />
  if (!source) return <Message text="Bu yozuvda manbaga bog‘langan ID mavjud emas." />
  return <SourceRecord source={source} branchId={row.branch_id} />
}

const Message = ({ text }: { text: string }) => <p className="py-8 text-center text-ink-3">{text}</p>

function SourceRecord({ source, branchId }: { source: BalanceSource; branchId: string }) {
  const { user, profile } = useAuth()
  const ownBranchId = isDirector(profile?.role) ? null : (profile?.branch_id ?? '')
  const found = useQuery(balanceSourceQuery(user?.id ?? '', branchId, source, ownBranchId))
  if (found.data === undefined) {
    return found.isError ? (
      <FailedState title="Manbani yuklab bo‘lmadi." onRetry={() => void found.refetch()} busy={found.isFetching} />
    ) : (
      <div className="grid place-items-center py-10">
        <Spinner label="Manba yuklanmoqda" />
      </div>
    )
  }
  if (found.data === null) return <Message text="Manba topilmadi yoki uni ko‘rishga ruxsat yo‘q." />
  return (
    <section className="grid gap-3">
      <h3 className="font-semibold text-lg">{source.title}</h3>
      {found.data.record.is_deleted === true && <Notice tone="destructive" title="Manba o‘chirilgan" />}
      <dl className="rounded-card border px-4">
        {sourcePairs(source.table, found.data).map(([label, value]) => (
          <div key={label} className="flex flex-wrap justify-between gap-x-4 border-t py-2.5 first:border-t-0">
            <dt className="text-ink-3">{label}</dt>
            <dd className="ml-auto min-w-0 text-right font-semibold wrap-anywhere">{value}</dd>
          </div>
        ))}
      </dl>
    </section>
  )
}
