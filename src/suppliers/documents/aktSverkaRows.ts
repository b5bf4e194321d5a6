import { backendClient } from '#/core/backend/client'
import { fetchAllPages, logFailure } from '#/core/backend/requests'
import type { DayKey } from '#/core/days'
import { byTime } from '../ledger/byTime'
import type { SupplierType } from '../supplierDebt'

// Every statement reads the backend anew: it settles accounts with somebody else.

export type AktSverkaOptions = {
  /** Both days count. Without one that end is open. */
  from?: DayKey
  to?: DayKey
  branchId?: string | null
  /** Of a statement of many distributors: only those that the business owes. */
  onlyDebtors?: boolean
  /** False leaves out those whose accounts are settled to the last so'm. */
  includeClosed?: boolean
}

export const categoryName = (type: SupplierType) => (type === 'debt_only' ? '1-Variant (Faqat qarz)' : '2-Variant (Xarajatli)')

export async function loadActiveSuppliers(ids?: string[]) {
  const columns = 'id, nom, telefon, initial_debt, branch_id, supplier_type'
  const active = backendClient.from('suppliers').select(columns).eq('is_deleted', false).is('archived_at', null)
  return (await (ids ? active.in('id', ids) : active).throwOnError()).data
}

export type StatementSupplier = Awaited<ReturnType<typeof loadActiveSuppliers>>[number]

const PAGE_SIZE = 1000

/**
 * The ledger rows of these distributors in the order in which they happened. Those before the period are among them: they make what was
 * owed when it began.
 */
export async function fetchSupplierTxForExport(supplierIds: string[], { to, branchId }: AktSverkaOptions) {
  if (supplierIds.length === 0) return []
  const readPage = (first: number, last: number) => {
    // Without the signatures: each takes some 100 kB.
    const columns = 'id, supplier_id, branch_id, miqdor, sana, tur, sabab, invoice_number, payment_source, created_by, created_at'
    let rows = backendClient.from('supplier_transactions').select(columns).eq('is_deleted', false).in('supplier_id', supplierIds)
    if (to) rows = rows.lte('sana', to)
    if (branchId) rows = rows.eq('branch_id', branchId)
    return rows.order('id').range(first, last)
  }
  const rows = await fetchAllPages(readPage, { pageSize: PAGE_SIZE })
  return rows.sort(byTime)
}

export type StatementRow = Awaited<ReturnType<typeof fetchSupplierTxForExport>>[number]

export type Names = ReadonlyMap<string, string>

/** Who entered the rows. A statement without names is still right. */
export async function loadProfileNames(userIds: (string | null)[]): Promise<Names> {
  const ids = [...new Set(userIds)].filter((id) => id !== null)
  const { data, error } = await backendClient.from('profiles').select('user_id, ism').in('user_id', ids)
  if (error) logFailure('akt-sverka', error)
  return new Map(data?.map(({ user_id, ism }) => [user_id ?? '', ism]))
}

/** Also of closed branches. */
export async function loadBranchNames(): Promise<Names> {
  const { data, error } = await backendClient.from('branches').select('id, nom')
  if (error) logFailure('akt-sverka', error)
  return new Map(data?.map(({ id, nom }) => [id, nom]))
}
