import { useQuery } from '@tanstack/react-query'
import { ArrowRight } from 'lucide-react'
import { Link } from 'react-router'
import type { DayKey } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { useOnlineStatus } from '#/core/offline/useOnlineStatus'
import { joinReads } from '#/core/query/joinReads'
import { Badge } from '#/core/ui/Badge'
import { buttonClasses } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { Loaded } from '#/core/ui/Loaded'
import { OldFigures } from '#/core/ui/OldFigures'
import { Skeleton } from '#/core/ui/Skeleton'
import { useToday } from '#/core/useToday'
import { countTill, type TillRecords } from './cash/countTill'
import { paidByBranch, waitingExpensesQuery } from './cash/waitingExpenses'
import { waitingSalesQuery } from './cash/waitingSales'
import type { SecondCashDraft } from './secondCash'
import { isTillShort, TillCount } from './TillCount'
import { otherDaysCashQuery, useCashLedger, useCashLedgerLive } from './useCashLedger'
import { type OpenShift, useOpenShift } from './useOpenShift'

type CountCashCardProps = {
  branchId?: string | null
  /** The amounts of a sale that is being entered and not saved yet. */
  draft?: SecondCashDraft
  date?: DayKey
  showDetails?: boolean
  className?: string
}

/** How much second cash the branch should hold now, to be compared with the till. */
export function CountCashCard({ branchId, draft, date, showDetails = true, className }: CountCashCardProps) {
  const today = useToday()
  const day = date ?? today
  const isOnline = useOnlineStatus()
  useCashLedgerLive()
  const booked = useCashLedger({ branchId, from: day, to: day }, Boolean(branchId))
  const otherDays = useQuery({ ...otherDaysCashQuery(branchId ?? '', day), enabled: Boolean(branchId) })
  const waitingSales = useQuery(waitingSalesQuery)
  const { data: waitingExpenses = [] } = useQuery(waitingExpensesQuery)
  const openShift = useOpenShift(branchId)
  const cash = joinReads({ booked, otherDays, waitingSales })
  if (!branchId) return null
  return (
    <Card className={classes('grid gap-2 border-primary/30 has-data-negative:border-destructive/40', className)}>
      <h2>Kassani sanang</h2>
      <OldFigures heads={['cash_ledger']} />
      <Loaded
        // Without a network it has not failed but waits: another try would not help.
        query={{ ...cash, isError: cash.isError && isOnline }}
        failedTitle="Kassa qoldig‘ini o‘qib bo‘lmadi"
        waiting={isOnline ? <Skeleton className="h-29" /> : <p className="text-ink-2">Kassadagi pul internet qaytganda ko‘rinadi.</p>}
      >
        {(read) => (
          <CountedCash
            day={day}
            booked={read.booked}
            otherDays={read.otherDays}
            sales={read.waitingSales.filter(({ row }) => row.branch_id === branchId)}
            expenses={paidByBranch(waitingExpenses, branchId)}
            draft={draft}
            openShift={openShift}
          />
        )}
      </Loaded>
      {showDetails && (
        <Link
          to={`/daily-report?${new URLSearchParams({ date: day, branch: branchId })}`}
          className={buttonClasses({ variant: 'outline', size: 'small' }, 'justify-self-start')}
        >
          Batafsil
          <ArrowRight aria-hidden />
        </Link>
      )}
    </Card>
  )
}

function CountedCash({ openShift, ...records }: TillRecords & { openShift?: OpenShift }) {
  const isToday = records.day === useToday()
  const { till, balance, surplus, income, outgo, handedOver, active, hasUnsentSale } = countTill(records)
  const isOpen = openShift !== undefined && openShift.since <= records.day
  // The sale that is being entered brings them.
  const missingTakings = isOpen && active ? undefined : openShift
  return (
    <>
      <p data-negative={isTillShort(till, missingTakings) || undefined}>
        <TillCount till={till} day={records.day} balance={balance} openShift={missingTakings} />
      </p>
      {active && (
        <Badge tone="gold" className="justify-self-start">
          Kiritilayotgan savdo bilan (hali saqlanmagan)
        </Badge>
      )}
      {hasUnsentSale && (
        <Badge tone="warning" className="justify-self-start">
          Yuborilmagan savdo bilan
        </Badge>
      )}
      {records.expenses.length > 0 && (
        <Badge tone="warning" className="justify-self-start">
          Yuborilmagan xarajat bilan
        </Badge>
      )}
      {isOpen && openShift.soldOnCredit > 0 && (
        <p className="text-ink-2 text-sm">
          Oxirgi savdodan beri nasiyaga {fmtSom(openShift.soldOnCredit)} berilgan: uni ham "Ikkinchi kassa" savdosiga qo‘shib yozing, chunki
          u chiqimda turibdi.
        </p>
      )}
      {surplus !== 0 && (
        <p>
          Shundan ortiqcha summa: <span className="amount font-semibold">{fmtSom(surplus)}</span>
          <span className="block text-ink-3 text-sm">qoldiq ichida, lekin inkassatsiya qilinmaydi</span>
        </p>
      )}
      <p className="text-ink-2">
        {isToday ? 'Bugun' : 'Shu kuni'}: kirim <span className="amount">{fmtSom(income)}</span> · chiqim{' '}
        <span className="amount">{fmtSom(outgo)}</span>
        {handedOver > 0 && (
          <>
            {' '}
            · topshirildi <span className="amount">{fmtSom(handedOver)}</span>
          </>
        )}
      </p>
      <p className="text-ink-3 text-sm">Bu summa tizim tomonidan avtomatik hisoblanadi — qo‘lda o‘zgartirilmaydi.</p>
    </>
  )
}
