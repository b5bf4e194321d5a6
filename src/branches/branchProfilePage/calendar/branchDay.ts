import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { DayKey } from '#/core/days'
import { dayBounds } from '#/core/tashkent'
import { classifyExpense } from '#/finance/financeCategories'
import { NON_LOAN_EXPENSE_FILTER } from '#/payroll/employeeLoanAccounting'
import { REGISTER_COLUMNS } from '#/sales/saleFields'
import type { BranchDay } from './dayFlow'

/** Also of those who have left. */
async function readNames() {
  const { data } = await backendClient.from('profiles').select('user_id, ism').throwOnError()
  return new Map(data.map(({ user_id, ism }) => [user_id ?? '', ism]))
}

async function readDirectorExpenseIds(salary: BranchDay['salary']): Promise<string[]> {
  const ids = salary.flatMap(({ expense_id }) => expense_id ?? [])
  if (ids.length === 0) return []
  const { data } = await backendClient.from('expenses').select('id').in('id', ids).eq('source', 'director').throwOnError()
  return data.map(({ id }) => id)
}

async function readDoctorExpenseIds(expenses: BranchDay['expenses']): Promise<string[]> {
  const ids = expenses.filter(({ turi, source }) => classifyExpense(turi, source) === 'doctor_bonus').map(({ id }) => id)
  if (ids.length === 0) return []
  const payments = backendClient.from('doctor_bonus_payments').select('expense_id').in('expense_id', ids)
  const { data } = await payments.eq('is_deleted', false).throwOnError()
  return data.flatMap(({ expense_id }) => expense_id ?? [])
}

export async function loadBranchDay(branchId: string, day: DayKey): Promise<BranchDay> {
  const { from, to } = dayBounds(day, day)
  const of = { branch_id: branchId }
  const ofDay = { ...of, sana: day }
  const live = { is_deleted: false }
  const client = backendClient
  const [sales, expenses, motivSales, motivPayouts, srogSales, clientDebt, doctorBonus, salary, loans, supplier, collections, nameOf] =
    await Promise.all([
      client
        .from('sales')
        .select(`id, user_id, ${REGISTER_COLUMNS}, qora_kassa, uyga_pul, ortiqcha_summa, created_at`)
        .match({ ...ofDay, ...live })
        .throwOnError(),
      client
        .from('expenses')
        .select('id, miqdor, turi, sabab, created_at, created_by, source')
        .or(NON_LOAN_EXPENSE_FILTER)
        .match({ ...ofDay, ...live })
        .throwOnError(),
      client.from('motivation_sales').select('id, employee_id, quantity, bonus_amount, created_at').match(ofDay).throwOnError(),
      client
        .from('motivation_payouts')
        .select('id, employee_id, amount, note, created_at')
        .match({ ...ofDay, ...live })
        .throwOnError(),
      client
        .from('srog_sales')
        .select('id, user_id, amount, bonus_amount, note, created_at')
        .match({ ...ofDay, ...live })
        .throwOnError(),
      client
        .from('client_debt_payments')
        .select('id, amount, paid_by, created_at')
        .match(of)
        .gte('created_at', from)
        .lte('created_at', to)
        .throwOnError(),
      client
        .from('doctor_bonus_payments')
        .select('id, amount, izoh, paid_by, created_at')
        .match({ ...ofDay, ...live })
        .throwOnError(),
      client
        .from('salary_payments')
        .select('id, user_id, paid_amount, oy, yil, expense_id, created_at')
        .match({ ...of, ...live })
        .gte('created_at', from)
        .lte('created_at', to)
        .throwOnError(),
      client
        .from('employee_loans')
        .select('id, user_id, miqdor, sabab, debt_source, created_at')
        .match({ ...of, ...live })
        .gte('created_at', from)
        .lte('created_at', to)
        .throwOnError(),
      client
        .from('supplier_transactions')
        .select('id, miqdor, tur, sabab, payment_source, created_by, created_at')
        .match({ ...ofDay, ...live })
        .throwOnError(),
      client
        .from('cash_collections')
        .select('id, amount, payment_type, submitted_by, submitter_name, note, created_at')
        .match({ ...of, ...live })
        .gte('created_at', from)
        .lte('created_at', to)
        .throwOnError(),
      readNames(),
    ])
  const [directorExpenseIds, doctorExpenseIds] = await Promise.all([
    readDirectorExpenseIds(salary.data),
    readDoctorExpenseIds(expenses.data),
  ])
  return {
    sales: sales.data,
    expenses: expenses.data,
    motivSales: motivSales.data,
    motivPayouts: motivPayouts.data,
    srogSales: srogSales.data,
    clientDebt: clientDebt.data,
    doctorBonus: doctorBonus.data,
    salary: salary.data,
    loans: loans.data,
    supplier: supplier.data,
    collections: collections.data,
    directorExpenseIds,
    doctorExpenseIds,
    nameOf,
  }
}

export const branchDayQuery = (branchId: string, day: DayKey) =>
  queryOptions({
    queryKey: ['branch-day-explorer', branchId, day],
    queryFn: () => loadBranchDay(branchId, day),
    staleTime: 30_000,
  })
