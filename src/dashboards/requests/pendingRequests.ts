import { queryOptions } from '@tanstack/react-query'
import { Banknote, CalendarX, CircleHelp, FileText, type LucideIcon, Plane } from 'lucide-react'
import { backendClient } from '#/core/backend/client'
import { dayAndMonth, daysBetween, formatDateTime } from '#/core/days'
import { fetchTills } from '#/sales/useCashLedger'
import { type EmployeeRequest, fetchRequesterNames, REQUEST_COLUMNS, requestedMoney } from '#/staff/employeeRequests'

/** The name is missing as long as it could not be read, and so is what lies in the till that would pay. */
export type PendingRequest = EmployeeRequest & { requesterName?: string; till?: number }

const MOST_SHOWN = 10

/** The newest requests that wait for somebody else than their author. A branch narrows them to its own. */
export const pendingRequestsQuery = (userId: string, branchId: string | null) =>
  queryOptions({
    queryKey: ['requests', 'pending', userId, branchId],
    queryFn: async (): Promise<PendingRequest[]> => {
      const waiting = backendClient.from('requests').select(REQUEST_COLUMNS).eq('status', 'pending').neq('user_id', userId)
      const own = branchId ? waiting.eq('branch_id', branchId) : waiting
      const { data } = await own.order('created_at', { ascending: false }).order('id').limit(MOST_SHOWN).throwOnError()
      const paying = data.filter((request) => requestedMoney(request) > 0).map((request) => request.branch_id)
      const [names, tills] = await Promise.all([
        fetchRequesterNames(data).catch(() => new Map<string, string>()),
        fetchTills([...new Set(paying)].filter((id) => id !== null)).catch(() => new Map<string, number>()),
      ])
      return data.map((request) => ({
        ...request,
        requesterName: names.get(request.user_id),
        till: tills.get(request.branch_id ?? ''),
      }))
    },
    meta: { isKept: true },
  })

const OTHER = { label: 'Boshqa', icon: CircleHelp }
const PENDING_REQUEST_TYPES = new Map<string, { label: string; icon: LucideIcon }>([
  ['money', { label: 'Pul', icon: Banknote }],
  ['vacation', { label: "Ta'til", icon: Plane }],
  ['leave', { label: 'Dam olish', icon: CalendarX }],
  ['document', { label: 'Hujjat', icon: FileText }],
  ['other', OTHER],
])

export const pendingRequestType = (type: string) => PENDING_REQUEST_TYPES.get(type) ?? { ...OTHER, label: type }

/** "01.03 – 03.03 (3 kun)"; the empty text for a request that is about no days. */
export function describeRequestedDays({ start_date, end_date }: Pick<EmployeeRequest, 'start_date' | 'end_date'>): string {
  if (!start_date || !end_date) return ''
  return `${dayAndMonth(start_date)} – ${dayAndMonth(end_date)} (${daysBetween(start_date, end_date) + 1} kun)`
}

/** "31.12 09:05" by the device's clock. */
export function describeMoment(moment: string): string {
  const [day = '', time = ''] = formatDateTime(moment).split(' ')
  return `${day.slice(0, 5)} ${time}`
}
