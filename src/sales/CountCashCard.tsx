import { useQuery } from '@tanstack/react-query'
import { ArrowRight } from 'lucide-react'
import { Link } from 'react-router'
import type { DayKey } from '#/core/days'
import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { isPathOpen } from '#/core/openPaths'
import { Badge } from '#/core/ui/Badge'
import { buttonClasses } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { Loaded } from '#/core/ui/Loaded'
import { Skeleton } from '#/core/ui/Skeleton'
import { useToday } from '#/core/useToday'
import { countsFor, expenseMovement, paidByBranch, type WaitingExpense, waitingExpensesQuery } from './cash/waitingExpenses'
import { findWaitingSale, type WaitingSale, waitingMovements, waitingSalesQuery } from './cash/waitingSales'
import { type CashLedgerEntry, countCash, type SecondCashDraft } from './secondCash'
import { tillQuery, useCashLedger, useCashLedgerLive } from './useCashLedger'

type CountCashCardProps = {
  branchId?: string | null
  /** The amounts of a sale that is being entered and not saved yet. */
  draft?: SecondCashDraft
  date?: DayKey
  showDetails?: boolean
  className?: string
}

/** How much second cash the branch should hold for a day, to be compared with the till. */
export function CountCashCard({ branchId, draft, date, showDetails = true, className }: CountCashCardProps) {
  const today = useToday()
  const day = date ?? today
  useCashLedgerLive()
  const ledger = useCashLedger({ branchId, from: day, to: day }, Boolean(branchId))
  const waitingSales = useQuery(waitingSalesQuery)
  const { data: waitingExpenses = [] } = useQuery(waitingExpensesQuery)
  const till = useQuery({ ...tillQuery(branchId ?? ''), enabled: Boolean(branchId) })
  if (!branchId) return null
  const states = { failedTitle: 'Kassa qoldig‘ini o‘qib bo‘lmadi', waiting: <Skeleton className="h-29" /> }
  return (
    <Card className={classes('grid gap-2 border-primary/30 has-data-negative:border-destructive/40', className)}>
      <h2>Kassani sanang</h2>
      <Loaded query={ledger} {...states}>
        {(booked) => (
          <Loaded query={waitingSales} {...states}>
            {(waiting) => (
              <CountedCash
                day={day}
                booked={booked}
                waiting={findWaitingSale(waiting, branchId, day)}
                expenses={paidByBranch(waitingExpenses, branchId)}
                draft={draft}
                till={till.data}
              />
            )}
          </Loaded>
        )}
      </Loaded>
      {showDetails && isPathOpen('/daily-report') && (
        <Link
          to={`/daily-report?${new URLSearchParams({ date: day, branch: branchId })}`}
          className={buttonClasses({ variant: 'quiet', size: 'small' }, 'justify-self-start')}
        >
          Batafsil
          <ArrowRight aria-hidden />
        </Link>
      )}
    </Card>
  )
}

/** `till` is what lies there of all days, as far as it is booked. */
type CountedCashProps = {
  day: DayKey
  booked: CashLedgerEntry[]
  waiting?: WaitingSale
  /** Paid by the branch, and not sent yet. */
  expenses: readonly WaitingExpense[]
  draft?: SecondCashDraft
  till?: number
}

function CountedCash({ day, booked, waiting, expenses, draft, till }: CountedCashProps) {
  const ofSale = waiting ? waitingMovements(waiting, booked) : []
  const isOfDay = countsFor(day, booked, waiting)
  const ofDay = expenses.filter(isOfDay).map(expenseMovement)
  const ofOtherDays = expenses.filter((expense) => !isOfDay(expense)).map(expenseMovement)
  // A sale that is being saved stands in the form too, and a day takes only one.
  const { balance, surplus, income, outgo, active } = countCash([...booked, ...ofSale, ...ofDay], waiting ? undefined : draft)
  const inTill = till === undefined ? balance : sumMoney([till, balance, -countCash(booked).balance, countCash(ofOtherDays).balance])
  const isNegative = balance < 0
  return (
    <>
      <p className="text-ink-2" data-negative={isNegative || undefined}>
        Sizda{' '}
        <strong className={classes('amount text-3xl', isNegative ? 'text-destructive' : 'text-primary')}>
          {isNegative && '-'}
          {fmtSom(Math.abs(balance))}
        </strong>{' '}
        qoldi
      </p>
      {inTill !== balance && (
        <p>
          Kassada jami: <strong className="amount">{fmtSom(inTill)}</strong>
        </p>
      )}
      {active && (
        <Badge tone="gold" className="justify-self-start">
          Kiritilayotgan savdo bilan (hali saqlanmagan)
        </Badge>
      )}
      {ofSale.length > 0 && (
        <Badge tone="warning" className="justify-self-start">
          Yuborilmagan savdo bilan
        </Badge>
      )}
      {expenses.length > 0 && (
        <Badge tone="warning" className="justify-self-start">
          Yuborilmagan xarajat bilan
        </Badge>
      )}
      {surplus !== 0 && (
        <p>
          Shundan ortiqcha summa: <span className="amount font-semibold">{fmtSom(surplus)}</span>
          <span className="block text-ink-3 text-sm">qoldiq ichida, lekin alohida inkassatsiya qilinadi</span>
        </p>
      )}
      <p className="text-ink-2">
        Bugun: kirim <span className="amount">{fmtSom(income)}</span> · chiqim <span className="amount">{fmtSom(outgo)}</span>
      </p>
      <p className="text-ink-3 text-sm">Bu summa tizim tomonidan avtomatik hisoblanadi — qo‘lda o‘zgartirilmaydi.</p>
    </>
  )
}
