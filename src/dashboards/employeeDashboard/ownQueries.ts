import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { fetchAllPages, logFailure, withTimeout } from '#/core/backend/requests'
import type { DayKey } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { tashkentDate } from '#/core/tashkent'

type Tables = Database['public']['Tables']
export type OwnLoan = Pick<Tables['employee_loans']['Row'], 'id' | 'miqdor' | 'qoldiq' | 'status' | 'sabab' | 'created_at'>
export type OwnPayment = Pick<
  Tables['salary_payments']['Row'],
  'id' | 'jami_maosh' | 'loan_deduction' | 'paid_amount' | 'oy' | 'yil' | 'created_at' | 'cycle_id'
>
export type OwnCycle = Pick<
  Tables['salary_cycles']['Row'],
  'id' | 'cycle_no' | 'cycle_start' | 'cycle_end' | 'kind' | 'base_salary' | 'marked_paid'
> & { paid: readonly CyclePayment[]; accountSince: DayKey | undefined }
type CyclePayment = Pick<Tables['salary_payments']['Row'], 'cycle_id' | 'jami_maosh' | 'jarima'>
type SalaryNotice = Pick<Tables['notifications']['Row'], 'id' | 'title' | 'message' | 'is_read' | 'created_at'> & {
  /** Whose phone has sent it; those of the backend have none. */
  sender: string | null
}
export type OwnBonus = Pick<Tables['employee_bonuses']['Row'], 'id' | 'amount' | 'note' | 'created_at'>
export type OwnClientDebt = Pick<Tables['client_debts']['Row'], 'remaining_amount' | 'status' | 'client_name'>

// Read anew at each visit: who has just been lent money looks for it here. Until the answers come, those of the last visit stand there.
const atEachVisit = { staleTime: 0, meta: { isKept: true } } as const

/** The picture too: the session would show a new one only later. */
export const ownProfileQuery = (userId: string) =>
  queryOptions({
    ...atEachVisit,
    queryKey: ['my-profile-salary', userId] as const,
    queryFn: async () => {
      const profile = backendClient.from('profiles').select('avatar_url').eq('user_id', userId).maybeSingle()
      const pay = backendClient.rpc('staff_pay').eq('user_id', userId).maybeSingle()
      const [{ data: own }, { data: wage }] = await Promise.all([profile.throwOnError(), pay.throwOnError()])
      return own && { ...own, baza_maosh: wage?.baza_maosh }
    },
  })

const readLoans = (userId: string) =>
  backendClient
    .from('employee_loans')
    .select('id, miqdor, qoldiq, status, sabab, created_at')
    .eq('user_id', userId)
    .eq('is_deleted', false)
    .order('created_at', { ascending: false })
    .order('id')

export const ownLoansQuery = (userId: string) =>
  queryOptions({
    ...atEachVisit,
    queryKey: ['my-loans', userId] as const,
    queryFn: (): Promise<OwnLoan[]> => fetchAllPages((from, to) => readLoans(userId).range(from, to)),
  })

const MOST_PAYMENTS = 12

/** The newest first. */
export const ownPaymentsQuery = (userId: string) =>
  queryOptions({
    ...atEachVisit,
    queryKey: ['my-salary-history', userId] as const,
    queryFn: async (): Promise<OwnPayment[]> => {
      const { data } = await backendClient
        .from('salary_payments')
        .select('id, jami_maosh, loan_deduction, paid_amount, oy, yil, created_at, cycle_id')
        .eq('user_id', userId)
        .eq('is_deleted', false)
        .order('created_at', { ascending: false })
        .limit(MOST_PAYMENTS)
        .throwOnError()
      return data
    },
  })

const readCyclePayments = (userId: string) =>
  backendClient.from('salary_payments').select('cycle_id, jami_maosh, jarima').eq('user_id', userId).eq('is_deleted', false).order('id')

/** The newest first, each with what has been paid of it. */
export const ownCyclesQuery = (userId: string) =>
  queryOptions({
    ...atEachVisit,
    queryKey: ['my-paid-cycles', userId] as const,
    queryFn: async (): Promise<OwnCycle[]> => {
      // The backend adds the cycles that have begun since. Without them there are still the older ones.
      const adding = backendClient.rpc('ensure_salary_cycles').throwOnError()
      await withTimeout(adding).catch((error) => logFailure('ensure_salary_cycles', error))
      const [{ data: cycles }, payments, { data: account }] = await Promise.all([
        backendClient
          .from('salary_cycles')
          .select('id, cycle_no, cycle_start, cycle_end, kind, base_salary, marked_paid')
          .eq('user_id', userId)
          .eq('is_deleted', false)
          .order('cycle_start', { ascending: false })
          .throwOnError(),
        fetchAllPages((from, to) => readCyclePayments(userId).range(from, to)),
        backendClient.from('profiles').select('created_at').eq('user_id', userId).maybeSingle().throwOnError(),
      ])
      const paymentsOf = groupBy(payments, ({ cycle_id }) => cycle_id)
      const accountSince = account ? tashkentDate(account.created_at) : undefined
      return cycles.map((cycle) => ({ ...cycle, paid: paymentsOf.get(cycle.id) ?? [], accountSince }))
    },
  })

const MOST_NOTICES = 5

export const salaryNoticesQuery = (userId: string) =>
  queryOptions({
    ...atEachVisit,
    queryKey: ['my-salary-notifications', userId] as const,
    queryFn: async (): Promise<SalaryNotice[]> => {
      const { data } = await backendClient
        .from('notifications')
        .select('id, title, message, is_read, created_at, sender:data->>sender')
        .eq('user_id', userId)
        .eq('type', 'salary')
        .order('created_at', { ascending: false })
        .limit(MOST_NOTICES)
        .throwOnError()
      return data
    },
  })

const readBonuses = (userId: string) =>
  backendClient
    .from('employee_bonuses')
    .select('id, amount, note, created_at')
    .eq('user_id', userId)
    .order('created_at', { ascending: false })
    .order('id')

export const ownBonusesQuery = (userId: string) =>
  queryOptions({
    ...atEachVisit,
    queryKey: ['my-bonuses', userId] as const,
    queryFn: (): Promise<OwnBonus[]> => fetchAllPages((from, to) => readBonuses(userId).range(from, to)),
  })

const readClientDebts = (userId: string) =>
  backendClient.from('client_debts').select('remaining_amount, status, client_name').eq('employee_id', userId).order('id')

/** What clients owe for whom he answers. */
export const ownClientDebtsQuery = (userId: string) =>
  queryOptions({
    ...atEachVisit,
    queryKey: ['my-client-debts', userId] as const,
    queryFn: (): Promise<OwnClientDebt[]> => fetchAllPages((from, to) => readClientDebts(userId).range(from, to)),
  })
