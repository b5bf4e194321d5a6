/*
 * Lists transfers between branches in a card that scrolls, optionally for one kind or campaign.
 * CampaignTransferHistory runs the query and passes TRANSFERS_KEY to useRealtimeTable along with
 * the table name, so the key there has to fit the one the query uses. Loaded handles the states of
 * the query and calls back with the rows, and Transfer draws one row, looking up the names of
 * branches and staff itself.
 */
import { useQuery } from '@tanstack/react-query'
import { ArrowRight, History } from 'lucide-react'
import { formatDateTime } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { useBranchNames, useStaffNames } from '#/core/query/referenceData'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { Loaded } from '#/core/ui/Loaded'
import { type CampaignTransfer, type HistoryChoice, TRANSFERS_KEY, transferHistoryQuery } from './transferQueries'

/** What was moved between branches, the newest first. */
export function CampaignTransferHistory({ kind, campaignId, limit = 50 }: Partial<HistoryChoice>) {
  const transfers = useQuery(transferHistoryQuery({ kind, campaignId, limit }))
  useRealtimeTable('campaign_transfers', [TRANSFERS_KEY])
  // The badge waits for data, so no count appears during the first load. It counts the loaded
  // rows, which `limit` may cut short, not everything ever moved.
  return (
    <Card className="overflow-clip p-0">
      <div className="flex min-h-12 flex-wrap items-center justify-between gap-x-3 border-b px-4 py-2.5">
        <h2>
          <History aria-hidden className="mr-2 inline size-5 -translate-y-0.5 text-primary" />
          Transfer tarixi
        </h2>
        {transfers.data && <Badge>{transfers.data.length} ta yozuv</Badge>}
      </div>
      <Loaded query={transfers} failedTitle="Transfer tarixi yuklanmadi">
        {(rows) =>
          rows.length === 0 ? (
            <EmptyState title="Hozircha transfer yo'q" icon={History} />
          ) : (
            <ul className="max-h-96 overflow-y-auto">
              {rows.map((transfer) => (
                <Transfer key={transfer.id} transfer={transfer} />
              ))}
            </ul>
          )
        }
      </Loaded>
    </Card>
  )
}

function Transfer({ transfer }: { transfer: CampaignTransfer }) {
  const { kind, amount, reason, transferred_by, created_at } = transfer
  // Both lookups give maps from id to name. A missing branch id or an unknown name shows a dash,
  // whereas the line for the person is left out entirely when `transferred_by` is empty.
  const branches = useBranchNames()
  const staff = useStaffNames()
  // Added behind the formatted date and time, padded so that 5 seconds read as 05.
  const seconds = String(new Date(created_at).getSeconds()).padStart(2, '0')
  // The unit follows the kind: a sum in so'm for 'srog', otherwise a number of pieces.
  return (
    <li className="flex flex-wrap items-start gap-x-3 border-t px-4 py-3 text-sm first:border-t-0">
      <div className="min-w-0 flex-1 basis-44">
        <p className="flex flex-wrap items-center gap-x-2 text-ink-3">
          {formatDateTime(created_at)}:{seconds}
          <Badge>{kind.toUpperCase()}</Badge>
        </p>
        <p className="font-semibold text-base">
          {branches.get(transfer.from_branch_id ?? '') ?? '—'}
          <ArrowRight role="img" aria-label="→" className="mx-1.5 inline size-4 text-ink-3" />
          {branches.get(transfer.to_branch_id ?? '') ?? '—'}
        </p>
        <p className="text-ink-2 wrap-anywhere">Sabab: {reason}</p>
        {transferred_by && <p className="text-ink-3">Kim: {staff.get(transferred_by) ?? '—'}</p>}
      </div>
      <p className="amount ml-auto font-bold text-base">
        {formatUz(amount)} {kind === 'srog' ? "so'm" : 'dona'}
      </p>
    </li>
  )
}
