import { backendClient } from '#/core/backend/client'
import { isTaken, toFriendlyError } from '#/core/backend/errors'
import { TimeoutError, withTimeout } from '#/core/backend/requests'
import { compareWith, type Earlier } from '#/core/backend/storeOnce'
import type { DayKey } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { REQUEST_TYPES, type RequestType } from '../employeeRequests'

type NewRequest = {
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

/** With `earlier`, an attempt had arrived before: `title` says what stands. */
type Filed = { ok: true; title: string; earlier?: Earlier } | { ok: false; error: string }

/** The same id stores the request once, however often it is sent. */
export async function fileRequest({ userId, type, title, note, amount, from, to }: NewRequest, id: string): Promise<Filed> {
  const typed = {
    turi: REQUEST_TYPES[type].code,
    sarlavha: title.trim() || REQUEST_TYPES[type].title,
    izoh: note.trim() || null,
    sana_boshlanish: from,
    sana_tugash: to,
    miqdor: type === 'money' && amount !== '' ? Number(amount) : undefined,
  }
  const request = { id, user_id: userId, status: 'pending', ...typed }
  try {
    const { error } = await withTimeout(backendClient.from('sorovlar').insert(request).select('id').single(), LIMIT_MS)
    if (!error) return { ok: true, title: typed.sarlavha }
    if (!isTaken(error)) throw error
    const found = backendClient.from('sorovlar').select('turi, sarlavha, izoh, sana_boshlanish, sana_tugash, miqdor').eq('id', id)
    const { data: stored } = await withTimeout(found.single().throwOnError(), LIMIT_MS)
    const title = stored.miqdor ? `${stored.sarlavha}, ${fmtSom(stored.miqdor)}` : stored.sarlavha
    return { ok: true, title, earlier: compareWith(typed, stored) }
  } catch (error) {
    console.error('[RequestsPage] submit error:', error)
    const text = error instanceof TimeoutError ? 'Server javob bermayapti' : toFriendlyError(error, "So'rov yuborilmadi")
    return { ok: false, error: text }
  }
}
