import { queryOptions, useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { backendClient } from '#/core/backend/client'
import { type DayKey, isValidIsoDate, todayYmd } from '#/core/days'
import { fmtSom, formatUz } from '#/core/numberFormat'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { DialogFooter } from '#/core/ui/Dialog'
import { EmptyState } from '#/core/ui/EmptyState'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Picker } from '#/core/ui/form/Picker'
import { Loaded } from '#/core/ui/Loaded'
import { notify } from '#/core/ui/toast'
import { TillWarning } from '#/sales/TillWarning'
import { DayField } from '../../entry/DayField'
import { EntryDialog, EntryFields, EntryFooter } from '../../entry/EntryDialog'
import type { EntryState } from '../../entry/useEntry'
import { payDoctorBonus } from '../doctorBonus'
import { productProgress } from '../profileFigures'
import type { DoctorBonusPayment, DoctorProduct } from '../profileQuery'
import { printDoctorBonusReceipt } from './printDoctorBonusReceipt'
import { nearestAmounts, payableAmount, typeAmount, typeQuantity } from './productBonus'
import { Summary } from './Summary'
import { usePaymentEntry } from './usePaymentEntry'

type PaidProduct = Pick<DoctorProduct, 'id' | 'product_name' | 'bonus_per_unit' | 'target_quantity'>

const payableProductsQuery = (doctorId: string) =>
  queryOptions({
    queryKey: ['doctorPayableProducts', doctorId],
    queryFn: async (): Promise<PaidProduct[]> => {
      const products = backendClient
        .from('doctor_products')
        .select('id, product_name, bonus_per_unit, target_quantity')
        .eq('doctor_id', doctorId)
      return (await products.eq('is_active', true).order('product_name').throwOnError()).data
    },
    staleTime: 0,
    gcTime: 0,
  })

type Payment = { productName: string; rate: number; quantity: number; amount: number; note: string; day: DayKey; payerId: string }

type PayDoctorBonusDialogProps = {
  open: boolean
  onClose: () => void
  doctorId: string
  doctorName: string
  branchId: string
  branchName: string | null
  /** All that he got, as it stands now. */
  payments: readonly DoctorBonusPayment[]
  onPaid: () => void
}

/** Pays a doctor for units of one of his products. */
export function PayDoctorBonusDialog(props: PayDoctorBonusDialogProps) {
  const { open, onClose, doctorId, doctorName, branchId, branchName, payments, onPaid } = props
  const { save, state } = usePaymentEntry({
    form: `doctor_bonus_${doctorId}`,
    pay: ({ productName, rate, quantity, amount, note, day, payerId }: Payment, attempt) => {
      const bonus = { doctorId, branchId, doctorName, productName, quantity, bonusPerUnit: rate, amount }
      return payDoctorBonus({ ...bonus, izoh: note, transactionDate: day, paidByUserId: payerId }, attempt)
    },
    tell: async ({ productName, rate, quantity, amount, note, day }) => {
      notify.success(`${fmtSom(amount)} to'landi va xarajatga yozildi`)
      const receipt = { branchName: branchName || '—', doctorName, productName, quantity, bonusPerUnit: rate, amount }
      // The money is paid, printed or not.
      await printDoctorBonusReceipt({ ...receipt, date: day, izoh: note }).catch((error) =>
        console.error('[doctor-bonus] receipt print failed:', error),
      )
    },
    onClose,
    onPaid,
  })
  return (
    <EntryDialog open={open} title="Bonus to'lash" state={state}>
      <ProductChoice doctorId={doctorId} branchId={branchId} payments={payments} state={state} onPay={save} />
    </EntryDialog>
  )
}

type PaymentFormProps = {
  branchId: string
  payments: readonly DoctorBonusPayment[]
  state: EntryState
  onPay: (payment: Payment) => unknown
}

function ProductChoice({ doctorId, ...form }: PaymentFormProps & { doctorId: string }) {
  const products = useQuery(payableProductsQuery(doctorId))
  return (
    <Loaded query={products} failedTitle="Mahsulotlar yuklanmadi">
      {(found) =>
        found.length > 0 ? (
          <PaymentForm {...form} products={found} />
        ) : (
          <>
            <EmptyState title={'Bu shifokorga mahsulot tayinlanmagan. Avval "Maqsadlar" bo\'limidan qo\'shing.'} />
            <DialogFooter>
              <Button variant="outline" onClick={form.state.leave}>
                Bekor qilish
              </Button>
              <Button disabled>To'lash</Button>
            </DialogFooter>
          </>
        )
      }
    </Loaded>
  )
}

