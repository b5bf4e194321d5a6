import { Banknote, FileSpreadsheet, PackagePlus, Pencil, Plus, Trash2, Truck, Undo2, Wallet } from 'lucide-react'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { DATE_PRESET_LABELS, type DateRange } from '#/core/days'
import { sumMoney } from '#/core/money'
import { searchFor } from '#/core/textSearch'
import { ActionBar } from '#/core/ui/ActionBar'
import { ActionRow } from '#/core/ui/ActionRow'
import { Amount } from '#/core/ui/Amount'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { FilterBar } from '#/core/ui/FilterBar'
import { FilterChips } from '#/core/ui/FilterChips'
import { PageHeader } from '#/core/ui/PageHeader'
import { PeriodChips } from '#/core/ui/PeriodChips'
import { Records } from '#/core/ui/Records'
import type { Column } from '#/core/ui/recordColumns'
import { StatCard } from '#/core/ui/StatCard'
import { SUPPLIERS, type Supplier } from './suppliers'

const debtOf = (supplier: Supplier) => supplier.keltirilgan - supplier.tolangan

const COLUMNS: Column<Supplier>[] = [
  { label: 'Nomi', value: (supplier) => supplier.nom },
  { label: 'Filial', value: (supplier) => supplier.filial },
  { label: 'Telefon', value: (supplier) => supplier.telefon },
  { label: 'Keltirilgan', value: (supplier) => supplier.keltirilgan, amount: true, total: true },
  { label: "To'langan", value: (supplier) => supplier.tolangan, amount: true, total: true },
  {
    label: 'Qarz',
    value: (supplier) => (
      <Amount value={debtOf(supplier)} unit="so'm" className={debtOf(supplier) > 0 ? 'text-destructive' : 'text-success'} />
    ),
    amount: true,
    strong: true,
    total: (suppliers) => sumMoney(suppliers.map(debtOf)),
  },
]

const PERIODS = Object.entries(DATE_PRESET_LABELS).map(([value, label]) => ({ value, label }))

const BRANCHES = ['Barcha filiallar', 'Chilonzor', 'Sergeli', 'Yunusobod', 'Mirzo Ulug‘bek'].map((label, position) => ({
  value: position ? label : 'all',
  label,
}))

/** How the parts make up a page, with as many rows as the largest lists hold. */
export function WholePage() {
  const navigate = useNavigate()
  const [search, setSearch] = useState('')
  const [branch, setBranch] = useState('all')
  const [period, setPeriod] = useState<string | DateRange>('month')
  const isFound = searchFor(search)
  const found = SUPPLIERS.filter(({ nom, filial }) => (branch === 'all' || filial === branch) && isFound(nom))
  return (
    <div className="grid gap-3">
      <PageHeader
        title={
          <>
            <Truck aria-hidden className="mr-2 inline size-5.5 -translate-y-0.5 text-primary" />
            2-Variant Distribyutorlar
          </>
        }
        detail="Tovar kelishi avtomatik xarajatga yoziladi"
        onBack={() => navigate({ hash: '' })}
      />
      <ActionRow
        actions={[
          { label: 'Distribyutor', icon: Plus, onClick() {} },
          { label: 'Tovar', icon: PackagePlus, onClick() {} },
          { label: "To'lov", icon: Banknote, onClick() {} },
          { label: 'Qaytarish', icon: Undo2, onClick() {} },
          { label: 'Akt-Sverka', icon: FileSpreadsheet, onClick() {} },
        ]}
      />
      <PeriodChips value={period} onChange={setPeriod} options={PERIODS} />
      <FilterBar search={search} onSearch={setSearch} placeholder="Ism, telefon (oxirgi 4 raqam) yoki izoh…">
        <FilterChips label="Filial" value={branch} onChange={setBranch} options={BRANCHES} />
      </FilterBar>
      <div className="tiles">
        <StatCard title="Jami keltirilgan" value={186_240_000} icon={PackagePlus} />
        <StatCard title="Qolgan qarz" value={18_200_000} icon={Wallet} color="destructive" />
      </div>
      <Records
        title="Distribyutorlar ro'yxati"
        end={search.trim() && <Badge tone="primary">Topildi: {found.length}</Badge>}
        rows={found}
        columns={COLUMNS}
        edge={(supplier) => (debtOf(supplier) > 0 ? 'destructive' : 'success')}
        actions={() => [
          { label: 'Tahrirlash', icon: Pencil, onClick() {} },
          { label: "O'chirish", icon: Trash2, onClick() {} },
        ]}
        onOpen={() => undefined}
        empty="Distribyutor topilmadi"
        onClear={search ? () => setSearch('') : undefined}
      />
      <ActionBar label="Tanlangan: 3 ta" sum={14_540_000}>
        <Button>To'lov qilish</Button>
      </ActionBar>
    </div>
  )
}
