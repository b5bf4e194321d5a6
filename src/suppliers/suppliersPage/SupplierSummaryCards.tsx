import { Banknote, Flag, PackagePlus, Undo2, Wallet } from 'lucide-react'
import { fmtSom } from '#/core/numberFormat'
import { StatCard } from '#/core/ui/StatCard'
import type { SupplierBalance } from '../supplierDebt'

/** One distributor's totals. A register of goods has no debt to show. */
export function SupplierSummaryCards({ initialDebt, incoming, payments, returns, debt, isType1 }: SupplierBalance) {
  const shared = { compact: true } as const
  const figure = (amount: number) => ({ value: fmtSom(amount), amount, ...shared })
  return (
    <div className={isType1 ? 'tiles md:tiles-3' : 'tiles lg:tiles-4'}>
      {!isType1 && <StatCard title="Boshlang'ich qarz" icon={Flag} {...figure(initialDebt)} />}
      <StatCard title="Jami keltirilgan" icon={PackagePlus} {...figure(incoming)} />
      <StatCard title={isType1 ? "Jami to'langan (tarix)" : "Jami to'langan"} icon={Banknote} {...figure(payments)} />
      <StatCard title="Jami qaytarilgan" icon={Undo2} {...figure(returns)} />
      {!isType1 && (
        <StatCard title="Qolgan qarz" icon={Wallet} isMain color={debt > 0 ? 'warning' : 'success'} value={fmtSom(debt)} amount={debt} />
      )}
    </div>
  )
}
