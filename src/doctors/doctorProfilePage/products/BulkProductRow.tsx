import { Trash2 } from 'lucide-react'
import type { FocusEvent } from 'react'
import { toAmount } from '#/core/money'
import { formatUz } from '#/core/numberFormat'
import { Button } from '#/core/ui/Button'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import type { ProductRow } from './doctorProducts'

type BulkProductRowProps = {
  row: ProductRow
  /** Only the first row carries the names of the columns. */
  isFirst: boolean
  onChange: (change: Partial<ProductRow>) => void
  onNameLeft: () => void
  onDelete: () => void
}

/** What is typed replaces what the form has filled in: "9000" after a known bonus of 12 000 was 120 009 000. */
const selectAll = (event: FocusEvent<HTMLInputElement>) => event.target.select()

export function BulkProductRow({ row, isFirst, onChange, onNameLeft, onDelete }: BulkProductRowProps) {
  const label = (text: string) => (isFirst ? text : <span className="sr-only">{text}</span>)
  return (
    <li className="grid gap-3 border-t py-3 first:border-t-0">
      <div className="flex items-end gap-1">
        <Field label={label('Nomi')} className="flex-1">
          <Input
            placeholder="Mahsulot nomi"
            autoComplete="off"
            value={row.product_name}
            onChange={(event) => onChange({ product_name: event.target.value })}
            onBlur={onNameLeft}
          />
        </Field>
        <Button variant="link" size="icon" title="O'chirish" aria-label="O'chirish" className="my-0.5 text-ink-3" onClick={onDelete}>
          <Trash2 aria-hidden />
        </Button>
      </div>
      <div className="grid grid-cols-[3fr_2fr] gap-3">
        <Field label={label("1 dona uchun bonus (so'm)")} hint={isFirst && 'Har bir sotilgan dona uchun beriladigan bonus'}>
          <MoneyInput value={row.bonus_per_unit} onChange={(bonus_per_unit) => onChange({ bonus_per_unit })} onFocus={selectAll} />
        </Field>
        <Field label={label('Soni')} hint={isFirst && 'Nechta dona uchun bonus beriladi'}>
          <MoneyInput value={row.target_quantity} onChange={(target_quantity) => onChange({ target_quantity })} onFocus={selectAll} />
        </Field>
      </div>
      <p className="flex justify-between gap-3 text-sm">
        <span className="text-ink-3">Jami bonus</span>
        <span className="amount font-semibold">{formatUz(toAmount(row.bonus_per_unit) * toAmount(row.target_quantity))}</span>
      </p>
    </li>
  )
}
