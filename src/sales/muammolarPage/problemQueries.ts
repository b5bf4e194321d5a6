import { type QueryClient, queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { fetchAllPages } from '#/core/backend/requests'
import type { DayKey } from '#/core/days'
import { queryKeys } from '#/core/query/queryKeys'
import { tellApart } from '#/core/tellApart'
import { HAND_OVERS } from '../secondCash'

type Functions = Database['public']['Functions']
export type ListedShortage = Functions['kamomad_kunlar']['Returns'][number] & { id: string }
export type MissingSalesDay = Functions['muammo_savdosiz_kunlar']['Returns'][number]
export type ReviewItem = Functions['muammo_korib_chiqish']['Returns'][number] & { id: string }
export type ReviewKind = 'katta_tolov' | 'ochirilgan_tolov' | 'ochirilgan_xarajat'
export type ShortageAction = Database['public']['Tables']['kamomad_actions']['Row']

/** Whose problems are shown: a director's, or those of the branch that a manager runs. */
export type Viewer = { userId: string; isDirector: boolean; branchId: string }

/** What others enter while somebody looks at it comes by itself. */
const WATCHED_MS = 60_000

/** Everything that this page reads, the figures of its tiles too. */
export const refreshProblems = (client: QueryClient, userId: string): Promise<void> =>
  client.invalidateQueries({ queryKey: queryKeys.muammolar(userId).slice(0, 3) })

/** Without a chosen branch a director sees all; a manager gets his own, whatever is asked for. */
export const shortagesQuery = ({ userId, isDirector, branchId }: Viewer, chosenBranch: string | null) =>
  queryOptions({
    queryKey: queryKeys.muammolar(userId, 'shortage', isDirector ? (chosenBranch ?? 'all') : branchId),
    queryFn: async ({ signal }): Promise<ListedShortage[]> => {
      const asked = { _branch_id: isDirector ? chosenBranch : null }
      const days = await fetchAllPages(
        (first, last) => backendClient.rpc('kamomad_kunlar', asked).order('branch_id').order('sana').range(first, last),
        { signal },
      )
      return days.map((day) => ({ ...day, id: shortageId(day) }))
    },
  })

/** What took most out of the till on a short day, and on those before it that had no sale. */
export const largestPaymentsQuery = ({ branch_id, sanadan, sana }: Pick<ListedShortage, 'branch_id' | 'sanadan' | 'sana'>) =>
  queryOptions({
    queryKey: queryKeys.cashLedger(branch_id, 'largest-payments', sanadan, sana),
    queryFn: async () => {
      const payments = backendClient.from('cash_ledger').select('id, category, amount, note:about' as 'id, category, amount, note')
      const ofTheseDays = payments
        .match({ branch_id, direction: 'out' })
        .gte('sana', sanadan)
        .lte('sana', sana)
        .is('reversed_at', null)
        .is('reversal_of_id', null)
      const spent = ofTheseDays.not('category', 'in', `(${HAND_OVERS})`).order('amount', { ascending: false }).order('id')
      return (await spent.limit(3).throwOnError()).data
    },
  })

const shortageId = (day: { branch_id: string; sana: DayKey }): string => `${day.branch_id} ${day.sana}`

export const missingSalesQuery = (userId: string) =>
  queryOptions({
    queryKey: queryKeys.muammolar(userId, 'missing'),
    queryFn: ({ signal }): Promise<MissingSalesDay[]> =>
      fetchAllPages((first, last) => backendClient.rpc('muammo_savdosiz_kunlar').order('branch_id').order('sana').range(first, last), {
        signal,
      }),
  })

export const negativeTillsQuery = (userId: string) =>
  queryOptions({
    queryKey: queryKeys.muammolar(userId, 'negative'),
    queryFn: async ({ signal }) => {
      const tills = await fetchAllPages((first, last) => backendClient.rpc('muammo_kassa_minus').order('branch_id').range(first, last), {
        signal,
      })
      return tills.map((row) => ({ ...row, id: row.branch_id }))
    },
  })

export const overdueDebtsQuery = (userId: string) =>
  queryOptions({
    queryKey: queryKeys.muammolar(userId, 'debts'),
    queryFn: async ({ signal }) => {
      const debts = await fetchAllPages(
        (first, last) => backendClient.rpc('muammo_muddati_otgan_qarzlar').order('debt_id').range(first, last),
        { signal },
      )
      return debts.map((debt) => ({ ...debt, id: debt.debt_id }))
    },
  })

/** What awaits the director; a manager reads back all that he has sent. */
export const actionsQuery = ({ userId, isDirector, branchId }: Viewer) =>
  queryOptions({
    queryKey: queryKeys.muammolar(userId, 'actions'),
    queryFn: ({ signal }): Promise<ShortageAction[]> =>
      fetchAllPages(
        (first, last) => {
          const actions = backendClient.from('kamomad_actions').select('*')
          const shown = isDirector ? actions.eq('status', 'pending') : actions.eq('created_by', userId).eq('branch_id', branchId)
          return shown.order('created_at', { ascending: false }).order('id').range(first, last)
        },
        { signal },
      ),
    refetchInterval: WATCHED_MS,
  })

export const reviewQuery = (userId: string, kind: ReviewKind) =>
  queryOptions({
    queryKey: queryKeys.muammolar(userId, 'review', kind),
    queryFn: async ({ signal }): Promise<ReviewItem[]> => {
      const items = await fetchAllPages(
        (first, last) =>
          backendClient
            .rpc('muammo_korib_chiqish')
            .eq('kind', kind)
            .order('sana', { ascending: false })
            .order('ref_table')
            .order('ref_id')
            .range(first, last),
        { signal },
      )
      return items.map((item) => ({ ...item, id: [item.kind, item.ref_table, item.ref_id].join(' ') }))
    },
    refetchInterval: WATCHED_MS,
  })

/** Who may owe a shortage. Somebody whose registration waits for the director works nowhere yet. */
export const activeStaffQuery = (userId: string, branchId: string) =>
  queryOptions({
    queryKey: queryKeys.muammolar(userId, 'staff', branchId),
    queryFn: async ({ signal }) => {
      const people = await fetchAllPages(
        (first, last) =>
          backendClient
            .from('profiles')
            .select('user_id, ism, telefon')
            .eq('branch_id', branchId)
            .eq('status', 'approved')
            .eq('employee_status', 'active')
            .is('archived_at', null)
            .order('user_id')
            .range(first, last),
        { signal },
      )
      const options = people.flatMap(({ user_id, ism, telefon }) => (user_id ? [{ value: user_id, label: ism, telefon }] : []))
      return tellApart(options, ({ telefon }) => telefon)
    },
  })
