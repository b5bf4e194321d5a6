import { useQuery } from '@tanstack/react-query'
import { Banknote, HandCoins, Wallet } from 'lucide-react'
import { toAmount } from '#/core/money'
import { joinReads } from '#/core/query/joinReads'
import { useTashkentToday } from '#/core/useToday'
import { EarlierWages } from '#/payroll/EarlierWages'
import { showAmount, showSom } from './hiddenSums'
import { MoneyTile } from './MoneyTile'
import { loanFigures, salaryPeriodText, takeHomeFigures, unpaidWages } from './ownFigures'
import { ownCyclesQuery, ownLoansQuery, ownPaymentsQuery, ownProfileQuery } from './ownQueries'
import { LOANS_ANCHOR, PAYMENTS_ANCHOR } from './sections'

/** What somebody earns, what he owes, and what is left of it. */
export function OwnMoney({ userId, hidden }: { userId: string; hidden: boolean }) {
  const today = useTashkentToday()
  const profile = useQuery(ownProfileQuery(userId))
  const loans = useQuery(ownLoansQuery(userId))
  const payments = useQuery(ownPaymentsQuery(userId))
  const cycles = useQuery(ownCyclesQuery(userId))
  const rest = joinReads({ profile, loans, cycles })

  const base = profile.data === undefined ? undefined : toAmount(profile.data?.baza_maosh)
  const debt = loans.data && loanFigures(loans.data)
  const unpaid = unpaidWages(cycles.data ?? [], today)
  const takeHome = rest.data && base !== undefined && debt ? takeHomeFigures(base, debt.remaining, unpaid.running) : undefined
  const hasPeriods = cycles.data !== undefined || cycles.isError
  const period = { cycles: cycles.data ?? [], payments: payments.data ?? [], today }
  return (
    <div className="grid gap-2 sm:grid-cols-2 sm:gap-3 lg:grid-cols-3">
      <MoneyTile
        icon={Wallet}
        label="Mening oyligim"
        tone="primary"
        value={base}
        hidden={hidden}
        sub={hasPeriods ? salaryPeriodText(period, (amount) => showAmount(amount, hidden)) : undefined}
        target={period.payments.length > 0 ? PAYMENTS_ANCHOR : undefined}
        onRetry={profile.isError ? () => void profile.refetch() : undefined}
      />
      <MoneyTile
        icon={HandCoins}
        label="Mening qarzim"
        tone="destructive"
        value={debt?.remaining}
        hidden={hidden}
        progress={debt?.percent}
        sub={debt && (debt.percent === undefined ? "Qarz yo'q" : `${Math.round(debt.percent)}% to'langan`)}
        target={LOANS_ANCHOR}
        onRetry={loans.isError ? () => void loans.refetch() : undefined}
      />
      <MoneyTile
        icon={Banknote}
        label="Qo'lga olaman"
        tone="success"
        value={takeHome?.takeHome}
        hidden={hidden}
        progress={takeHome?.percent}
        sub={`Taxminiy: oylik${unpaid.hasAdvance ? ' − avans' : ''} − qarz`}
        wide
        onRetry={rest.isError ? rest.refetch : undefined}
      />
      <EarlierWages amount={unpaid.earlier} shown={showSom(unpaid.earlier, hidden)} className="sm:col-span-full" />
    </div>
  )
}
