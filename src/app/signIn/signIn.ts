import { FunctionsFetchError } from '@supabase/supabase-js'
import { backendClient } from '#/core/backend/client'
import { readEdgeFunctionError } from '#/core/backend/errors'
import { TimeoutError, withTimeout } from '#/core/backend/requests'
import { normalizeLogin, normalizePharmacyCode } from '#/core/session/logins'
import { type CachedPharmacy, saveCachedPharmacy } from '#/core/session/pharmacy'

export type SessionTokens = { access_token?: string; refresh_token?: string }
type SignInReply = SessionTokens & { error?: unknown; pharmacy?: CachedPharmacy }

/**
 * Waits for a text to show, and gives the user one of its own when the backend stays silent. The work is not cancelled:
 * a late answer still takes effect.
 */
export async function withinLimit(work: Promise<string>, ms: number, label: string): Promise<string> {
  try {
    return await withTimeout(work, ms, label)
  } catch (error) {
    return error instanceof TimeoutError ? 'Server javob bermayapti. Internetni tekshiring.' : 'Server bilan ulanishda muammo'
  }
}

/** Starts the session that a server function answered with. Answers the text to show, or an empty one. */
export async function applySessionTokens({ access_token, refresh_token }: SessionTokens): Promise<string> {
  if (!access_token || !refresh_token) return 'Kirishda xatolik'
  const { error } = await backendClient.auth.setSession({ access_token, refresh_token })
  return error ? "Sessiyani o'rnatishda xatolik" : ''
}

/** Answers the text to show, or an empty one when the user is signed in. Throws when the backend cannot be reached. */
export async function signInWithPharmacyCode(code: string, login: string, password: string): Promise<string> {
  const body = { code: normalizePharmacyCode(code), login: normalizeLogin(login), password }
  const { data, error } = await backendClient.functions.invoke<SignInReply>('volmira-login', { body })
  // Nobody looked at the password, so nobody may call it wrong.
  if (error instanceof FunctionsFetchError) throw error
  if (error) return readEdgeFunctionError(error, "Dorixona ID, login yoki parol noto'g'ri")
  if (data?.error) return String(data.error)
  const refusal = await applySessionTokens(data ?? {})
  if (!refusal && data?.pharmacy) saveCachedPharmacy(data.pharmacy)
  return refusal
}
