import type { Database } from '#/core/backend/database'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'

type Tables = Database['public']['Tables']
type SupplierRow = Tables['suppliers']['Row']
export type SupplierType = NonNullable<SupplierRow['supplier_type']>
export const variantName = (type: SupplierType | null) => (type === 'expense_based' ? '2-Variant' : '1-Variant')
export type SupplierTxKind = Tables['supplier_transactions']['Row']['tur']

type Debtor = Pick<SupplierRow, 'id'> & Partial<Pick<SupplierRow, 'supplier_type' | 'initial_debt'>>
/** A row of the ledger, or the sum of several of one kind. */
export type SupplierTxTotalRow = { supplier_id: string; miqdor: number | string | null; tur: SupplierTxKind }

/** All in so'm. Paid beyond the debt, `debt` is negative. */
export type SupplierBalance = {
  initialDebt: number
  incoming: number
  payments: number
  returns: number
  debt: number
  isType1: boolean
}

/** What the business owes a distributor. A register of goods alone (`debt_only`) carries no debt. Rows of other distributors don't count. */
export function supplierBalance(supplier: Debtor | null | undefined, rows: readonly SupplierTxTotalRow[]): SupplierBalance {
  const own = supplier ? rows.filter((row) => row.supplier_id === supplier.id) : rows
  const sumOf = (kind: SupplierTxKind) => sumMoney(own.filter((row) => row.tur === kind).map((row) => row.miqdor))
  const isType1 = supplier?.supplier_type === 'debt_only'
  const initialDebt = isType1 ? 0 : sumMoney([supplier?.initial_debt])
  const [incoming, payments, returns] = [sumOf('qarz'), sumOf('tolov'), sumOf('qaytarish')]
  const debt = isType1 ? 0 : sumMoney([initialDebt, incoming, -payments, -returns])
  return { initialDebt, incoming, payments, returns, debt, isType1 }
}

/** The balance of every distributor of the list, also of one without rows. */
export function supplierBalances(suppliers: readonly Debtor[], rows: readonly SupplierTxTotalRow[]): Map<string, SupplierBalance> {
  const rowsBySupplier = groupBy(rows, (row) => row.supplier_id)
  return new Map(suppliers.map((supplier) => [supplier.id, supplierBalance(supplier, rowsBySupplier.get(supplier.id) ?? [])]))
}
