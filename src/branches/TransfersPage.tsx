import { useQuery } from '@tanstack/react-query'
import { FileSpreadsheet, Plus, RefreshCw } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { useSearchParams } from 'react-router'
import { toFriendlyError } from '#/core/backend/errors'
import { useExport } from '#/core/files/useExport'
import { ModuleGuideButton } from '#/core/moduleGuide/ModuleGuideButton'
import { joinReads } from '#/core/query/joinReads'
import { queryKeys } from '#/core/query/queryKeys'
import { useBranches, useBranchNames, useStaffNames } from '#/core/query/referenceData'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { Skeleton } from '#/core/ui/Skeleton'
import { Tabs } from '#/core/ui/Tabs'
import { notify } from '#/core/ui/toast'
import { useToday } from '#/core/useToday'
import { useDebouncedValue } from '#/core/viewport'
import { reservesQuery } from './reserve/reserveQueries'
import { BranchPairLedger } from './transfersPage/BranchPairLedger'
import { NewTransferDialog } from './transfersPage/NewTransferDialog'
import { PendingTransfersCard } from './transfersPage/PendingTransfersCard'
import { TransferFilterBar } from './transfersPage/TransferFilterBar'
import { TransferHistoryList } from './transfersPage/TransferHistoryList'
import { TransferKpiCards } from './transfersPage/TransferKpiCards'
import { TransferPeriodPicker } from './transfersPage/TransferPeriodPicker'
import { TransferReceiptDialog } from './transfersPage/TransferReceiptDialog'
import { TransferSteps } from './transfersPage/TransferSteps'
import type { TransferStep } from './transfersPage/transferActions'
import {
  modeTransfers,
  noTransferFilter,
  type PeriodChoice,
  TRANSFER_MODES,
  type TransferListMode,
  transferDays,
  transferFigures,
  visibleTransfers,
} from './transfersPage/transferLists'
import { canSee, isReceiver, type TransferPair } from './transfersPage/transferModel'
import {
  linkedTransferQuery,
  PENDING_TRANSFERS_KEY,
  pendingTransfersQuery,
  TRANSFER_LOGS_KEY,
  transfersQuery,
} from './transfersPage/transferQueries'
import { approveTransfer } from './transfersPage/transferWrites'
import { useTransferActions } from './transfersPage/useTransferActions'

type Begun = { step: TransferStep; pair: TransferPair }

const loadExport = async () => (await import('./transfersPage/exportTransfersExcel')).exportTransfersExcel

