/*
 * Holds what the pages about customers' messages share: the row types, the statuses of each kind,
 * the badge text and two writes. A label is found in two steps, first the list for the kind, then
 * the status in it. The writes differ on failure: marking as read passes over an error in silence,
 * while changing a status throws.
 */
import { buildSettings } from '#/core/backend/buildSettings'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { NOT_ALLOWED } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { formatDateTime } from '#/core/days'

export type CustomerSubmission = Database['public']['Tables']['customer_submissions']['Row']
export type SubmissionKind = CustomerSubmission['kind']
export type SubmissionStatus = CustomerSubmission['status']

type StatusList = readonly { value: SubmissionStatus; label: string }[]

export const COMPLAINT_STATUSES: StatusList = [
  { value: 'new', label: 'Yangi' },
  { value: 'in_progress', label: "Ko'rib chiqilmoqda" },
  { value: 'resolved', label: 'Hal qilindi' },
]

export const FEEDBACK_STATUSES: StatusList = [
  { value: 'new', label: 'Yangi' },
  { value: 'seen', label: "Ko'rilgan" },
]

export const MEDICINE_REQUEST_STATUSES: StatusList = [
  { value: 'new', label: '🆕 Yangi' },
  { value: 'contacted', label: "📞 Bog'lanildi" },
  { value: 'preparing', label: '⏳ Tayyorlanmoqda' },
  { value: 'done', label: '✅ Bajarildi' },
  { value: 'cancelled', label: '❌ Bekor qilindi' },
]

/**
 * A kind that is not named here, such as 'question', gets the complaint list.
 */
export function submissionStatuses(kind: string): StatusList {
  if (kind === 'medicine_request') return MEDICINE_REQUEST_STATUSES
  return kind === 'feedback' ? FEEDBACK_STATUSES : COMPLAINT_STATUSES
}

export const submissionStatusLabel = (kind: string, status: string): string =>
  submissionStatuses(kind).find(({ value }) => value === status)?.label ?? status

/** Nothing to show is the empty text. */
export function badgeCountText(count: number): string {
  if (count <= 0) return ''
  return count >= 1000 ? '999+' : String(count)
}

export const formatSubmissionTime = (timestamp: string): string => formatDateTime(timestamp)

/** The first opening counts. One that could not be stored leaves the message unread for the next time. */
export async function markSubmissionRead(id: string): Promise<void> {
  const read = { is_read: true, read_at: new Date().toISOString() }
  // The filter on is_read lets a second opening match no row, so read_at keeps its first time.
  // Without throwOnError the client returns a backend error in the result, which is dropped here.
  await backendClient.from('customer_submissions').update(read).eq('id', id).eq('is_read', false)
}

export async function updateSubmissionStatus(id: string, status: SubmissionStatus): Promise<void> {
  // The select makes the backend return the changed rows; without it there would be nothing to
  // count below.
  const change = backendClient.from('customer_submissions').update({ status }).eq('id', id).select('id')
  const { data } = await withTimeout(change.throwOnError())
  // An update that matches no row is not an error for the backend, so the empty list is the sign
  // that nothing changed.
  if (data.length === 0) throw new Error(NOT_ALLOWED)
}

/** What the QR code of a branch carries: its public page. */
export const publicBranchLink = (publicId: string): string => `${buildSettings.publicUrl}/client/branch/${publicId}`
