import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Lock } from 'lucide-react'
import { useState } from 'react'
import { type DayKey, parseYmd } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { useBranches } from '#/core/query/referenceData'
import { useInvalidateDashboards } from '#/core/query/useInvalidateDashboards'
import { useReadDaily } from '#/core/query/useReadDaily'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { useAuth } from '#/core/session/useAuth'
import { ActionBar } from '#/core/ui/ActionBar'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { Select } from '#/core/ui/form/Select'
import { Loaded } from '#/core/ui/Loaded'
import { Notice } from '#/core/ui/Notice'
import { PageHeader } from '#/core/ui/PageHeader'
import { Skeleton } from '#/core/ui/Skeleton'
import { Tabs } from '#/core/ui/Tabs'
import { currentMonth, isLater } from '#/core/ui/yearMonth'
import { CollectionCalendar } from './cashCollectionsPage/CollectionCalendar'
import { CollectionHistory } from './cashCollectionsPage/CollectionHistory'
import { COLLECTION_KEYS, collectionDaysQuery, leftBehindQuery, useHandOverRights } from './cashCollectionsPage/collectionQueries'
import {
  COLLECTION_PAYMENT_TYPES,
  type CollectionPaymentType,
  isSelectableDay,
  sumOfEarlierMonths,
  sumToHandOver,
} from './cashCollectionsPage/collectionRules'
import { HandOverDialog } from './cashCollectionsPage/HandOverDialog'
import { LeftBehind } from './cashCollectionsPage/LeftBehind'
import { LegacyCloseDialog } from './cashCollectionsPage/LegacyCloseDialog'

