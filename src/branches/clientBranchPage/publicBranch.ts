/*
 * Reads what a customer sees of a branch by its public code, and sends back what the customer
 * writes. The three reads share the key start 'public-branch' plus the code, so invalidating that
 * start reaches them together. A form begins with emptyFeedback and is judged by checkFeedback;
 * sendPublicFeedback then turns its texts into one backend call. Sending does not repeat the
 * check, so the check has to come first.
 */
import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { validateUzPhone } from '#/core/ui/form/validators'
import type { SubmissionKind } from '../customers/customerRelations'

type Functions = Database['public']['Functions']
export type PublicBranch = Functions['get_branch_public_info']['Returns'][number]
export type PublicEmployee = Functions['list_branch_public_employees']['Returns'][number]

/** Null for a code that the backend does not know any more; whoever could not ask has no answer. */
export const publicBranchQuery = (_public_id: string) =>
  queryOptions({
    queryKey: ['public-branch', _public_id],
    queryFn: async (): Promise<PublicBranch | null> => {
      const { data } = await withTimeout(backendClient.rpc('get_branch_public_info', { _public_id }).throwOnError())
      // An empty list has no first row. The undefined this gives must become null, because
      // TanStack Query treats undefined from a query function as a failure.
      return data[0] ?? null
    },
  })

export const publicEmployeesQuery = (_public_id: string) =>
  queryOptions({
    queryKey: ['public-branch', _public_id, 'employees'],
    queryFn: async () => (await withTimeout(backendClient.rpc('list_branch_public_employees', { _public_id }).throwOnError())).data,
  })

export const publicPharmacyQuery = (_public_id: string) =>
  queryOptions({
    queryKey: ['public-branch', _public_id, 'pharmacy'],
    queryFn: async () => (await withTimeout(backendClient.rpc('get_public_pharmacy_name', { _public_id }).throwOnError())).data ?? '',
  })

/**
 * The empty employeeId and the rating 0 stand for "not chosen" and are sent as null.
 */
export const emptyFeedback = { employeeId: '', message: '', rating: 0, name: '', phone: '', medicine: '', quantity: '' }
export type PublicFeedback = typeof emptyFeedback

/** A field that was only touched holds the country code. */
const hasPhone = (phone: string) => phone.replace(/\D/g, '').length > 3

/** The first mistake, or the empty text. */
export function checkFeedback(kind: SubmissionKind, { message, name, phone, medicine, quantity }: PublicFeedback): string {
  const isValidPhone = validateUzPhone(phone).status === 'valid'
  if (kind === 'medicine_request') {
    // A text of spaces counts as missing, and here the phone is required.
    const isComplete = [name, medicine, quantity].every((text) => text.trim()) && isValidPhone
    return isComplete ? '' : 'Barcha maydonlarni to‘g‘ri to‘ldiring'
  }
  if (message.trim().length < 3) return 'Iltimos, fikringizni yozing'
  // The phone is optional here: "+998" has three digits and passes as not given, "+998 9" has four
  // and must be valid.
  return hasPhone(phone) && !isValidPhone ? 'Telefon raqam formati noto‘g‘ri' : ''
}

export async function sendPublicFeedback(
  publicId: string,
  kind: SubmissionKind,
  feedback: PublicFeedback,
): Promise<{ ok: true } | { ok: false; error: string }> {
  // Blank texts and the rating 0 become null, so the backend can tell "not given" from a value.
  const request = {
    _public_id: publicId,
    _kind: kind,
    _message: feedback.message.trim() || null,
    _target_employee_id: feedback.employeeId || null,
    _rating: feedback.rating || null,
    _customer_name: feedback.name.trim() || null,
    _customer_phone: hasPhone(feedback.phone) ? feedback.phone : null,
    _photo_url: null,
    _medicine_name: feedback.medicine.trim() || null,
    _quantity: feedback.quantity.trim() || null,
  }
  try {
    await withTimeout(backendClient.rpc('submit_customer_feedback', request).throwOnError())
    return { ok: true }
  } catch (error) {
    // A failed call comes back as a value with a text for the user, so the caller needs no catch
    // of its own.
    return { ok: false, error: toFriendlyError(error, 'Yuborilmadi. Keyinroq urinib ko‘ring') }
  }
}
