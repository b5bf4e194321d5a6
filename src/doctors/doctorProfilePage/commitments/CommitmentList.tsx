import { ChevronDown, Pencil, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { formatDateDmy } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { Badge, type Tone } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { EmptyState } from '#/core/ui/EmptyState'
import { Figure } from '#/core/ui/Figure'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { ShowMoreButton } from '#/core/ui/ShowMoreButton'
import { useRenderLimit } from '#/core/ui/useRenderLimit'
import { COMMITMENT_STATUS_LABELS, type CommitmentStatus } from '../doctorBonus'
import { type CommitmentView, paymentDay } from '../profileFigures'
import { CommitmentAmounts } from './CommitmentAmounts'

const TONES: Record<CommitmentStatus, Tone> = { open: 'primary', partial: 'warning', paid: 'success' }
const CARDS_AT_FIRST = 20

type CommitmentActions = {
  onPay: (commitment: CommitmentView) => void
  /** Only the director corrects and deletes. */
  onEdit?: (commitment: CommitmentView) => void
  onDelete?: (commitment: CommitmentView) => void
}
type CommitmentListProps = CommitmentActions & { commitments: readonly CommitmentView[]; onAdd: () => void }

/** The bonuses that were promised in the period. */
export function CommitmentList({ commitments, onAdd, ...actions }: CommitmentListProps) {
  const [openId, setOpenId] = useState<string>()
  const { visible, remaining, showMore } = useRenderLimit(commitments, CARDS_AT_FIRST)
  return (
    <div className="grid gap-3">
      <Button variant="quiet" onClick={onAdd}>
        Mahsulotsiz bonus tayinlash
      </Button>
      {commitments.length === 0 && (
        <Card>
          <EmptyState title="Tanlangan oraliqda tayinlangan bonus yo'q" />
        </Card>
      )}
      <ul className="grid items-start gap-3 md:grid-cols-2">
        {visible.map((commitment) => (
          <CommitmentCard
            key={commitment.id}
            {...actions}
            commitment={commitment}
            isOpen={openId === commitment.id}
            onToggle={() => setOpenId(openId === commitment.id ? undefined : commitment.id)}
          />
        ))}
      </ul>
      <ShowMoreButton remaining={remaining} onClick={showMore} step={CARDS_AT_FIRST} />
    </div>
  )
}

type CommitmentCardProps = CommitmentActions & { commitment: CommitmentView; isOpen: boolean; onToggle: () => void }

function CommitmentCard({ commitment, isOpen, onToggle, onPay, onEdit, onDelete }: CommitmentCardProps) {
  const { amount, transaction_date, izoh, payments, remaining, pct, status } = commitment
  const hasPayments = payments.length > 0
  return (
    <li className="card grid grid-cols-1 gap-3">
      <div className="flex items-start gap-3">
        <div className="min-w-0 flex-1">
          <Figure value={Math.round(amount)} />
          <p className="flex flex-wrap items-center gap-x-2">
            {formatDateDmy(transaction_date)}
            <Badge tone={TONES[status]}>{COMMITMENT_STATUS_LABELS[status]}</Badge>
          </p>
          {izoh && <p className="text-ink-3 text-sm wrap-anywhere">{izoh}</p>}
        </div>
        <div className="-my-2 -mr-3 flex">
          {onEdit && (
            <Button
              variant="link"
              size="icon"
              title="Tahrirlash"
              aria-label="Tahrirlash"
              className="text-ink-3"
              onClick={() => onEdit(commitment)}
            >
              <Pencil aria-hidden />
            </Button>
          )}
          {onDelete && (
            <Button
              variant="link"
              size="icon"
              disabled={hasPayments}
              title={hasPayments ? "Avval to'lovlarni o'chiring" : "O'chirish"}
              aria-label="O'chirish"
              className="text-destructive"
              onClick={() => onDelete(commitment)}
            >
              <Trash2 aria-hidden />
            </Button>
          )}
        </div>
      </div>
      <CommitmentAmounts commitment={commitment} />
      <ProgressBar percent={pct} color={status === 'paid' ? 'success' : 'primary'} />
      <div className="flex gap-2 *:flex-1">
        <Button size="small" disabled={remaining <= 0} onClick={() => onPay(commitment)}>
          {remaining <= 0 ? COMMITMENT_STATUS_LABELS.paid : "To'lash"}
        </Button>
        <Button variant="outline" size="small" aria-expanded={isOpen} onClick={onToggle}>
          To'lovlar ({payments.length})
          <ChevronDown aria-hidden className={classes('transition-transform', isOpen && 'rotate-180')} />
        </Button>
      </div>
      {isOpen && (
        <ul className="border-t pt-2">
          {!hasPayments && <li className="text-ink-3 text-sm">Hali to'lov qilinmagan</li>}
          {payments.map((payment) => (
            <li key={payment.id} className="flex justify-between gap-3 py-1.5">
              <span className="text-ink-2">{formatDateDmy(paymentDay(payment))}</span>
              <span className="amount font-semibold">{fmtSom(payment.amount)}</span>
            </li>
          ))}
        </ul>
      )}
    </li>
  )
}
