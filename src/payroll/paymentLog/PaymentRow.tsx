import { formatDateDmy } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { tashkentTime } from '#/core/tashkent'
import { Badge } from '#/core/ui/Badge'
import { RowActions } from '#/core/ui/RowActions'
import { describePeriod, nameSource, type SalaryLogRow } from './paymentLog'

type PaymentRowProps = {
  row: SalaryLogRow
  position: number
  /** In a list of everybody: whom, and for which cycle. */
  withEmployee?: boolean
  onEdit?: (row: SalaryLogRow) => void
  onDelete?: (row: SalaryLogRow) => void
}

export function PaymentRow({ row, position, withEmployee, onEdit, onDelete }: PaymentRowProps) {
  return (
    <li
      className="grid animate-fade-in content-start gap-1 border-t py-3"
      style={{ animationDelay: `${Math.min(position, 12) * 25}ms`, animationFillMode: 'backwards' }}
    >
      <div className="flex items-start justify-between gap-3">
        <div className="min-w-0">
          {withEmployee && <p className="font-semibold wrap-anywhere">{row.ism}</p>}
          <p className="text-ink-2 text-sm">
            {formatDateDmy(row.pay_date)} · {tashkentTime(row.created_at)}
          </p>
        </div>
        <div className="grid shrink-0 justify-items-end gap-1">
          <span className="amount font-bold">{formatUz(row.jami_maosh)}</span>
          <Badge tone={row.payment_type === 'avans' ? 'warning' : 'success'}>
            {row.payment_type === 'avans' ? 'Avans' : 'Oylik'}
            {row.days_count ? ` · ${row.days_count} kun` : ''}
          </Badge>
        </div>
      </div>
      <div className="text-ink-3 text-sm wrap-anywhere">
        {withEmployee && <p>{describePeriod(row)}</p>}
        <p>
          {row.paid_by_name || '—'} · {nameSource(row)}
        </p>
        {row.loan_deduction > 0 && (
          <p className="text-warning">
            Qarzdan ushlandi: −{formatUz(row.loan_deduction)} (qo'lga {formatUz(row.paid_amount)})
          </p>
        )}
      </div>
      {onEdit && onDelete && (
        <RowActions
          className="mt-1 gap-2"
          actions={[
            { label: 'Tahrirlash', onClick: () => onEdit(row) },
            { label: "O'chirish", onClick: () => onDelete(row), destructive: true },
          ]}
        />
      )}
    </li>
  )
}
