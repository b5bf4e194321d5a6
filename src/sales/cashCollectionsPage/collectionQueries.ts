import { queryOptions, useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { fetchAllPages } from '#/core/backend/requests'
import type { DayKey } from '#/core/days'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { dayBounds } from '#/core/tashkent'
import { monthRange, type YearMonth } from '#/core/ui/yearMonth'
import type { CollectionDay, CollectionPaymentType, LeftBehindGroup } from './collectionRules'

type CashCollection = Database['public']['Tables']['cash_collections']['Row']
/** A signature is as heavy as a hundred rows, so only a reprint reads it. */
export type HistoryEntry = Omit<CashCollection, 'pharmacy_id' | 'submitted_by' | 'signature' | 'is_deleted' | 'known_until'>

/** Heads of everything that this page reads. Sales and the second cash change the first two, a hand-over all. */
export const COLLECTION_KEYS = {
  days: ['cash_collections', 'ink-kunlar'],
  leftBehind: ['cash_collections', 'ink-qolgan'],
  all: ['cash_collections'],
} as const

const HISTORY_PAGE = 1000

/** Whether the user sees every branch, and whether he hands money over at all. */
export function useHandOverRights(): { isDirector: boolean; mayHandOver: boolean } {
  const { user, profile } = useAuth()
  const { data: roles } = useQuery({
    queryKey: ['ink-roles', user?.id],
    queryFn: async () => {
      const [direktor, menejer] = await Promise.all([hasRole(user?.id, 'direktor'), hasRole(user?.id, 'menejer')])
      return { direktor, menejer }
    },
    enabled: Boolean(user),
  })
  const seesAll = isDirector(profile?.role) || roles?.direktor === true
  return { isDirector: seesAll, mayHandOver: seesAll || profile?.role === 'menejer' || roles?.menejer === true }
}

/** No answer gives no right; the profile's own role still counts. */
async function hasRole(userId: string | undefined, role: string): Promise<boolean> {
  const { data } = await backendClient.rpc('has_role', { _user_id: userId ?? null, _role: role })
  return data === true
}

export const collectionDaysQuery = (branchId: string, type: CollectionPaymentType, month: YearMonth) => {
  const { from, to } = monthRange(month)
  return queryOptions({
    queryKey: [...COLLECTION_KEYS.days, branchId, type, from],
    queryFn: async (): Promise<CollectionDay[]> => {
      const asked = { _branch_id: branchId, _payment_type: type, _from: from, _to: to }
      return (await backendClient.rpc('inkassatsiya_kunlar', asked).throwOnError()).data ?? []
    },
    enabled: branchId !== '',
  })
}

export const leftBehindQuery = queryOptions({
  queryKey: COLLECTION_KEYS.leftBehind,
  queryFn: async (): Promise<LeftBehindGroup[]> => (await backendClient.rpc('inkassatsiya_qolgan').throwOnError()).data ?? [],
})

/** The hand-overs that were made in a period, whatever days they cover; of every branch without an id. */
export const historyQuery = (branchId: string | undefined, startDate: DayKey, endDate: DayKey) =>
  queryOptions({
    queryKey: [...COLLECTION_KEYS.all, 'ink-history', branchId ?? 'all', startDate, endDate],
    queryFn: ({ signal }): Promise<HistoryEntry[]> => {
      const { from, to } = dayBounds(startDate, endDate)
      return fetchAllPages(
        (first, last) => {
          const columns =
            'id, collection_no, branch_id, payment_type, amount, period_start, period_end, submitter_name, submitter_position, note, is_legacy_close, created_at'
          let rows = backendClient.from('cash_collections').select(columns).eq('is_deleted', false)
          if (branchId) rows = rows.eq('branch_id', branchId)
          // An old period that is closed writes many rows in one moment: without the id, pages would overlap.
          return rows.gte('created_at', from).lte('created_at', to).order('created_at', { ascending: false }).order('id').range(first, last)
        },
        { pageSize: HISTORY_PAGE, signal },
      )
    },
  })
