import { useQuery } from '@tanstack/react-query'
import { Clock, Hash, Wallet } from 'lucide-react'
import { useState } from 'react'
import { formatDateDmy, formatDateTime } from '#/core/days'
import { sumMoney } from '#/core/money'
import { formatUz } from '#/core/numberFormat'
import { useBranchNames, useStaffNames } from '#/core/query/referenceData'
import { Amount } from '#/core/ui/Amount'
import { Badge } from '#/core/ui/Badge'
import { CardSkeletons } from '#/core/ui/CardSkeletons'
import { FilterBar } from '#/core/ui/FilterBar'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { Records } from '#/core/ui/Records'
import { StatCard } from '#/core/ui/StatCard'
import {
  DELETED_TABLE_LABELS,
  type DeletedRecord,
  deletedRecordsQuery,
  describeTable,
  findDeleted,
  MOST_DELETIONS,
  partnerNamesQuery,
  readDeletion,
} from './deletedTransactionsPage/deletedRecords'

const TABLES = [
  { value: 'all', label: 'Barcha turlari' },
  ...Object.entries(DELETED_TABLE_LABELS).map(([value, { label }]) => ({ value, label })),
]

/** The director finds out who deleted what, and why. */
export function DeletedTransactionsPage() {
  const deletions = useQuery(deletedRecordsQuery)
  const { data: partners = [] } = useQuery(partnerNamesQuery)
  const names = new Map([...useStaffNames(), ...useBranchNames(), ...partners])
  const [search, setSearch] = useState('')
  const [table, setTable] = useState('all')
  const found = findDeleted(deletions.data?.map((entry) => readDeletion(entry, names)) ?? [], table, search)
  const isFiltered = table !== 'all' || search.trim() !== ''
  const clear = () => {
    setSearch('')
    setTable('all')
  }

  return (
    <div className="grid grid-cols-1 gap-3">
      <PageHeader title="O'chirilgan tranzaksiyalar" detail="Audit jurnali — yumshoq o'chirilgan barcha yozuvlar" />
      <Loaded
        query={deletions}
        waiting={<CardSkeletons heights={['h-34 md:h-16', 'h-12', 'h-12', 'h-96']} />}
        failedTitle="Jurnal yuklanmadi"
      >
        {({ length }) => (
          <>
            <div className="tiles md:tiles-3">
              <StatCard title="Jami yozuvlar" value={found.length} icon={Hash} />
              <StatCard
                title="Umumiy summa"
                value={`${formatUz(sumMoney(found.map(({ amount }) => amount)))} so'm`}
                icon={Wallet}
                color="destructive"
              />
              <StatCard title="Oxirgi o'chirish" value={formatDateTime(found[0]?.created_at) || '—'} icon={Clock} />
            </div>
            {length === MOST_DELETIONS && <p className="text-ink-3 text-sm">Faqat eng yangi {MOST_DELETIONS} ta yozuv hisoblangan</p>}
            <FilterBar
              search={search}
              onSearch={setSearch}
              placeholder="Qidirish: sabab, kim, summa, izoh..."
              filters={[{ label: 'Turi', value: table, onChange: setTable, options: TABLES }]}
            />
            <Records
              rows={found}
              card={(record) => <DeletedCard record={record} />}
              empty="O'chirilgan yozuv topilmadi"
              onClear={isFiltered ? clear : undefined}
            />
          </>
        )}
      </Loaded>
    </div>
  )
}

function DeletedCard({ record }: { record: DeletedRecord }) {
  const { table_name, amount, description, reason, deletedBy, created_at, sana } = record
  const { label, tone } = describeTable(table_name)
  return (
    <div className="grid gap-1 text-ink-2 text-sm wrap-anywhere lg:grid-cols-2">
      <p className="flex flex-wrap items-center justify-between gap-x-3 gap-y-1 lg:col-span-2">
        <Badge tone={tone}>{label}</Badge>
        {amount > 0 && <Amount value={amount} unit="so'm" className="ml-auto font-semibold text-base text-destructive" />}
      </p>
      <p>Izoh: {description}</p>
      <p>Sabab: {reason || '—'}</p>
      <p className="text-ink-3">
        O'chirgan: {deletedBy} · {formatDateTime(created_at)}
      </p>
      {sana && <p className="text-ink-3">Asl sana: {formatDateDmy(sana)}</p>}
    </div>
  )
}