/** A branch hands over the money it has taken, day by day. */
export function CashCollectionsPage() {
  const { profile } = useAuth()
  const { isDirector, mayHandOver } = useHandOverRights()
  const today = useReadDaily() // tomorrow this day's money is left behind
  const branches = useBranches({ includeInactive: true })
  const [chosenBranch, setChosenBranch] = useState<string>()
  const [type, setType] = useState<CollectionPaymentType>('naxt')
  const [month, setMonth] = useState(currentMonth)
  const [selection, setSelection] = useState<readonly DayKey[]>([])
  const [handingOver, setHandingOver] = useState<readonly DayKey[]>([])
  const [isClosingPeriod, setIsClosingPeriod] = useState(false)
  const refresh = useRefreshCollections()

  // A closed branch can still be led to: its money may be lying there.
  const offered = (branches.data ?? []).filter((branch) => !branch.archived_at || branch.id === chosenBranch)
  const branchId = (isDirector ? (chosenBranch ?? offered[0]?.id) : profile?.branch_id) ?? ''
  const branchName = branches.data?.find(({ id }) => id === branchId)?.nom ?? '—'

  const days = useQuery(collectionDaysQuery(branchId, type, month))
  const { data: leftBehind = [] } = useQuery(leftBehindQuery)
  const left = leftBehind.find((group) => group.branch_id === branchId && group.payment_type === type)
  const open = mayHandOver ? (days.data ?? []).filter((day) => day.sana <= today && isSelectableDay(day, type)) : []
  const selected = open.filter(({ sana }) => selection.includes(sana))
  const ofEarlierMonths = left && isLater(month, currentMonth(parseYmd(left.eng_eski))) && describeEarlier(left.summa)
  // What somebody else has handed over meanwhile is not selected any more.
  if (days.data && selected.length < selection.length) setSelection(selected.map(({ sana }) => sana))

  function describeEarlier(sum: number) {
    const text = 'Oldingi oylardan qolgan pul bunga kirmaydi'
    // With an earlier month in sight nobody knows here what the later ones hold.
    if (isLater(currentMonth(parseYmd(today)), month)) return text
    return `${text}: ${fmtSom(sumOfEarlierMonths(sum, open, today))}`
  }

  function show(view: { branchId?: string; type?: CollectionPaymentType; month?: typeof month }) {
    if (view.branchId) setChosenBranch(view.branchId)
    if (view.type) setType(view.type)
    if (view.month) setMonth(view.month)
    setSelection([])
  }

  return (
    <div className="grid gap-3">
      <div className="flex flex-wrap items-end justify-between gap-x-3 gap-y-2">
        <div>
          <p className="text-ink-3 text-xs">Treasury</p>
          <PageHeader title="💰 Inkassatsiya" />
        </div>
        {isDirector && (
          <Button variant="outline" size="small" onClick={() => setIsClosingPeriod(true)}>
            <Lock aria-hidden /> Eski davrni yopish
          </Button>
        )}
      </div>
      {mayHandOver && <LeftBehind branchId={isDirector ? undefined : branchId} onOpen={show} />}
      <div className="grid items-start gap-3 lg:grid-cols-[minmax(0,3fr)_minmax(0,2fr)]">
        <div className={classes('grid min-w-0 gap-3', branches.isLoading && 'wait-alone')}>
          <Card className="grid gap-2 p-3">
            <h2 className={isDirector ? 'sr-only' : 'px-1'}>{branchName}</h2>
            {isDirector && (
              <Loaded query={branches} waiting={<Skeleton className="h-12" />} failedTitle="Filiallar yuklanmadi" isField>
                {() => (
                  <Select
                    aria-label="Filial"
                    placeholder="Filial"
                    value={branchId}
                    onChange={(id) => show({ branchId: id })}
                    options={offered.map(({ id, nom }) => ({ value: id, label: nom }))}
                  />
                )}
              </Loaded>
            )}
            <Tabs
              label="Pul turi"
              value={type}
              onChange={(next) => show({ type: next })}
              tabs={COLLECTION_PAYMENT_TYPES}
              className="-mx-1"
            />
            {!mayHandOver && <Notice title="Inkassatsiyani faqat direktor yoki menejer topshiradi" icon={Lock} tone="neutral" />}
            {branchId ? (
              <CollectionCalendar
                days={days}
                type={type}
                month={month}
                onMonthChange={(next) => show({ month: next })}
                open={open}
                selected={selected}
                onSelect={setSelection}
              />
            ) : (
              <p className="py-8 text-center text-ink-3">Filialni tanlang</p>
            )}
          </Card>
          {selected.length > 0 && (
            <ActionBar label={ofEarlierMonths}>
              <Button onClick={() => setHandingOver(selected.map(({ sana }) => sana))}>
                {selected.length} kun · {fmtSom(sumToHandOver(selected))}&nbsp;— Inkassatsiya qilish
              </Button>
            </ActionBar>
          )}
        </div>
        <CollectionHistory branchId={isDirector ? undefined : branchId} />
      </div>
      {handingOver.length > 0 && (
        <HandOverDialog
          branchId={branchId}
          branchName={branchName}
          type={type}
          days={handingOver.map((sana) => ({ sana, qoldiq: days.data?.find((day) => day.sana === sana)?.qoldiq ?? 0 }))}
          notIncluded={ofEarlierMonths}
          submitter={{ name: profile?.ism ?? '', position: isDirector ? 'Direktor' : 'Menejer' }}
          onClose={() => setHandingOver([])}
          onChange={refresh}
        />
      )}
      {isClosingPeriod && <LegacyCloseDialog branches={offered} onClose={() => setIsClosingPeriod(false)} onChange={refresh} />}
    </div>
  )
}

/** Keeps the page up to date with what others enter, and reads all of it again after a hand-over, or one that got no answer. */
function useRefreshCollections(): () => void {
  const client = useQueryClient()
  const refreshDashboards = useInvalidateDashboards()
  useRealtimeTable('cash_collections', [COLLECTION_KEYS.all])
  useRealtimeTable('sales', [COLLECTION_KEYS.days, COLLECTION_KEYS.leftBehind])
  useRealtimeTable('cash_ledger', [COLLECTION_KEYS.days, COLLECTION_KEYS.leftBehind])
  return () => {
    void client.invalidateQueries({ queryKey: COLLECTION_KEYS.all })
    void refreshDashboards()
  }
}
