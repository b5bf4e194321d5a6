import { useQuery } from '@tanstack/react-query'
import { Banknote, CircleAlert, Truck, Wallet } from 'lucide-react'
import { formatDateDmy } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { joinReads } from '#/core/query/joinReads'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { ListRow } from '#/core/ui/ListRow'
import { Loaded } from '#/core/ui/Loaded'
import { StatCard } from '#/core/ui/StatCard'
import { TileSkeletons } from '#/core/ui/TileSkeletons'
import { supplierFigures } from './profileFigures'
import { branchSuppliersQuery, branchSupplierTxQuery, supplierTotalsQuery } from './profileQueries'

const SHOWN = 30

export function SuppliersTab({ branchId }: { branchId: string }) {
  const suppliers = useQuery(branchSuppliersQuery(branchId))
  const entries = useQuery(branchSupplierTxQuery(branchId))
  const totals = useQuery(supplierTotalsQuery)
  return (
    <Loaded query={joinReads({ suppliers, entries, totals })} waiting={<TileSkeletons count={4} />}>
      {(read) => {
        const { totalDebt, recentPayments, largestDebt, largestName } = supplierFigures(read.entries, read.totals, entries.dataUpdatedAt)
        return (
          <>
            <div className="tiles">
              <StatCard title="Aktiv distribyutorlar" value={read.suppliers.filter(({ is_deleted }) => !is_deleted).length} icon={Truck} />
              <StatCard title="Umumiy qarz" value={fmtSom(totalDebt)} icon={Wallet} color="warning" />
              <StatCard title="So'nggi 30 kun to'lov" value={fmtSom(recentPayments)} icon={Banknote} color="success" />
              <StatCard title={`Eng katta qarz: ${largestName}`} value={fmtSom(largestDebt)} icon={CircleAlert} color="destructive" />
            </div>
            <Card className="py-1">
              <h2 className="py-2.5">So'nggi tranzaksiyalar</h2>
              {read.entries.length === 0 && <EmptyState title="Tranzaksiya yo'q" />}
              {read.entries.slice(0, SHOWN).map(({ id, suppliers, tur, miqdor, created_at }) => (
                <ListRow
                  key={id}
                  title={suppliers.nom}
                  detail={formatDateDmy(created_at)}
                  end={
                    <span className={tur === 'qarz' ? 'amount text-destructive' : 'amount text-success'}>
                      {tur === 'qarz' ? '+' : '−'}
                      {fmtSom(miqdor)}
                    </span>
                  }
                />
              ))}
            </Card>
          </>
        )
      }}
    </Loaded>
  )
}
