import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { addDays, type DateRange, daysBetween } from '#/core/days'
import { NON_LOAN_EXPENSE_FILTER } from '#/payroll/employeeLoanAccounting'
import { REGISTER_COLUMNS } from '#/sales/saleFields'
import { isListedExpense } from './financeCategories'

/*
 * The rows from which the figures of a period are made, the oldest first. Each read brings all of them or fails: a backend answers
 * some 1000 rows at a time, and a year has more.
 */

/** Both days count. Without days it is all time, without branches all of them. */
type RowScope = Partial<DateRange> & { branchIds?: readonly string[] }

type Filters = {
  eq(column: 'is_deleted', value: boolean): Filters
  gte(column: 'sana', value: string): Filters
  lte(column: 'sana', value: string): Filters
  in(column: 'branch_id', values: readonly string[]): Filters
  order(column: 'sana' | 'id'): Filters
  range(from: number, to: number): Filters
}

const PAGES = { pageSize: 1000 }

function readAll<Row>(select: () => PromiseLike<{ data: Row[] | null; error: unknown }>, { from, to, branchIds = [] }: RowScope) {
  return fetchAllPages<Row>((first, last) => {
    const query = select()
    let rows = (query as unknown as Filters).eq('is_deleted', false)
    if (from) rows = rows.gte('sana', from)
    if (to) rows = rows.lte('sana', to)
    if (branchIds.length) rows = rows.in('branch_id', branchIds)
    return rows.order('sana').order('id').range(first, last) as unknown as typeof query
  }, PAGES)
}

const SALE_COLUMNS = `sana, branch_id, ${REGISTER_COLUMNS}, qora_kassa, uyga_pul, ortiqcha_summa, haqiqiy_naxt` as const
const fetchSales = (scope: RowScope) => readAll(() => backendClient.from('sales').select(SALE_COLUMNS), scope)

const fetchReturns = (scope: RowScope) => readAll(() => backendClient.from('customer_returns').select('sana, branch_id, summa'), scope)

/** The expenses of a year fill tens of pages: its quarters are read at the same time. */
function inQuarters(scope: RowScope): RowScope[] {
  const { from, to } = scope
  const days = from && to ? daysBetween(from, to) + 1 : 0
  if (!from || days < 100) return [scope]
  const starts = [0, 1, 2, 3, 4].map((quarter) => addDays(from, Math.ceil((days * quarter) / 4)))
  return starts.slice(1).map((next, quarter) => ({ ...scope, from: starts[quarter], to: addDays(next, -1) }))
}

/** Without loans to employees, which are no expense. */
async function fetchExpenses(scope: RowScope) {
  const select = () => backendClient.from('expenses').select('sana, branch_id, miqdor, turi, source, sabab').or(NON_LOAN_EXPENSE_FILTER)
  return (await Promise.all(inQuarters(scope).map((part) => readAll(select, part)))).flat()
}

/** As lists and spreadsheets show them: without the arrivals of goods, and without old rows that have no type. */
export const fetchListedExpenses = async (scope: RowScope) => (await fetchExpenses(scope)).filter(({ turi }) => isListedExpense(turi))

/** The ledger of the distributors: goods, payments and returns. */
export const fetchSupplierRows = (scope: RowScope) =>
  readAll(() => backendClient.from('supplier_transactions').select('sana, branch_id, supplier_id, miqdor, tur, payment_source'), scope)

const fetchMotivationPayouts = (scope: RowScope) =>
  readAll(() => backendClient.from('motivation_payouts').select('sana, branch_id, amount'), scope)

export const fetchSrogSales = (scope: RowScope) => readAll(() => backendClient.from('srog_sales').select('sana, branch_id, amount'), scope)

/** All that the figures of a report are made from. */
export async function fetchReportRows(scope: RowScope) {
  const [rows, expenses] = await Promise.all([fetchRowsBesideExpenses(scope), fetchListedExpenses(scope)])
  return { ...rows, expenses }
}

/** For a page that has the expenses already. */
export async function fetchRowsBesideExpenses(scope: RowScope) {
  const [sales, returns, supplierRows, payouts, srogSales] = await Promise.all([
    fetchSales(scope),
    fetchReturns(scope),
    fetchSupplierRows(scope),
    fetchMotivationPayouts(scope),
    fetchSrogSales(scope),
  ])
  return { sales, returns, supplierRows, payouts, srogSales }
}

/** The distributors, also the archived ones. */
export const fetchSuppliers = () =>
  fetchAllPages((first, last) => {
    const suppliers = backendClient.from('suppliers').select('id, nom, initial_debt, supplier_type, archived_at')
    return suppliers.eq('is_deleted', false).order('id').range(first, last)
  }, PAGES)

/** The branches that work, by name. */
export const fetchOpenBranches = () =>
  fetchAllPages((first, last) => {
    const branches = backendClient.from('branches').select('id, nom, work_start').eq('is_active', true).is('archived_at', null)
    return branches.order('nom').order('id').range(first, last)
  }, PAGES)
