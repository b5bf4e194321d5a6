import { useQuery } from '@tanstack/react-query'
import { ArrowRight } from 'lucide-react'
import { Link } from 'react-router'
import { type DayKey, todayYmd } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { isPathOpen } from '#/core/openPaths'
import { Badge } from '#/core/ui/Badge'
import { buttonClasses } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { FailedState } from '#/core/ui/FailedState'
import { Skeleton } from '#/core/ui/Skeleton'
import { findWaitingSale, waitingMovements, waitingSalesQuery } from './cash/waitingSales'
import { countCash, type SecondCashDraft } from './secondCash'
import { useCashLedger, useCashLedgerLive } from './useCashLedger'

type CountCashCardProps = {
  branchId?: string | null
  /** The amounts of a sale that is being entered and not saved yet. */
  draft?: SecondCashDraft
  date?: DayKey
  showDetails?: boolean
  className?: string
}

/** How much second cash the branch should hold for a day, to be compared with the till. */
export function CountCashCard({ branchId, draft, date = todayYmd(), showDetails = true, className }: CountCashCardProps) {
  useCashLedgerLive()
  const ledger = useCashLedger({ branchId, from: date, to: date }, Boolean(branchId))
  const { data: waitingSales = [] } = useQuery(waitingSalesQuery)
  if (!branchId) return null

  if (ledger.isError && !ledger.data) {
    return (
      <Card className={className}>
        <h2>Kassani sanang</h2>
        <FailedState title="Kassa qoldig‘ini o‘qib bo‘lmadi" onRetry={() => void ledger.refetch()} busy={ledger.isFetching} />
      </Card>
    )
  }
  const booked = ledger.data ?? []
  const waitingSale = findWaitingSale(waitingSales, branchId, date)
  const notBooked = waitingSale ? waitingMovements(waitingSale, booked) : []
  // A sale that is being saved stands in both the form and the outbox, and a day takes only one.
  const { balance, surplus, income, outgo, active } = countCash([...booked, ...notBooked], waitingSale ? undefined : draft)
  const isNegative = balance < 0
  return (
    <Card className={classes('grid gap-2', isNegative ? 'border-destructive/40' : 'border-primary/30', className)}>
      <h2>Kassani sanang</h2>
      <p className="text-ink-2">
        Sizda{' '}
        {ledger.data ? (
          <strong className={classes('amount text-3xl', isNegative ? 'text-destructive' : 'text-primary')}>
            {isNegative && '-'}
            {fmtSom(Math.abs(balance))}
          </strong>
        ) : (
          <Skeleton className="inline-block h-8.5 w-40 align-bottom" />
        )}{' '}
        qoldi
      </p>
      {active && (
        <Badge tone="gold" className="justify-self-start">
          Kiritilayotgan savdo bilan (hali saqlanmagan)
        </Badge>
      )}
      {notBooked.length > 0 && (
        <Badge tone="warning" className="justify-self-start">
          Yuborilmagan savdo bilan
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
      {showDetails && isPathOpen('/daily-report') && (
        <Link to="/daily-report" className={buttonClasses({ variant: 'quiet', size: 'small' }, 'justify-self-start')}>
          Batafsil
          <ArrowRight aria-hidden />
        </Link>
      )}
    </Card>
  )
}
