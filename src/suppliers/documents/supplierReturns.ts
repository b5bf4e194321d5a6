import type { DayKey } from '#/core/days'
import type { NamesById } from '#/core/query/referenceData'
import { searchFor } from '#/core/textSearch'
import type { SupplierTransaction } from '../ledger/ledgerQuery'

export type SupplierReturnRow = Pick<
  SupplierTransaction,
  'id' | 'supplier_id' | 'miqdor' | 'sana' | 'sabab' | 'branch_id' | 'created_by' | 'created_at' | 'suppliers'
>

export const ALL = 'all'

type ReturnsFilter = { search: string; branchId: string; supplierId: string; employeeId: string; from?: DayKey; to?: DayKey }

export const noReturnsFilter: ReturnsFilter = { search: '', branchId: ALL, supplierId: ALL, employeeId: ALL }

export type RecordNames = { branchNameById: NamesById; employeeNameById: NamesById }

export const nameOf = (names: NamesById, id: string | null) => names.get(id ?? '') ?? '—'

export function filterReturns(
  returns: readonly SupplierReturnRow[],
  { search, branchId, supplierId, employeeId, from, to }: ReturnsFilter,
  { branchNameById, employeeNameById }: RecordNames,
): SupplierReturnRow[] {
  const isFound = searchFor(search)
  const fits = (chosen: string, value: string | null) => chosen === ALL || chosen === value
  return returns.filter((row) => {
    if (!fits(branchId, row.branch_id) || !fits(supplierId, row.supplier_id) || !fits(employeeId, row.created_by)) return false
    if ((from && row.sana < from) || (to && row.sana > to)) return false
    const names = [nameOf(branchNameById, row.branch_id), nameOf(employeeNameById, row.created_by)]
    return isFound([row.suppliers?.nom, row.sabab, ...names, row.miqdor].join(' '))
  })
}
