import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Pencil, Plus, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { formatDateDmy } from '#/core/days'
import { ModuleGuideButton } from '#/core/moduleGuide/ModuleGuideButton'
import { formatUz } from '#/core/numberFormat'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { EmptyState } from '#/core/ui/EmptyState'
import { PageHeader } from '#/core/ui/PageHeader'
import { Records } from '#/core/ui/Records'
import type { Column, RowAction } from '#/core/ui/recordColumns'
import { notify } from '#/core/ui/toast'
import { AddProductDialog } from './inventoryPage/AddProductDialog'
import { CorrectProductDialog, type ProductCorrection } from './inventoryPage/CorrectProductDialog'
import {
  INVENTORY_PAGE_SIZE,
  type InventoryItem,
  type InventoryView,
  inventoryQuery,
  restoreInventoryItem,
} from './inventoryPage/inventory'

const amountOf = (label: string, value: (item: InventoryItem) => number, strong?: boolean): Column<InventoryItem> => ({
  label,
  value: (item) => <span className={item.is_deleted ? 'text-ink-3' : undefined}>{formatUz(value(item))}</span>,
  amount: true,
  strong,
})

const dayOf = ({ created_at }: InventoryItem) => formatDateDmy(new Date(created_at))

const COLUMNS: Column<InventoryItem>[] = [
  {
    label: 'Mahsulot nomi',
    value: ({ product_name, is_deleted }) =>
      is_deleted ? (
        <span className="text-ink-3">
          {product_name} <Badge tone="destructive">O'chirilgan</Badge>
        </span>
      ) : (
        product_name
      ),
  },
  { label: 'Sana', value: dayOf, only: 'cards' },
  amountOf('Miqdor', ({ quantity }) => quantity),
  amountOf('Narx', ({ price }) => price),
  amountOf('Jami', ({ total }) => total, true),
  { label: 'Sana', value: dayOf, amount: true, only: 'table' },
]

/** The list of received goods that the leaders keep by hand. */
export function InventoryPage() {
  const { profile } = useAuth()
  const client = useQueryClient()
  const mayCorrect = isDirector(profile?.role)
  const [view, setView] = useState<InventoryView>({ page: 0, showDeleted: false })
  const [isOpening, setIsOpening] = useState(false)
  const [isAdding, setIsAdding] = useState(false)
  const [correction, setCorrection] = useState<ProductCorrection>()
  const [restoredId, setRestoredId] = useState<string>()
  const products = useQuery(inventoryQuery(view))
  const { page, showDeleted } = view
  const count = products.data?.length

  /** What is on screen stays until the next page is there. */
  async function open(next: Partial<InventoryView>) {
    const wanted = { ...view, ...next }
    setIsOpening(true)
    try {
      await client.fetchQuery(inventoryQuery(wanted))
      setView(wanted)
      window.scrollTo(0, 0)
    } catch (error) {
      notify.error(`Xatolik: ${toFriendlyError(error)}`)
    }
    setIsOpening(false)
  }

  async function restore(item: InventoryItem) {
    setRestoredId(item.id)
    const restored = await restoreInventoryItem(item)
    setRestoredId(undefined)
    if (restored.ok) notify.success('Mahsulot tiklandi')
    else notify.error(restored.error)
  }

  const actionsOf = (item: InventoryItem): RowAction[] =>
    item.is_deleted
      ? [{ label: 'Tiklash', busy: restoredId === item.id, onClick: () => restore(item) }]
      : [
          { label: 'Tahrirlash', icon: Pencil, onClick: () => setCorrection({ kind: 'edit', item }) },
          { label: "O'chirish", icon: Trash2, destructive: true, onClick: () => setCorrection({ kind: 'delete', item }) },
        ]
  const backButton = (
    <Button variant="outline" disabled={page === 0 || isOpening} onClick={() => open({ page: page - 1 })}>
      Oldingi
    </Button>
  )

  return (
    <div className="grid gap-3">
      <PageHeader
        title="Tovar kirim"
        beside={<ModuleGuideButton moduleKey="inventory" />}
        detail="Mahsulotlar ro'yxati va boshqaruv"
        action={
          <Button onClick={() => setIsAdding(true)}>
            <Plus aria-hidden />
            Qo'shish
          </Button>
        }
      />
      <Records
        title={`Mahsulotlar (${count ?? '…'})`}
        end={
          mayCorrect && (
            <Button size="small" variant="quiet" disabled={isOpening} onClick={() => open({ showDeleted: !showDeleted })}>
              {showDeleted ? "O'chirilganlarni yashirish" : "O'chirilganlarni ko'rish"}
            </Button>
          )
        }
        query={products}
        columns={COLUMNS}
        actions={mayCorrect ? actionsOf : undefined}
        // Behind a last page that is full there is an empty one, and a way back from it.
        empty={<EmptyState title="Mahsulot topilmadi" action={page > 0 && backButton} />}
      />
      {count ? (
        <div className="flex items-center justify-between gap-3">
          {backButton}
          <span className="text-ink-2 text-sm">Sahifa {page + 1}</span>
          <Button variant="outline" disabled={count < INVENTORY_PAGE_SIZE || isOpening} onClick={() => open({ page: page + 1 })}>
            Keyingi
          </Button>
        </div>
      ) : null}
      <AddProductDialog open={isAdding} onOpenChange={setIsAdding} />
      <CorrectProductDialog correction={correction} onClose={() => setCorrection(undefined)} />
    </div>
  )
}
