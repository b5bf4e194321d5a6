import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { isTaken, NO_CONNECTION } from '#/core/backend/errors'
import { fetchAllPages, withTimeout } from '#/core/backend/requests'
import { compareWith, type Earlier } from '#/core/backend/storeOnce'
import { type DayKey, formatDateDmy } from '#/core/days'
import { isPassingFault } from '#/core/offline/classifySyncError'
import { ROLE_LABELS } from '#/core/session/roles'
import type { Tone } from '#/core/ui/Badge'

const fetchLeaveRequests = () =>
  fetchAllPages((from, to) =>
    backendClient
      .from('leave_requests')
      .select('*, profiles!user_id(ism), decider:profiles!decided_by(ism, role)')
      .order('created_at', { ascending: false })
      .order('id')
      .range(from, to),
  )
export type LeaveRequest = Awaited<ReturnType<typeof fetchLeaveRequests>>[number]

/** All that the user may see, the newest first. */
export const leaveRequestsQuery = queryOptions({ queryKey: ['leave-requests'], queryFn: fetchLeaveRequests })

const PENDING = { label: 'Kutilmoqda', tone: 'warning' } as const
const STATUS_LABELS: Record<string, { label: string; tone: Tone }> = {
  tasdiqlangan: { label: 'Tasdiqlangan', tone: 'success' },
  bekor: { label: 'Rad etilgan', tone: 'destructive' },
  auto_rejected: { label: 'Avtomatik rad ⏰', tone: 'neutral' },
}
export const leaveStatus = (status: string) => STATUS_LABELS[status] ?? PENDING

export function describeDecider({ decided_by, decider, status }: Pick<LeaveRequest, 'decided_by' | 'decider' | 'status'>): string {
  if (decided_by) return decider ? `${ROLE_LABELS[decider.role]} · ${decider.ism}` : 'Direktor'
  return status === 'auto_rejected' ? 'Avtomatik' : '—'
}

type NewLeave = { userId: string; from: DayKey; to: DayKey; reason: string }

/** With `earlier`, an attempt had arrived before: `days` are those that stand. */
type Asked = { ok: true; days: string; earlier?: Earlier } | { ok: false; error: string }

/** The same id stores the request once, however often it is sent. */
export async function askForLeave({ userId, from, to, reason }: NewLeave, id: string): Promise<Asked> {
  const typed = { boshlanish_sana: from, tugash_sana: to, sabab: reason || null }
  let stored = typed
  let earlier: Earlier | undefined
  try {
    const { error } = await withTimeout(backendClient.from('leave_requests').insert({ id, user_id: userId, ...typed }))
    if (error && !isTaken(error)) throw error
    if (error) {
      const found = backendClient.from('leave_requests').select('boshlanish_sana, tugash_sana, sabab').eq('id', id)
      stored = (await withTimeout(found.single().throwOnError())).data
      earlier = compareWith(typed, stored)
    }
  } catch (error) {
    return { ok: false, error: isPassingFault(error) ? NO_CONNECTION : "So'rov yuborishda xatolik" }
  }
  return { ok: true, days: `${formatDateDmy(stored.boshlanish_sana)} - ${formatDateDmy(stored.tugash_sana)}`, earlier }
}
