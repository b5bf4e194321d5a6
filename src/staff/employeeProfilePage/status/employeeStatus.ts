import { Archive, CircleCheck, type LucideIcon, Snowflake, Trash2 } from 'lucide-react'
import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import type { DayKey } from '#/core/days'
import type { Tone } from '#/core/ui/Badge'

type StatusMeta = { label: string; tone: Tone; icon: LucideIcon }
const ACTIVE: StatusMeta = { label: 'Faol', tone: 'success', icon: CircleCheck }
const STATUS_META: Record<string, StatusMeta> = {
  frozen: { label: 'Muzlatilgan', tone: 'primary', icon: Snowflake },
  archived: { label: 'Arxivlangan', tone: 'neutral', icon: Archive },
  deleted: { label: "O'chirilgan", tone: 'destructive', icon: Trash2 },
}
export const employeeStatusMeta = (status: string): StatusMeta => STATUS_META[status] ?? ACTIVE

type StatusChange = {
  userId: string
  status: 'active' | 'frozen' | 'archived'
  reason: string
  /** Since when somebody from the archive is back at work. */
  dayBack?: DayKey | undefined
}

export async function changeEmployeeStatus({ userId, status, reason, dayBack }: StatusChange) {
  try {
    const change = { _target_user_id: userId, _new_status: status, _reason: reason, _back_on: dayBack }
    await withTimeout(backendClient.rpc('set_employee_status', change).throwOnError())
    return { ok: true } as const
  } catch (error) {
    return { ok: false, error: toFriendlyError(error, 'Amaliyot bajarilmadi') } as const
  }
}
