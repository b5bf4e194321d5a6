import type { Database } from '#/core/backend/database'
import { DAY_MS } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney, toAmount } from '#/core/money'
import type { SaleValues } from '#/sales/saleFields'
import { salesRegisterTotal } from '#/sales/secondCash'
import { type SupplierTxTotalRow, supplierBalance } from '#/suppliers/supplierDebt'

type Supplier = Database['public']['Tables']['suppliers']['Row']
type SupplierEntry = {
  supplier_id: string
  miqdor: number
  tur: string
  created_at: string
  suppliers: Pick<Supplier, 'id' | 'nom' | 'initial_debt' | 'supplier_type'>
}

const PAYMENT_DAYS = 30

/**
 * From the branch's own entries, the newest first, and the sums of the whole ledger. The director and other branches pay for its goods
 * too, so it owes a distributor no more than the business does.
 */
export function supplierFigures(entries: readonly SupplierEntry[], totals: readonly SupplierTxTotalRow[], now: number) {
  const debts = [...groupBy(entries, ({ supplier_id }) => supplier_id).values()]
    .map((own) => {
      const supplier = own[0]?.suppliers
      const open = sumMoney(own.map(({ tur, miqdor }) => (tur === 'qarz' ? miqdor : -miqdor)))
      return { nom: supplier?.nom ?? '—', debt: Math.min(open, supplierBalance(supplier, totals).debt) }
    })
    .filter(({ debt }) => debt > 0)
  const largest = debts.reduce((most, one) => (one.debt > most.debt ? one : most), { nom: '—', debt: 0 })
  const since = now - PAYMENT_DAYS * DAY_MS
  const payments = entries.filter(({ tur, created_at }) => tur === 'tolov' && Date.parse(created_at) >= since)
  return {
    totalDebt: sumMoney(debts.map(({ debt }) => debt)),
    recentPayments: sumMoney(payments.map(({ miqdor }) => miqdor)),
    largestDebt: largest.debt,
    largestName: largest.nom,
  }
}

type Arrival = { user_id: string; isLate: boolean }
type OwnSale = SaleValues & { user_id: string }

/** Being on time gives up to 60 points, every million sold in the month five, up to 40. The best seller comes first. */
export function staffKpi<Employee extends { user_id: string | null }>(
  employees: readonly Employee[],
  arrivals: readonly Arrival[],
  monthSales: readonly OwnSale[],
) {
  const arrivalsOf = groupBy(arrivals, ({ user_id }) => user_id)
  const sales = groupBy(monthSales, ({ user_id }) => user_id)
  return employees
    .map((employee) => {
      const own = arrivalsOf.get(employee.user_id ?? '') ?? []
      const onTime = own.filter(({ isLate }) => !isLate).length
      const attPct = own.length === 0 ? 0 : Math.round((onTime / own.length) * 100)
      const sold = salesRegisterTotal(sales.get(employee.user_id ?? '') ?? [])
      const kpi = Math.min(100, Math.round(attPct * 0.6 + Math.min((sold / 1_000_000) * 5, 40)))
      return { ...employee, attPct, monthSales: sold, kpi }
    })
    .sort((one, other) => other.monthSales - one.monthSales)
}

/** The colour of a mark between 0 and 100. */
export function scoreTone(score: unknown): 'success' | 'warning' | 'destructive' {
  const points = toAmount(score)
  return points >= 70 ? 'success' : points >= 40 ? 'warning' : 'destructive'
}
