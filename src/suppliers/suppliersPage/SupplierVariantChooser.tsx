import { ArrowRight, ClipboardList, Truck } from 'lucide-react'
import { formatUz } from '#/core/numberFormat'
import { Badge } from '#/core/ui/Badge'
import { Figure } from '#/core/ui/Figure'
import { Tile } from '#/core/ui/ListRow'
import type { SuppliersPageMode } from './pageView'
import type { SupplierVariantStats } from './supplierLists'

type SupplierVariantChooserProps = {
  type1Stats: SupplierVariantStats
  type2Stats: SupplierVariantStats
  onSelect: (mode: Exclude<SuppliersPageMode, 'entry'>) => void
}

export function SupplierVariantChooser({ type1Stats, type2Stats, onSelect }: SupplierVariantChooserProps) {
  return (
    <div className="grid gap-3 md:grid-cols-2">
      <VariantCard
        badge="Variant 1"
        title="1-Variant Distribyutor"
        text="Tovar va fakturalarni ro'yxatga olish. Xarajat va savdo aylanmasiga ta'sir qilmaydi."
        icon={<ClipboardList aria-hidden />}
        count={type1Stats.count}
        sum={{ label: 'Keltirilgan', amount: type1Stats.totalIncoming }}
        onClick={() => onSelect('type1')}
      />
      <VariantCard
        badge="Variant 2"
        title="2-Variant Distribyutor"
        text="Tovar kelishi avtomatik xarajat sifatida yoziladi. Aylanmaga qo'shiladi."
        icon={<Truck aria-hidden />}
        count={type2Stats.count}
        sum={{ label: 'Jami qarz', amount: type2Stats.totalDebt }}
        onClick={() => onSelect('type2')}
      />
    </div>
  )
}

type VariantCardProps = {
  badge: string
  title: string
  text: string
  icon: React.ReactNode
  count: number
  sum: { label: string; amount: number }
  onClick: () => void
}

function VariantCard({ badge, title, text, icon, count, sum, onClick }: VariantCardProps) {
  return (
    <button type="button" onClick={onClick} className="card grid grid-rows-[1fr_auto_auto] gap-3 text-left active:bg-sunken">
      <span className="flex items-start gap-3">
        <Tile className="tone-primary">{icon}</Tile>
        <span className="min-w-0 flex-1">
          <Badge>{badge}</Badge>
          <span className="mt-1 block font-bold text-lg">{title}</span>
          <span className="block text-ink-3 text-sm">{text}</span>
        </span>
      </span>
      <span className="flex gap-2">
        <Total label="Soni">{formatUz(count)}</Total>
        <Total label={sum.label}>
          <Figure value={Math.round(sum.amount)} size="row" />
        </Total>
      </span>
      <span className="flex items-center justify-between border-t pt-3 font-semibold text-primary">
        Ochish
        <ArrowRight aria-hidden className="size-5" />
      </span>
    </button>
  )
}

function Total({ label, children }: { label: string; children: React.ReactNode }) {
  return (
    <span className="min-w-20 rounded-field bg-sunken px-3 py-2 last:min-w-0 last:flex-1">
      <span className="block text-ink-2 text-xs">{label}</span>
      <span className="block font-bold">{children}</span>
    </span>
  )
}
