import { useQuery } from '@tanstack/react-query'
import { TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'
import { type DayKey, parseYmd } from '#/core/days'
import { joinReads } from '#/core/query/joinReads'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { Card } from '#/core/ui/Card'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { FailedState } from '#/core/ui/FailedState'
import { Select } from '#/core/ui/form/Select'
import { MonthGrid } from '#/core/ui/MonthGrid'
import { Notice } from '#/core/ui/Notice'
import { Spinner } from '#/core/ui/Spinner'
import { useLastShown } from '#/core/ui/useLastShown'
import { addMonths, currentMonth, monthRange, type YearMonth } from '#/core/ui/yearMonth'
import { useToday } from '#/core/useToday'
import { isAfterCutover, UNTIL_CUTOVER } from '#/finance/financeTotals'
import { BranchDayExplorer } from './BranchDayExplorer'
import { DAY_STATES, dayState, isActivityFalling, longDay, shortTotal, toPreviousMonth } from './calendarRules'

/** What the branch has sold on each day, against the same day of the month before. */
export function BranchSalesCalendar({ branchId }: { branchId: string }) {
  const today = useToday()
  const [month, setMonth] = useState(currentMonth)
  const [openedDay, setOpenedDay] = useState<DayKey>()
  const shownDay = useLastShown(openedDay)
  const rows = useQuery(daySummaryQuery(branchId, month))
  const before = useQuery(daySummaryQuery(branchId, addMonths(month, -1)))
  useRealtimeTable('sales', [['branch-day-summary', branchId]])
  const read = joinReads({ rows, before })
  const previous = toPreviousMonth(read.data?.before ?? [])
  const totals = new Map(read.data?.rows.map(({ transaction_date, total_sales }) => [transaction_date, total_sales]))
  const thisYear = currentMonth(parseYmd(today)).year
  const years = [-2, -1, 0, 1, 2].map((distance) => String(thisYear + distance))

  function getDay(day: DayKey) {
    // Half of the answer would give wrong colours.
    if (day > today || !read.data) return {}
    const total = totals.get(day) ?? 0
    const { tone, label } = DAY_STATES[dayState(day, total, previous)]
    return { tone, state: label, text: total > 0 ? shortTotal(total) : undefined }
  }

  return (
    <>
      {read.data && isActivityFalling(read.data.rows, previous, today) && (
        <Notice tone="warning" icon={TriangleAlert} title="Filial savdo faolligi pasaymoqda">
          2+ kun savdo kiritilmagan yoki bir nechta kun past savdo qayd etildi
        </Notice>
      )}
      <Card className="grid gap-3">
        <div className="flex flex-wrap items-center justify-between gap-2">
          <h2>Savdo faollik kalendari</h2>
          <Select
            aria-label="Yil"
            value={String(month.year)}
            onChange={(year) => setMonth({ ...month, year: Number(year) })}
            options={years.map((year) => ({ value: year, label: year }))}
            placeholder={String(month.year)}
            className="w-28"
          />
        </div>
        <MonthGrid
          month={month}
          onMonthChange={setMonth}
          getDay={getDay}
          onDayClick={setOpenedDay}
          legend={Object.values(DAY_STATES)}
          failure={!read.data && read.isError ? <FailedState onRetry={read.refetch} busy={read.isFetching} /> : undefined}
        />
        {!read.data && !read.isError && <Spinner label="Yuklanmoqda..." />}
        {!isAfterCutover(monthRange(month).from) && (
          <p className="text-ink-3 text-xs">{UNTIL_CUTOVER} kunning o'z aylanmasiga qora kassa va kassadan to'langan pullar ham kiradi</p>
        )}
      </Card>
      <Dialog open={openedDay !== undefined} onOpenChange={() => setOpenedDay(undefined)}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>{shownDay && longDay(shownDay)}</DialogTitle>
          </DialogHeader>
          {shownDay && <BranchDayExplorer key={shownDay} branchId={branchId} date={shownDay} onBack={() => setOpenedDay(undefined)} />}
        </DialogContent>
      </Dialog>
    </>
  )
}

const daySummaryQuery = (branchId: string, month: YearMonth) => ({
  queryKey: ['branch-day-summary', branchId, month.year, month.month],
  queryFn: async () => {
    const { from, to } = monthRange(month)
    const summary = backendClient.rpc('get_branch_daily_summary', { _branch_id: branchId, _from: from, _to: to })
    return (await withTimeout(summary.throwOnError())).data
  },
  staleTime: 30_000,
})
