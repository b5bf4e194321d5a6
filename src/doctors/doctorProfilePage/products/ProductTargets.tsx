import { Pencil, Plus, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { formatDateDmy } from '#/core/days'
import { fmtSom, formatUz } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { RowActions } from '#/core/ui/RowActions'
import { notify } from '#/core/ui/toast'
import { productProgress } from '../profileFigures'
import type { DoctorBonusPayment, DoctorProduct } from '../profileQuery'
import { deleteDoctorProduct } from './doctorProducts'

type ProductTargetsProps = {
  products: readonly DoctorProduct[]
  /** Of the period. */
  payments: readonly DoctorBonusPayment[]
  onAdd: () => void
  onEdit: (product: DoctorProduct) => void
  onDeleted: () => void
}

/** What a doctor earns a bonus for, and how far he is. */
export function ProductTargets({ products, payments, onAdd, onEdit, onDeleted }: ProductTargetsProps) {
  const [deleted, setDeleted] = useState<DoctorProduct>()
  const { save: remove, isSaving } = useSaveOnce(
    async (id: string, _, isRepeated) => {
      try {
        await deleteDoctorProduct(id, isRepeated)
      } catch (error) {
        notify.error(toFriendlyError(error))
        return { ok: false }
      }
      setDeleted(undefined)
      onDeleted()
      return { ok: true }
    },
    { name: 'doctor_product_delete', about: 'itself' },
  )

  return (
    <div className="grid gap-3">
      <Button variant="quiet" onClick={onAdd}>
        <Plus aria-hidden /> Mahsulot qo'shish
      </Button>
      {products.length === 0 && (
        <Card>
          <EmptyState title="Mahsulot tayinlanmagan" />
        </Card>
      )}
      <ul className="grid items-start gap-3 md:grid-cols-2">
        {products.map((product) => (
          <ProductCard
            key={product.id}
            product={product}
            products={products}
            payments={payments}
            onEdit={() => onEdit(product)}
            onDelete={() => setDeleted(product)}
          />
        ))}
      </ul>
      <AlertDialog
        open={deleted !== undefined}
        onOpenChange={() => setDeleted(undefined)}
        title="Mahsulotni o'chirilsinmi?"
        description={
          deleted &&
          `${deleted.product_name} · ${formatDateDmy(deleted.transaction_date)}. Nomi xato bo'lsa, o'chirmang, tahrirlang: shunda to'langan donalar saqlanadi.`
        }
        confirmLabel="Ha"
        cancelLabel="Yo'q"
        destructive
        busy={isSaving}
        onConfirm={() => deleted && void remove(deleted.id)}
      />
    </div>
  )
}

type ProductCardProps = Pick<ProductTargetsProps, 'products' | 'payments'> & {
  product: DoctorProduct
  onEdit: () => void
  onDelete: () => void
}

function ProductCard({ product, products, payments, onEdit, onDelete }: ProductCardProps) {
  const { earned, sold, target, remaining, pct } = productProgress(product, payments, products)
  const figures = [
    ...(target > 0 ? [{ label: 'Maqsad', value: formatUz(target) }] : []),
    { label: "To'langan (dona)", value: formatUz(sold) },
    target > 0 ? { label: 'Qoldiq', value: formatUz(remaining) } : { label: 'Bonus', value: fmtSom(earned) },
  ]
  return (
    <li className="card grid grid-cols-1 gap-3">
      <div className="flex items-start gap-3">
        <div className="min-w-0 flex-1">
          <h2 className="wrap-anywhere">{product.product_name}</h2>
          <p className="text-ink-3 text-sm">
            <span className="amount">{fmtSom(product.bonus_per_unit)} / dona</span> · Tayinlangan: {formatDateDmy(product.transaction_date)}
          </p>
        </div>
        <RowActions
          of={product.product_name}
          className="-my-2 -mr-3"
          actions={[
            { label: 'Tahrirlash', icon: Pencil, onClick: onEdit },
            { label: "O'chirish", icon: Trash2, destructive: true, onClick: onDelete },
          ]}
        />
      </div>
      <dl className="flex flex-wrap justify-between gap-3">
        {figures.map(({ label, value }) => (
          <div key={label} className="last:text-right">
            <dt className="font-normal text-ink-3 text-xs">{label}</dt>
            <dd className="amount font-bold">{value}</dd>
          </div>
        ))}
      </dl>
      {target > 0 && (
        <ProgressBar
          percent={pct}
          color={pct >= 100 ? 'success' : 'primary'}
          label={`${pct.toFixed(0)}% bajarildi`}
          end={<span className="amount font-semibold text-success">+{fmtSom(earned)}</span>}
        />
      )}
    </li>
  )
}
