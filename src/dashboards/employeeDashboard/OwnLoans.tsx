import { useQuery } from '@tanstack/react-query'
import { HandCoins } from 'lucide-react'
import { formatDateDmy } from '#/core/days'
import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { Figure } from '#/core/ui/Figure'
import { Loaded } from '#/core/ui/Loaded'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { Records } from '#/core/ui/Records'
import { Skeleton } from '#/core/ui/Skeleton'
import { showSom } from './hiddenSums'
import { loanFigures, loanState } from './ownFigures'
import { type OwnLoan, ownLoansQuery } from './ownQueries'
import { SectionTitle } from './SectionTitle'
import { LOANS_ANCHOR } from './sections'

export function OwnLoans({ userId, hidden }: { userId: string; hidden: boolean }) {
  const loans = useQuery(ownLoansQuery(userId))
  return (
    <section className="grid gap-3">
      <SectionTitle id={LOANS_ANCHOR} icon={HandCoins} tone="destructive">
        Mening qarzlarim
      </SectionTitle>
      <Card className="overflow-clip p-0">
        <Loaded query={loans} waiting={<LoansSkeleton />}>
          {(rows) => <LoanSums loans={rows} hidden={hidden} />}
        </Loaded>
      </Card>
    </section>
  )
}

/** As high as the sums and one loan. */
function LoansSkeleton() {
  return (
    <div role="status" aria-label="Yuklanmoqda" className="grid gap-3 p-4">
      <Skeleton className="h-11 w-48" />
      <Skeleton className="h-8" />
      <Skeleton className="h-14" />
      <Skeleton className="mt-4 h-27" />
    </div>
  )
}

function LoanSums({ loans, hidden }: { loans: OwnLoan[]; hidden: boolean }) {
  const { borrowed, remaining, repaid, percent } = loanFigures(loans)
  return (
    <>
      <div className="grid gap-3 p-4">
        <div>
          <p className="text-ink-3 text-sm">Jami qarz summasi</p>
          <Figure value={showSom(borrowed, hidden)} />
        </div>
        {percent !== undefined && (
          <div>
            <p className="mb-1.5 flex justify-between text-sm">
              <span className="text-ink-3">To'langan qism</span>
              <span className="font-semibold">{Math.round(percent)}%</span>
            </p>
            <ProgressBar percent={percent} color="success" />
          </div>
        )}
        <dl className="grid grid-cols-2 gap-2">
          {[
            { label: 'Qolgan qarz', value: remaining, ink: remaining > 0 ? 'text-destructive' : '' },
            { label: "To'langan", value: repaid, ink: repaid > 0 ? 'text-success' : '' },
          ].map(({ label, value, ink }) => (
            <div key={label} className="min-w-0 rounded-field bg-page px-3 py-2">
              <dt className="text-ink-3 text-xs">{label}</dt>
              <dd>
                <Figure value={showSom(value, hidden)} size="row" className={ink} />
              </dd>
            </div>
          ))}
        </dl>
      </div>
      {loans.length > 0 && (
        <div className="border-t">
          <Records
            title="Tafsilotlar"
            rows={loans}
            first={10}
            card={(loan) => {
              const { label, tone } = loanState(loan)
              const date = formatDateDmy(new Date(loan.created_at))
              return (
                <div className="flex items-center justify-between gap-3">
                  <div className="min-w-0">
                    <p className="amount font-semibold">{showSom(loan.miqdor, hidden)}</p>
                    <p className="wrap-anywhere text-ink-3 text-sm">{loan.sabab ? `${date} • ${loan.sabab}` : date}</p>
                  </div>
                  <Badge tone={tone} className="shrink-0">
                    {label}
                  </Badge>
                </div>
              )
            }}
          />
        </div>
      )}
    </>
  )
}
