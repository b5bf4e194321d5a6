import { backendClient } from '#/core/backend/client'
import { isTaken } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'

export const LOGIN_MIN_LENGTH = 3
export const LOGIN_MAX_LENGTH = 24
const LOGIN_PATTERN = /^[a-z0-9_]{3,24}$/

/** People type their login as an address, with capitals or with blanks: all of it means the same login. */
export function normalizeLogin(text: string): string {
  return (text.trim().toLowerCase().split('@')[0] ?? '').replace(/\s+/g, '')
}

/** The six digits that a pharmacy received when it registered. */
export const normalizePharmacyCode = (text: string): string => text.replace(/\D/g, '').slice(0, 6)

export const formatPharmacyCode = (code: string): string => (code.length > 3 ? `${code.slice(0, 3)} ${code.slice(3)}` : code)

/** The text to show, or an empty one for a login that may be used. */
export function validateLogin(text: string): string {
  const login = normalizeLogin(text)
  if (!login) return 'Loginni kiriting'
  if (login.length < LOGIN_MIN_LENGTH) return "Login kamida 3 belgidan iborat bo'lishi kerak"
  if (login.length > LOGIN_MAX_LENGTH) return 'Login 24 belgidan oshmasligi kerak'
  return LOGIN_PATTERN.test(login) ? '' : 'Faqat kichik harflar, raqamlar va _ belgisi ruxsat etiladi'
}

/** Null when the backend gave no answer: the unique key of the table has the last word anyway. */
export async function isUsernameAvailable(login: string): Promise<boolean | null> {
  const question = backendClient.rpc('is_username_available', { _username: normalizeLogin(login) })
  const { data, error } = await withTimeout(question).catch((error) => ({ data: null, error }))
  return error ? null : Boolean(data)
}

/** Gives an account another login. It may have it already: an answer that got lost leaves the old one on the screen. */
export async function changeUsername(userId: string, text: string): Promise<{ ok: true } | { ok: false; error: string }> {
  const login = normalizeLogin(text)
  const invalid = validateLogin(login)
  if (invalid) return { ok: false, error: invalid }
  const change = backendClient.from('profiles').update({ username: login }).eq('user_id', userId).select('id')
  const { data, error } = await withTimeout(change).catch((error) => ({ data: null, error }))
  if (isTaken(error)) return { ok: false, error: 'Bu login allaqachon band' }
  // A change that the row rules refuse is no error to the backend: it just finds no row.
  return error || !data?.length ? { ok: false, error: 'Loginni saqlashda xatolik' } : { ok: true }
}
