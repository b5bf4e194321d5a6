import { useBranches, useBranchNames, useStaffNames } from '#/core/query/referenceData'
import { SupplierReturnsReport } from '../documents/SupplierReturnsReport'
import type { SupplierTransaction } from '../ledger/ledgerQuery'
import type { Supplier } from '../ledger/supplierWrites'
import type { LedgerActions } from './useLedgerActions'

type ReturnsSectionProps = {
  rows: readonly SupplierTransaction[]
  suppliers: readonly Supplier[]
  isDirector: boolean
  actions: LedgerActions
  showSupplierFilter?: boolean
}

/** The returns among the ledger rows. */
export function ReturnsSection({ rows, actions, ...report }: ReturnsSectionProps) {
  const { data: branches = [] } = useBranches()
  return (
    <SupplierReturnsReport
      {...report}
      returns={rows.filter(({ tur }) => tur === 'qaytarish')}
      branches={branches}
      branchNameById={useBranchNames()}
      employeeNameById={useStaffNames()}
      onEdit={actions.editSupplierReturn}
      onDelete={actions.deleteSupplierReturn}
    />
  )
}
