import { Field } from '#/core/ui/form/Field'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { SALE_FIELDS } from '../saleFields'
import type { SaleAmounts } from './saleForm'

type SaleAmountFieldsProps = { amounts: SaleAmounts; error?: string; onChange: (amounts: SaleAmounts) => void }

/** The counted cash first and large, the other channels in pairs below it. */
export function SaleAmountFields({ amounts, error, onChange }: SaleAmountFieldsProps) {
  return (
    <div className="grid grid-cols-2 items-end gap-x-3 gap-y-4">
      {SALE_FIELDS.map(({ column, entryKey, entryLabel }) => {
        const isCountedCash = column === 'naxt'
        return (
          <Field
            key={column}
            label={<span className="leading-tight">{entryLabel}</span>}
            error={isCountedCash && error}
            className={isCountedCash ? 'col-span-2' : undefined}
          >
            <MoneyInput
              value={amounts[entryKey]}
              onChange={(text) => onChange({ ...amounts, [entryKey]: text })}
              end={isCountedCash && "so'm"}
              className={isCountedCash ? 'h-14 font-semibold text-xl' : 'font-semibold'}
            />
          </Field>
        )
      })}
    </div>
  )
}
