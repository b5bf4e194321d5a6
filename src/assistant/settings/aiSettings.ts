import { CircleAlert, CircleCheck, CircleDashed, CircleX, type LucideIcon } from 'lucide-react'
import { callFunction } from '#/core/backend/callFunction'
import type { Tone } from '#/core/ui/Badge'

export type AiStatus = {
  /** How the key did at its last test. */
  status: string
  /** "none" without a key, "app" for one that was entered here, any other word for one that is set up on the server. */
  source: string
  last4: string | null
  status_message: string | null
  checked_at: string | null
  spent_usd: number
  budget: { monthly_usd: number; model: string }
  /** After a test. */
  test?: { status: string; message?: string | null }
}

export type AiAction =
  | { action: 'status' | 'test' | 'remove_key' }
  | { action: 'set_key'; key: string }
  | { action: 'set_budget'; monthly_usd: number; model: string }

/** Every action answers the whole record. A failure is thrown with a text for the user. */
export async function callAiSettings(request: AiAction): Promise<AiStatus> {
  const answer = await callFunction<AiStatus>('ai-settings', request, "Server bilan bog'lanib bo'lmadi")
  if (!answer.ok) throw new Error(answer.error)
  return answer.data
}

const KEY_STATUSES = {
  ok: { label: 'Ulangan', tone: 'success', icon: CircleCheck },
  invalid: { label: "Kalit noto'g'ri", tone: 'destructive', icon: CircleX },
  no_balance: { label: 'OpenAI hisobida pul tugagan', tone: 'warning', icon: CircleAlert },
  error: { label: "Tekshirib bo'lmadi", tone: 'warning', icon: CircleAlert },
  unknown: { label: 'Tekshirilmagan', tone: 'neutral', icon: CircleDashed },
  none: { label: 'Ulanmagan', tone: 'neutral', icon: CircleDashed },
} as const satisfies Record<string, { label: string; tone: Tone; icon: LucideIcon }>

export const AI_KEY_STATUS_MAP: Readonly<Record<string, { label: string; tone: Tone; icon: LucideIcon }>> = KEY_STATUSES

export const keyStatus = (status: string) =>
  (Object.hasOwn(KEY_STATUSES, status) ? AI_KEY_STATUS_MAP[status] : undefined) ?? KEY_STATUSES.unknown

export const AI_MODEL_OPTIONS = [
  { value: 'gpt-4o-mini', title: 'Tejamkor', hint: "Arzon, oddiy va o'rta savollar uchun yetarli" },
  { value: 'gpt-4.1-mini', title: 'Kuchliroq', hint: 'Murakkab savollarni yaxshiroq tushunadi, ~3 baravar qimmat' },
] as const

export const SHORTEST_KEY = 20

/** "31/12, 09:05" */
export function formatAiDateTime(time?: string | null): string {
  if (!time) return '—'
  const moment = new Date(time)
  const part = (value: number) => String(value).padStart(2, '0')
  return `${part(moment.getDate())}/${part(moment.getMonth() + 1)}, ${part(moment.getHours())}:${part(moment.getMinutes())}`
}

/** The limit as it was typed; nothing when it is none that the service takes. */
export function parseLimit(text: string): number | undefined {
  const limit = Number(text.trim().replace(',', '.') || Number.NaN)
  return limit >= 1 && limit <= 100 ? limit : undefined
}