const nothingTyped = { quantity: '', amount: '' }

function PaymentForm({ products, branchId, payments, state, onPay }: PaymentFormProps & { products: readonly PaidProduct[] }) {
  const { user } = useAuth()
  const [productId, setProductId] = useState('')
  const [amounts, setAmounts] = useState(nothingTyped)
  const [day, setDay] = useState<DayKey | ''>(todayYmd)
  const [note, setNote] = useState('')
  const product = products.find(({ id }) => id === productId)
  const rate = product?.bonus_per_unit ?? 0
  const amount = payableAmount(amounts, rate)
  const nearest = nearestAmounts(amounts, rate)
  // The page behind counts only a period: what was paid last month would be paid again.
  const progress = product && productProgress(product, payments, products)

  function pay() {
    if (!product) return notify.error('Mahsulot tanlanmagan')
    if (!user) return notify.error('Foydalanuvchi topilmadi')
    if (!isValidIsoDate(day)) return notify.error('Sana kiritilishi shart')
    if (amount === 0) return notify.error("Qiymatlar to'g'ri bo'lishi kerak")
    onPay({ productName: product.product_name, rate, quantity: Number(amounts.quantity), amount, note, day, payerId: user.id })
  }

  return (
    <>
      <EntryFields state={state}>
        <Field
          label="Mahsulot *"
          hint={progress && `Shu paytgacha to'langan: ${formatUz(progress.sold)} / ${formatUz(progress.target)} dona`}
        >
          <Picker
            placeholder="Mahsulotni tanlang..."
            searchPlaceholder="Qidirish..."
            empty="Topilmadi"
            value={productId}
            onChange={(chosen) => {
              setProductId(chosen)
              setAmounts(nothingTyped)
            }}
            options={products.map(({ id, product_name, bonus_per_unit }) => ({
              value: id,
              label: product_name,
              detail: `${fmtSom(bonus_per_unit)}/dona`,
              chosenLabel: `${product_name} · ${fmtSom(bonus_per_unit)}/dona`,
            }))}
          />
        </Field>
        <div className="grid grid-cols-[2fr_3fr] gap-3">
          <Field label="Miqdor (dona)">
            <MoneyInput
              disabled={!product}
              value={amounts.quantity}
              onChange={(text) => setAmounts(typeQuantity(text, rate, amounts))}
              className="h-14 font-bold text-xl"
            />
          </Field>
          <Field label="Bonus summasi">
            <MoneyInput
              disabled={!product}
              value={amounts.amount}
              onChange={(text) => setAmounts(typeAmount(text, rate, amounts))}
              aria-invalid={nearest !== undefined || undefined}
              className="h-14 font-bold text-xl"
            />
          </Field>
        </div>
        {nearest && (
          <p role="alert" className="font-medium text-destructive text-sm">
            Bonus summasi {fmtSom(rate)} ga butun bo'linishi kerak. Eng yaqin: {fmtSom(nearest[0])} yoki {fmtSom(nearest[1])}.
          </p>
        )}
        <DayField label="Sana *" hint="Bugun yoki o'tgan sana — barcha hisoblar shu sana asosida" value={day} onChange={setDay} />
        <Field label="Izoh">
          <Input placeholder="ixtiyoriy" value={note} onChange={(event) => setNote(event.target.value)} />
        </Field>
      </EntryFields>
      <Summary
        lines={[{ label: 'Hisob:', value: `${amounts.quantity || 0} × ${fmtSom(rate)}` }]}
        label="To'lanadigan bonus:"
        amount={isValidIsoDate(day) ? amount : 0}
        note={'Xarajatga "Doctor Bonus" turi bilan yoziladi · ombor va savdoga ta\'sir qilmaydi'}
      />
      <TillWarning branchId={branchId} amount={amount} />
      <EntryFooter
        state={state}
        isPlain
        label="To'lash"
        busyLabel="To'lanmoqda..."
        disabled={amount === 0 || !isValidIsoDate(day)}
        onSave={pay}
        payments={payments}
      />
    </>
  )
}
