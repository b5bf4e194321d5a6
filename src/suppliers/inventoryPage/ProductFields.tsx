import { formatUz } from '#/core/numberFormat'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { type ProductForm, productTotal } from './inventory'

type ProductFieldsProps = { value: ProductForm; onChange: (value: ProductForm) => void }

export function ProductFields({ value, onChange }: ProductFieldsProps) {
  const change = (part: Partial<ProductForm>) => onChange({ ...value, ...part })
  return (
    <>
      <Field label="Mahsulot nomi" required>
        <Input
          enterKeyHint="next"
          placeholder="Masalan: Aspirin 500mg"
          value={value.name}
          onChange={(event) => change({ name: event.target.value })}
        />
      </Field>
      <div className="grid grid-cols-2 gap-3">
        <Field label="Miqdor" required>
          <MoneyInput inputMode="decimal" value={value.quantity} onChange={(quantity) => change({ quantity })} />
        </Field>
        <Field label="Narx" required>
          <MoneyInput inputMode="decimal" value={value.price} onChange={(price) => change({ price })} />
        </Field>
      </div>
      {value.quantity && value.price && (
        <p>
          Jami: <b className="amount">{formatUz(productTotal(value))}</b>
        </p>
      )}
    </>
  )
}
