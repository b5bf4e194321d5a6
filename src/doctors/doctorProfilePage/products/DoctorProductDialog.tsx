import { useState } from 'react'
import { todayYmd } from '#/core/days'
import { toAmount } from '#/core/money'
import { formatUz } from '#/core/numberFormat'
import { AmountRow } from '#/core/ui/Amount'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { notify } from '#/core/ui/toast'
import { useLastShown } from '#/core/ui/useLastShown'
import { DayField } from '../../entry/DayField'
import { EntryDialog, EntryFields, EntryFooter } from '../../entry/EntryDialog'
import { type EntryState, useEntry } from '../../entry/useEntry'
import type { DoctorProduct } from '../profileQuery'
import { checkProduct, type ProductEntry, updateDoctorProduct } from './doctorProducts'

type DoctorProductDialogProps = {
  open: boolean
  onClose: () => void
  doctorId: string
  initial: DoctorProduct | undefined
  onSaved: () => void
}

/** Corrects a product of a doctor. */
export function DoctorProductDialog({ open, onClose, doctorId, initial, onSaved }: DoctorProductDialogProps) {
  const product = useLastShown(initial)
  const { save, state } = useEntry({
    form: 'doctor_product_edit',
    write: ({ seen, ...entry }: ProductEntry & { seen: DoctorProduct }) => updateDoctorProduct(seen, doctorId, entry),
    onStored: () => notify.success('Mahsulot yangilandi'),
    onChanged: onSaved,
    onClose,
    failure: 'Xatolik',
  })
  return (
    <EntryDialog open={open} title="Mahsulotni tahrirlash" state={state}>
      {product && <ProductForm key={product.id} product={product} state={state} onSave={(entry) => save({ seen: product, ...entry })} />}
    </EntryDialog>
  )
}

type ProductFormProps = { product: DoctorProduct; state: EntryState; onSave: (entry: ProductEntry) => unknown }

function ProductForm({ product, state, onSave }: ProductFormProps) {
  const [entry, setEntry] = useState<ProductEntry>(() => ({
    product_name: product.product_name,
    bonus_per_unit: String(product.bonus_per_unit),
    target_quantity: String(product.target_quantity || 1),
    day: product.transaction_date || todayYmd(),
  }))
  const change = (values: Partial<ProductEntry>) => setEntry((current) => ({ ...current, ...values }))
  const [bonus, quantity] = [toAmount(entry.bonus_per_unit), toAmount(entry.target_quantity)]

  function submit() {
    const mistake = checkProduct(entry)
    if (mistake) return notify.error(mistake)
    onSave(entry)
  }

  return (
    <>
      <EntryFields state={state}>
        <Field label="Mahsulot nomi *">
          <Input
            placeholder="Masalan: Paratsetamol"
            value={entry.product_name}
            onChange={(event) => change({ product_name: event.target.value })}
          />
        </Field>
        <Field label="1 dona uchun bonus (so'm) *" hint="Har bir sotilgan dona uchun beriladigan bonus">
          <MoneyInput value={entry.bonus_per_unit} onChange={(bonus_per_unit) => change({ bonus_per_unit })} />
        </Field>
        <Field label="Soni *" hint="Nechta dona uchun bonus beriladi">
          <MoneyInput value={entry.target_quantity} onChange={(target_quantity) => change({ target_quantity })} />
        </Field>
        <dl className="card">
          <div className="flex flex-wrap justify-between gap-x-4 pb-2.5">
            <dt className="text-ink-3">Hisob:</dt>
            <dd className="amount ml-auto">
              {formatUz(quantity)} × {formatUz(bonus)} so'm
            </dd>
          </div>
          <AmountRow label="Jami bonus:" value={quantity * bonus} unit="so'm" total />
        </dl>
        <DayField
          label="Tayinlash sanasi *"
          hint="Hisob-kitoblar shu sana asosida bo'ladi (created_at emas)"
          value={entry.day}
          onChange={(day) => change({ day })}
        />
      </EntryFields>
      <EntryFooter state={state} isPlain label="Saqlash" busyLabel="Saqlanmoqda..." onSave={submit} />
    </>
  )
}
