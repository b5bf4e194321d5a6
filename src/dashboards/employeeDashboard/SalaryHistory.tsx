import { useQuery } from '@tanstack/react-query'
import { formatDateDmy } from '#/core/days'
import { Badge } from '#/core/ui/Badge'
import { Records } from '#/core/ui/Records'
import type { Column } from '#/core/ui/recordColumns'
import { showSom } from './hiddenSums'
import { paymentPeriod } from './ownFigures'
import { type OwnPayment, ownCyclesQuery, ownPaymentsQuery } from './ownQueries'
import { SECTION_ANCHOR } from './SectionTitle'
import { PAYMENTS_ANCHOR } from './sections'

/** Nothing stands here before the first wages. */
export function SalaryHistory({ userId, hidden }: { userId: string; hidden: boolean }) {
  const payments = useQuery(ownPaymentsQuery(userId))
  const { data: cycles = [] } = useQuery(ownCyclesQuery(userId))
  if (payments.data ? payments.data.length === 0 : !payments.isError) return null

  const som = (amount: number) => showSom(amount, hidden)
  const columns: Column<OwnPayment>[] = [
    { label: 'Davr', value: (payment) => paymentPeriod(payment, cycles) },
    { label: 'Jami maosh', value: ({ jami_maosh }) => som(jami_maosh), amount: true },
    {
      label: 'Qarz uchun ushlangan',
      value: ({ loan_deduction }) => (loan_deduction > 0 ? <Badge tone="destructive">{som(loan_deduction)}</Badge> : '—'),
      amount: true,
    },
    { label: "Qo'lga berilgan", value: ({ paid_amount }) => som(paid_amount), amount: true, strong: true },
    { label: 'Sana', value: (payment) => formatDateDmy(new Date(payment.created_at)) },
  ]
  return (
    <div id={PAYMENTS_ANCHOR} className={SECTION_ANCHOR}>
      <Records
        title="Oylik to'lovlar tarixi"
        query={payments}
        columns={columns}
        card={(payment) => <PaymentCard payment={payment} period={paymentPeriod(payment, cycles)} som={som} />}
        first={12}
      />
    </div>
  )
}

type PaymentCardProps = { payment: OwnPayment; period: string; som: (amount: number) => string }

/** On phones, where three amounts do not fit side by side. */
function PaymentCard({ payment: { created_at, jami_maosh, loan_deduction, paid_amount }, period, som }: PaymentCardProps) {
  return (
    <>
      <p className="flex flex-wrap justify-between gap-x-3">
        <span className="font-semibold">{period}</span>
        <span className="text-ink-3 text-sm">{formatDateDmy(new Date(created_at))}</span>
      </p>
      <dl className="record-lines text-sm">
        <div>
          <dt>Jami maosh</dt>
          <dd>{som(jami_maosh)}</dd>
        </div>
        <div>
          <dt>Qarz uchun ushlangan</dt>
          <dd className={loan_deduction > 0 ? 'text-destructive' : undefined}>{som(loan_deduction)}</dd>
        </div>
        <div className="font-semibold">
          <dt>Qo'lga berilgan</dt>
          <dd>{som(paid_amount)}</dd>
        </div>
      </dl>
    </>
  )
}
