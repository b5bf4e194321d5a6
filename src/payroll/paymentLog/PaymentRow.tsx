/*
 * Draws one payment as a list item, in one of two forms. In a list of everybody the employee is
 * the heading and the period gets a line of its own; in a list of one employee the moment of the
 * payment is the heading. Edit and delete hand the whole row back to the parent.
 */
import { Pencil, Trash2 } from 'lucide-react'
import { formatDateDmy } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { tashkentTime } from '#/core/tashkent'
import { Badge } from '#/core/ui/Badge'
import { EntryRow } from '#/core/ui/EntryRow'
import { describePeriod, nameSource, type SalaryLogRow } from './paymentLog'

type PaymentRowProps = {
  row: SalaryLogRow
  /**
   * Place in its own list, which delays the fade-in by 25 ms a row. From the twelfth on the delay
   * stays at 300 ms, so long lists do not lag.
   */
  position: number
  /** In a list of everybody: whom, and for which cycle. */
  withEmployee?: boolean
  /**
   * The actions appear only if this and onDelete are both given.
   */
  onEdit?: (row: SalaryLogRow) => void
  onDelete?: (row: SalaryLogRow) => void
}

export function PaymentRow({ row, position, withEmployee, onEdit, onDelete }: PaymentRowProps) {
  const isAdvance = row.payment_type === 'avans'
  // The day is that of the payment but the time is that of created_at, so for a payment entered on
  // another day the two do not form one moment.
  const moment = `${formatDateDmy(row.pay_date)} · ${tashkentTime(row.created_at)}`
  // An empty name gets the dash as well as a null one.
  const payer = row.paid_by_name || '—'
  return (
    <li
      className="animate-fade-in border-t py-2.5"
      style={{ animationDelay: `${Math.min(position, 12) * 25}ms`, animationFillMode: 'backwards' }}
    >
      <EntryRow
        name={withEmployee ? row.ism : moment}
        amount={formatUz(row.jami_maosh)}
        detail={withEmployee ? `${moment} · ${payer}` : `${payer} · ${nameSource(row)}`}
        badge={
          <Badge tone={isAdvance ? 'warning' : 'success'}>
            {isAdvance ? 'Avans' : 'Oylik'}
            {row.days_count ? ` · ${row.days_count} kun` : ''}
          </Badge>
        }
        actions={
          onEdit &&
          onDelete && [
            { label: 'Tahrirlash', icon: Pencil, onClick: () => onEdit(row) },
            { label: "O'chirish", icon: Trash2, onClick: () => onDelete(row), destructive: true },
          ]
        }
      >
        {withEmployee && (
          <p>
            {describePeriod(row)} · {nameSource(row)}
          </p>
        )}
        {row.loan_deduction > 0 && (
          <p className="text-warning">
            Qarzdan ushlandi: −{formatUz(row.loan_deduction)} (qo'lga {formatUz(row.paid_amount)})
          </p>
        )}
      </EntryRow>
    </li>
  )
}
