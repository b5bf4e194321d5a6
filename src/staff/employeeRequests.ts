import { queryOptions } from '@tanstack/react-query'
import { Banknote, CalendarX, CircleHelp, FileText, type LucideIcon, MessageSquare, Plane } from 'lucide-react'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { fetchAllPages } from '#/core/backend/requests'
import { type DayKey, daysBetween, formatDateDmy } from '#/core/days'
import { toAmount } from '#/core/money'
import type { NamesById } from '#/core/query/referenceData'
import { isRole, ROLE_LABELS } from '#/core/session/roles'
import type { Tone } from '#/core/ui/Badge'

export type EmployeeRequest = Omit<Database['public']['Tables']['requests']['Row'], 'pharmacy_id' | 'client_event_id'>

/** `code` is what a new request carries, `title` stands where its author gives none. */
export const REQUEST_TYPES = {
  money: { label: "Pul so'rovi", code: 'pul', title: "Pul so'rovi", icon: Banknote },
  vacation: { label: "Ta'til", code: 'tatil', title: "Ta'til so'rovi", icon: Plane },
  leave: { label: 'Dam olish kuni', code: 'dam_olish', title: 'Dam olish kuni', icon: CalendarX },
  document: { label: "Hujjat so'rovi", code: 'hujjat', title: "So'rov", icon: FileText },
  other: { label: 'Boshqa', code: 'boshqa', title: "So'rov", icon: MessageSquare },
} as const satisfies Record<string, { label: string; code: string; title: string; icon: LucideIcon }>

export type RequestType = keyof typeof REQUEST_TYPES

const isKnownType = (type: string): type is RequestType => Object.hasOwn(REQUEST_TYPES, type)

export const requestTypeMeta = (type: string): { label: string; icon: LucideIcon } =>
  isKnownType(type) ? REQUEST_TYPES[type] : { label: type, icon: CircleHelp }

const PENDING = { label: 'Kutilmoqda', tone: 'neutral' } as const
const STATUS_META: Record<string, { label: string; tone: Tone }> = {
  approved: { label: 'Tasdiqlandi', tone: 'primary' },
  rejected: { label: 'Rad etildi', tone: 'destructive' },
}
export const requestStatusMeta = (status: string) => STATUS_META[status] ?? PENDING

export const reviewerRoleLabel = (role: string | null): string => (isRole(role) ? ROLE_LABELS[role] : 'Foydalanuvchi')

/** The sum that an approval lends; 0 for a request that asks for no money. */
export const requestedMoney = ({ request_type, amount }: Pick<EmployeeRequest, 'request_type' | 'amount'>): number =>
  request_type === 'money' ? Math.max(0, toAmount(amount)) : 0

/** "01.12.2026 – 03.12.2026 (3 kun)" */
export const describeDays = (from: DayKey, to: DayKey): string =>
  `${formatDateDmy(from)} – ${formatDateDmy(to)} (${daysBetween(from, to) + 1} kun)`

export const REQUEST_COLUMNS =
  'id, user_id, branch_id, request_type, title, note, amount, start_date, end_date, status, decided_by, decided_at, reviewed_by_name, reviewed_by_role, rejection_reason, created_at'

/** All that the user may see, the newest first. */
export const employeeRequestsQuery = queryOptions({
  queryKey: ['requests'],
  queryFn: (): Promise<EmployeeRequest[]> =>
    fetchAllPages((from, to) =>
      backendClient.from('requests').select(REQUEST_COLUMNS).order('created_at', { ascending: false }).order('id').range(from, to),
    ),
})

/** By account, as they are now: somebody may have begun to work here a moment ago. */
export async function fetchRequesterNames(requests: readonly Pick<EmployeeRequest, 'user_id'>[]): Promise<NamesById> {
  const ids = [...new Set(requests.map(({ user_id }) => user_id))]
  if (ids.length === 0) return new Map()
  const { data } = await backendClient.from('profiles').select('user_id, ism').in('user_id', ids).throwOnError()
  return new Map(data.map(({ user_id, ism }) => [user_id ?? '', ism]))
}
