import { useBranchNames } from '#/core/query/referenceData'
import { tellApart } from '#/core/tellApart'
import { variantName } from '../supplierDebt'
import type { Supplier } from './supplierWrites'

/** Each branch has its own account with a distributor that several buy from, and perhaps one of each variant. */
export function useSupplierChoices(suppliers: readonly Supplier[]) {
  const branchNames = useBranchNames()
  return tellApart(
    suppliers.map((supplier) => ({ value: supplier.id, label: supplier.nom, supplier })),
    ({ supplier }) => branchNames.get(supplier.branch_id ?? '') ?? 'barcha filiallar',
    ({ supplier }) => variantName(supplier.supplier_type),
    ({ supplier }) => supplier.telefon,
    ({ supplier }) => supplier.izoh,
  )
}
