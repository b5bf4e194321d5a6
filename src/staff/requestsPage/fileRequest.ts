import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { TimeoutError, withTimeout } from '#/core/backend/requests'
import type { DayKey } from '#/core/days'
import { REQUEST_TYPES, type RequestType } from '../employeeRequests'

export type NewRequest = {
  userId: string
  type: RequestType
  title: string
  note: string
  /** Digits; the empty text for none. */
  amount: string
  from: DayKey
  to: DayKey
}

const LIMIT_MS = 5000
const TAKEN_KEY_CODE = '23505'

/** The same id stores the request once, however often it is sent. */
export async function fileRequest({ userId, type, title, note, amount, from, to }: NewRequest, id: string) {
  const request = {
    id,
    user_id: userId,
    turi: REQUEST_TYPES[type].code,
    sarlavha: title.trim() || REQUEST_TYPES[type].title,
    izoh: note.trim() || null,
    sana_boshlanish: from,
    sana_tugash: to,
    status: 'pending',
    ...(type === 'money' && amount !== '' && { miqdor: Number(amount) }),
  }
  try {
    const { error } = await withTimeout(backendClient.from('sorovlar').insert(request).select('id').single(), LIMIT_MS)
    if (error && error.code !== TAKEN_KEY_CODE) throw error
    return { ok: true } as const
  } catch (error) {
    console.error('[RequestsPage] submit error:', error)
    const text = error instanceof TimeoutError ? 'Server javob bermayapti' : toFriendlyError(error, "So'rov yuborilmadi")
    return { ok: false, error: text } as const
  }
}
