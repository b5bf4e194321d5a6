import { useQuery } from '@tanstack/react-query'
import { ChevronDown, History, Printer } from 'lucide-react'
import { useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { formatDateTime } from '#/core/days'
import { useBranchNames } from '#/core/query/referenceData'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { Records } from '#/core/ui/Records'
import { showError } from '#/core/ui/toast'
import { useToday } from '#/core/useToday'
import { type HistoryEntry, historyQuery } from './collectionQueries'
import { collectionTypeLabel, compactCollectionAmount } from './collectionRules'
import { HistoryPeriodBar } from './HistoryPeriodBar'
import { currentPeriod, describePeriod, historyPeriodPreset } from './historyPeriod'
import { reprintCollectionReceipt } from './printCollectionReceipt'

/** The hand-overs of one branch, or of all, by the day on which they were made. */
export function CollectionHistory({ branchId }: { branchId?: string }) {
  const today = useToday()
  const branchNames = useBranchNames()
  const [chosen, setChosen] = useState(() => historyPeriodPreset('today'))
  const [isChoosing, setIsChoosing] = useState(false)
  const [printed, setPrinted] = useState<string>()
  const { save: reprint, isSaving: isPrinting } = useSaveOnce(printCopy)

  const period = currentPeriod(chosen, today)
  const history = useQuery({ ...historyQuery(branchId, period.startDate, period.endDate), enabled: branchId !== '' })
  const branchOf = (entry: HistoryEntry) => branchNames.get(entry.branch_id) ?? '—'

  async function printCopy(entry: HistoryEntry) {
    setPrinted(entry.id)
    try {
      await reprintCollectionReceipt(entry, branchOf(entry))
      return { ok: true }
    } catch (error) {
      showError(toFriendlyError(error, 'Chek chiqarilmadi'))
      return { ok: false }
    }
  }

  return (
    <Card className="overflow-clip p-0">
      <div className="grid gap-2.5 border-b px-4 py-3">
        <div>
          <h2>
            <History aria-hidden className="mr-2 inline size-5 -translate-y-0.5 text-primary" />
            Inkassatsiya tarixi
          </h2>
          <p className="text-ink-3 text-sm">
            {describePeriod(period)}
            {history.data && ` · ${history.data.length} ta`}
          </p>
        </div>
        <div className="flex flex-wrap gap-2">
          <Button
            size="small"
            variant={period.preset === 'today' ? 'primary' : 'outline'}
            onClick={() => setChosen(historyPeriodPreset('today'))}
          >
            Bugun
          </Button>
          <Button size="small" variant="outline" aria-expanded={isChoosing} onClick={() => setIsChoosing(!isChoosing)}>
            Boshqa davrlar
            <ChevronDown aria-hidden className={classes('transition-transform', isChoosing && 'rotate-180')} />
          </Button>
        </div>
        {isChoosing && <HistoryPeriodBar period={period} onChange={setChosen} />}
      </div>
      <Records
        key={period.startDate + period.endDate}
        query={history}
        failedTitle="Tarix yuklanmadi"
        empty="Bu davrda inkassatsiya yo‘q"
        name={({ collection_no }) => collection_no}
        card={(entry) => <HistoryCard entry={entry} branchName={branchOf(entry)} />}
        actions={(entry) => [
          {
            label: 'Chekni qayta chop etish',
            icon: Printer,
            busy: isPrinting && printed === entry.id,
            onClick: () => void reprint(entry),
          },
        ]}
      />
    </Card>
  )
}

function HistoryCard({ entry, branchName }: { entry: HistoryEntry; branchName: string }) {
  return (
    <div className={entry.is_legacy_close ? 'opacity-75' : undefined}>
      <div className="flex items-start gap-3">
        <p className="flex min-w-0 flex-1 flex-wrap items-center gap-x-2 gap-y-1 wrap-anywhere">
          <span className="font-mono font-semibold text-sm">{entry.collection_no}</span>
          <Badge tone="primary">{collectionTypeLabel(entry.payment_type)}</Badge>
          {entry.is_legacy_close && <Badge>Eski davr yopildi</Badge>}
          <span className="font-semibold">{branchName}</span>
        </p>
        <span className="amount font-semibold">{compactCollectionAmount(entry.amount)}</span>
      </div>
      <p className="mt-1 text-ink-3 text-sm wrap-anywhere">
        {entry.submitter_name || '—'} · <span className="amount">{formatDateTime(entry.created_at) || '—'}</span> ·{' '}
        <span className="amount">
          {entry.period_start} → {entry.period_end}
        </span>
      </p>
    </div>
  )
}
