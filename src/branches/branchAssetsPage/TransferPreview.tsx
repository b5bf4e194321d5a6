import { useQuery } from '@tanstack/react-query'
import { ArrowRight } from 'lucide-react'
import { Link } from 'react-router'
import { formatDateTime } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { ListRow, ListRowSkeletons } from '#/core/ui/ListRow'
import { Loaded } from '#/core/ui/Loaded'
import { MoneyText } from '#/core/ui/MoneyText'
import { transferPreviewQuery } from './reserveLogs'
import { previewTransfers } from './reserveRules'

type TransferPreviewProps = {
  /** A manager sees what his branch has sent and received. */
  ownBranchId: string | undefined
  names: ReadonlyMap<string, string>
}

export function TransferPreview({ ownBranchId, names }: TransferPreviewProps) {
  const transfers = useQuery(transferPreviewQuery(ownBranchId))
  const items = transfers.data && previewTransfers(transfers.data)
  const nameOf = (id: string | null) => names.get(id ?? '') ?? '—'
  return (
    <Card className="p-0">
      <div className="flex min-h-12 items-center gap-2 border-b py-0.5 pr-2 pl-4">
        <h2>Oxirgi transferlar</h2>
        {items && <Badge>{items.length}</Badge>}
        <Link to="/transfers" className="ml-auto flex min-h-11 items-center gap-1 px-2 font-semibold text-primary text-sm">
          Barchasi <ArrowRight aria-hidden className="size-4" />
        </Link>
      </div>
      <Loaded query={transfers} waiting={<ListRowSkeletons start={false} />} failedTitle="Transferlar yuklanmadi">
        {() =>
          items?.length ? (
            items.map(({ id, from, to, amount, created_at, isApproved }) => (
              <ListRow
                key={id}
                title={`${nameOf(from)} → ${nameOf(to)}`}
                detail={formatDateTime(created_at)}
                end={
                  <span className={isApproved && ownBranchId && to === ownBranchId ? 'text-success' : undefined}>
                    <MoneyText text={fmtSom(amount)} />
                  </span>
                }
              />
            ))
          ) : (
            <p className="py-6 text-center text-ink-3">Transfer yo'q</p>
          )
        }
      </Loaded>
    </Card>
  )
}
