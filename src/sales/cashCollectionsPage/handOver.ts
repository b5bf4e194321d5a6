import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import type { DayKey } from '#/core/days'
import type { CollectionPaymentType } from './collectionRules'

/** Closing years of open days takes the backend its time. */
const CLOSE_LIMIT_MS = 60_000

export type HandOver = { branchId: string; type: CollectionPaymentType; days: readonly DayKey[]; signature: string; note: string }

/** As the backend has booked it: the receipt prints this before anything that the phone knows. */
export type HandOverResult = {
  collection_no?: string
  period_start?: DayKey
  period_end?: DayKey
  amount?: number
  submitter_name?: string
  submitter_position?: string
  created_at?: string
  note?: string | null
  signature?: string
  kunlar?: { sana: DayKey; summa: number }[]
}

/** Hands over all that is left of these days. The backend refuses what has been handed over, so a second try books nothing twice. */
export async function handOverDays({ branchId, type, days, signature, note }: HandOver) {
  const request = {
    _branch_id: branchId,
    _payment_type: type,
    _kunlar: days.toSorted(),
    _signature: signature,
    _izoh: note.trim() || null,
  }
  try {
    const { data } = await withTimeout(backendClient.rpc('inkassatsiya_topshir', request).throwOnError())
    return { ok: true, booked: (data ?? {}) as HandOverResult } as const
  } catch (error) {
    return { ok: false, error: toFriendlyError(error, 'Topshirilmadi') } as const
  }
}

/** Null stands for every branch, and for every kind of money. */
export type OldPeriod = { until: DayKey; branchId: string | null; type: CollectionPaymentType | null; note: string }

export type LegacyCloseGroup = {
  branch_id: string
  branch_nom?: string | null
  payment_type: string
  kunlar: number
  summa: number
  raqam?: string | null
  collection_no?: string | null
}

export async function closeOldPeriod({ until, branchId, type, note }: OldPeriod) {
  const request = { _gacha: until, _branch_id: branchId, _payment_type: type, _izoh: note.trim() || null }
  try {
    const closing = backendClient.rpc('inkassatsiya_eski_yopish', request).abortSignal(AbortSignal.timeout(CLOSE_LIMIT_MS))
    const { data } = await closing.throwOnError()
    return { ok: true, closed: readClosedGroups(data) } as const
  } catch (error) {
    return { ok: false, error: toFriendlyError(error, 'Yopilmadi') } as const
  }
}

/** Some backends answer the list itself, others a record that holds it. */
function readClosedGroups(answer: unknown): LegacyCloseGroup[] {
  const list = answer && typeof answer === 'object' && 'natija' in answer ? answer.natija : answer
  return Array.isArray(list) ? list : []
}
