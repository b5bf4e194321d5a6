import { useQueryClient } from '@tanstack/react-query'
import { CircleCheck, HandCoins, Plus, Wallet } from 'lucide-react'
import { useState } from 'react'
import { fmtSom } from '#/core/numberFormat'
import { refreshHeads } from '#/core/query/queryKeys'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { EmptyState } from '#/core/ui/EmptyState'
import { OldFigures } from '#/core/ui/OldFigures'
import { StatCard } from '#/core/ui/StatCard'
import { useToday } from '#/core/useToday'
import { DebtExportMenu } from '../loans/DebtExportMenu'
import { listDebtEvents, sumLoans } from '../loans/debtHistory'
import { DebtPeriodGroup } from './DebtPeriodGroup'
import { dealIntoGroups } from './debtGroups'
import type { MyLoan, MyRepayment } from './myDebtQueries'
import { TakeLoanDialog } from './TakeLoanDialog'

/** What stands below the title once everything has been read. */
export function MyDebts({ loans, repayments }: { loans: MyLoan[]; repayments: MyRepayment[] }) {
  const { profile } = useAuth()
  const cache = useQueryClient()
  const today = useToday()
  const [isTaking, setIsTaking] = useState(false)
  const sums = sumLoans(loans)
  const paid = Math.max(0, sums.paid)
  const events = listDebtEvents(loans, repayments)

  const listExportRows = () => [
    {
      employee: profile?.ism || '—',
      branch: '—',
      role: profile?.role || '—',
      totalDebt: sums.total,
      paid,
      remaining: sums.remaining,
      events: events.map(({ date, type, amount, note }) => ({ date, type, amount, note })),
    },
  ]
  return (
    <>
      <OldFigures />
      <div className="flex flex-wrap gap-2 *:flex-1 md:*:flex-none">
        <Button onClick={() => setIsTaking(true)}>
          <Plus aria-hidden /> Qarz olish
        </Button>
        {loans.length > 0 && <DebtExportMenu listRows={listExportRows} period="Barcha vaqt" />}
      </div>
      <div className="tiles md:tiles-3">
        <StatCard title="Umumiy qarz" value={fmtSom(sums.total)} icon={HandCoins} />
        <StatCard title="To'langan" value={fmtSom(paid)} icon={CircleCheck} color="success" />
        <StatCard
          title="Hozirgi qarzdorlik"
          value={fmtSom(sums.remaining)}
          icon={Wallet}
          color={sums.remaining > 0 ? 'destructive' : 'success'}
          isMain
        />
      </div>
      <section className="grid gap-2">
        <h2>Qarz tarixi</h2>
        {loans.length === 0 ? (
          <EmptyState title="Qarz mavjud emas" />
        ) : (
          dealIntoGroups(events, today).map(({ period, title, isOpen, lines }) => (
            <DebtPeriodGroup key={period} title={title} lines={lines} isOpenAtFirst={isOpen} />
          ))
        )}
      </section>
      <TakeLoanDialog open={isTaking} onOpenChange={setIsTaking} onCreated={() => void refreshHeads(cache, 'my-debts')} />
    </>
  )
}