/** What branches send each other out of their reserves, with the receiver's consent. */
export function TransfersPage() {
  const { profile } = useAuth()
  const viewer = { isDirector: isDirector(profile?.role), ownBranchId: profile?.branch_id ?? null }
  const today = useToday()
  const [period, setPeriod] = useState<PeriodChoice>({ period: 'month', start: '', end: '' })
  const [filter, setFilter] = useState(noTransferFilter)
  const [mode, setMode] = useState<TransferListMode>('all')
  const [tab, setTab] = useState<'history' | 'ledger'>('history')
  const [isAsking, setIsAsking] = useState(false)
  const [begun, setBegun] = useState<Begun>()
  const actions = useTransferActions()
  const excel = useExport(loadExport)

  // Dates and branches are often chosen in two steps.
  const rested = useDebouncedValue(period)
  const days = transferDays({ ...rested, period: period.period }, today)
  const restedFilter = { ...useDebouncedValue(filter), status: filter.status }

  const branches = useBranches()
  const transfers = useQuery(transfersQuery(days))
  const waiting = useQuery(pendingTransfersQuery)
  const reads = joinReads({ branches, transfers, waiting })
  const names = { branches: useBranchNames(), staff: useStaffNames() }
  useRealtimeTable('branch_asset_logs', [TRANSFER_LOGS_KEY, PENDING_TRANSFERS_KEY])
  useRealtimeTable('branch_assets', [queryKeys.branchAssets()])
  const { sync, isSyncing } = useSync([useQuery(reservesQuery), transfers, waiting])
  useLinkedTransfer((pair) => setBegun({ step: 'receipt', pair }))

  const visible = visibleTransfers(transfers.data ?? [], viewer, restedFilter)
  const items = (waiting.data ?? []).filter((item) => canSee(viewer, item))
  const incoming = viewer.isDirector ? items : items.filter((item) => isReceiver(viewer, item))
  const listed = modeTransfers(visible, mode, viewer, today)
  const figures = transferFigures(visible, items, viewer, today)
  // While another period is read, the list still shows the one before.
  const isExportable = listed.length > 0 && !transfers.isPlaceholderData
  const { title, hint, empty } = TRANSFER_MODES[mode]

  function begin(step: TransferStep, pair: TransferPair) {
    const groupId = pair.transfer_group_id
    if (step === 'approve') return groupId && void actions.run(pair, () => approveTransfer(groupId))
    setBegun({ step, pair })
  }

  async function exportList() {
    const branchName = viewer.isDirector ? undefined : names.branches.get(viewer.ownBranchId ?? '')
    if (await excel.run({ transfers: listed, figures, period, days, names, exportedBy: profile?.ism, branchName }))
      notify.success('Excel yuklab olindi')
  }

  const shared = { names, viewer, isBusy: actions.isBusy, onStep: begin }
  return (
    <div className="grid gap-3">
      <PageHeader
        onBack="/branch-assets"
        backLabel="Qoldiq"
        title="Transferlar"
        beside={<ModuleGuideButton moduleKey="transfers" />}
        detail="Filiallararo tovar qoldig‘i · tarix va nazorat"
        action={
          <div className="flex gap-2">
            <Button variant="outline" size="icon" aria-label="Sinxronlash" busy={isSyncing} onClick={sync}>
              <RefreshCw aria-hidden />
            </Button>
            <Button size="small" onClick={() => setIsAsking(true)}>
              <Plus aria-hidden />
              <span className="max-[430px]:sr-only">Yangi transfer</span>
            </Button>
          </div>
        }
      />
      {reads.data ? (
        <>
          <TransferKpiCards figures={figures} mode={mode} onMode={setMode} />
          {(mode === 'all' || mode === 'today' || mode === 'sent') && <PendingTransfersCard items={items} {...shared} />}
        </>
      ) : (
        !reads.isError && <Skeleton className="wait-alone h-40 rounded-card" />
      )}
      <Card className="overflow-clip p-0">
        <div className="grid gap-2 border-b px-4 py-2.5">
          <div>
            <h2 className="badge-row">
              {tab === 'history' ? title : 'Filiallar oldi-berdisi'} {reads.data && <Badge>{listed.length}</Badge>}
            </h2>
            {tab === 'history' && <p className="text-ink-3 text-sm">{hint}</p>}
          </div>
          <div className="flex flex-wrap items-center gap-2">
            <Tabs
              value={tab}
              onChange={setTab}
              tabs={[
                { value: 'history', label: 'Tarix' },
                { value: 'ledger', label: 'Oldi-berdi' },
              ]}
              className="flex-[1_1_11rem]"
            />
            <Button variant="outline" size="small" busy={excel.isRunning} disabled={!isExportable} onClick={exportList}>
              <FileSpreadsheet aria-hidden /> Excel
            </Button>
          </div>
          {mode === 'sent' && (
            <Button variant="quiet" size="small" onClick={() => setIsAsking(true)}>
              <Plus aria-hidden /> Yangi transfer yuborish
            </Button>
          )}
        </div>
        {tab === 'ledger' && <TransferPeriodPicker value={period} onChange={setPeriod} />}
        <Loaded query={reads} failedTitle="Transferlar yuklanmadi">
          {() => (
            <>
              {(mode === 'received' || mode === 'pending') && (
                <div className="p-3 empty:hidden">
                  <PendingTransfersCard items={mode === 'received' ? incoming : items} {...shared} />
                </div>
              )}
              {tab === 'ledger' ? (
                <BranchPairLedger transfers={listed} branches={names.branches} />
              ) : listed.length === 0 ? (
                <EmptyState title={empty} />
              ) : (
                <TransferHistoryList transfers={listed} waiting={items} {...shared} />
              )}
            </>
          )}
        </Loaded>
        <TransferFilterBar
          period={period}
          onPeriod={setPeriod}
          filter={filter}
          onFilter={setFilter}
          branches={viewer.isDirector ? branches.data : undefined}
        />
      </Card>
      <NewTransferDialog open={isAsking} onOpenChange={setIsAsking} viewer={viewer} onResult={actions.report} />
      <TransferSteps begun={begun} actions={actions} onClose={() => setBegun(undefined)} />
      <TransferReceiptDialog pair={begun?.step === 'receipt' ? begun.pair : undefined} names={names} onClose={() => setBegun(undefined)} />
    </div>
  )
}

type Refetchable = { refetch: (options: { throwOnError: boolean }) => Promise<unknown> }

function useSync(reads: readonly Refetchable[]) {
  const [isSyncing, setIsSyncing] = useState(false)
  async function sync() {
    setIsSyncing(true)
    try {
      await Promise.all(reads.map((read) => read.refetch({ throwOnError: true })))
      notify.success('Sinxronlandi')
    } catch (error) {
      notify.error(toFriendlyError(error, 'Sinxronlashda xatolik'))
    }
    setIsSyncing(false)
  }
  return { sync, isSyncing }
}

/** A printed code names its transfer as `g`, which leaves the address once its receipt is open. */
function useLinkedTransfer(open: (pair: TransferPair) => void) {
  const [address, setAddress] = useSearchParams()
  const { data: linked } = useQuery(linkedTransferQuery(address.get('g')))
  const follow = useEffectEvent((pair: TransferPair) => {
    open(pair)
    const others = new URLSearchParams(address)
    others.delete('g')
    setAddress(others, { replace: true })
  })
  useEffect(() => {
    if (linked) follow(linked)
  }, [linked])
}
