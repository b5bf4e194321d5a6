import { sumMoney } from '#/core/money'
import type { Supplier } from '../ledger/supplierWrites'
import type { SupplierBalance, SupplierType } from '../supplierDebt'
import { type SuppliersPageMode, typeOfMode } from './pageView'
import { matchesSupplierSearch } from './supplierSearch'

export type SupplierFilter = {
  search: string
  /** Of the director: a branch with those that all share. */
  branchId: string | null
}

export const noFilter: SupplierFilter = { search: '', branchId: null }

/** Those that the pharmacy works with. */
export const withoutArchived = (suppliers: readonly Supplier[]): Supplier[] => suppliers.filter(({ archived_at }) => !archived_at)

export function filterSuppliers(suppliers: readonly Supplier[], mode: SuppliersPageMode, { search, branchId }: SupplierFilter): Supplier[] {
  const wanted = search.trim()
  return suppliers.filter(
    (supplier) =>
      (mode === 'entry' || supplier.supplier_type === typeOfMode(mode)) &&
      (!branchId || !supplier.branch_id || supplier.branch_id === branchId) &&
      (!wanted || matchesSupplierSearch(supplier, wanted)),
  )
}

export type SupplierVariantStats = { count: number; totalDebt: number; totalIncoming: number }

export function variantStats(
  suppliers: readonly Supplier[],
  balances: ReadonlyMap<string, SupplierBalance>,
  type: SupplierType,
): SupplierVariantStats {
  const own = suppliers.filter(({ supplier_type }) => supplier_type === type).map(({ id }) => balances.get(id))
  return {
    count: own.length,
    totalDebt: sumMoney(own.map((balance) => balance?.debt)),
    totalIncoming: sumMoney(own.map((balance) => balance?.incoming)),
  }
}
