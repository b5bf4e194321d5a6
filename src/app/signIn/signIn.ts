import { FunctionsFetchError, FunctionsHttpError } from '@supabase/supabase-js'
import { backendClient, endSession } from '#/core/backend/client'
import { readEdgeFunctionError } from '#/core/backend/errors'
import { TimeoutError, withTimeout } from '#/core/backend/requests'
import { forgetSignedOutUser, readStoredSessionUser } from '#/core/backend/storedSession'
import { getClientDeviceId } from '#/core/lifecycle/clientDevice'
import { normalizeLogin, normalizePharmacyCode } from '#/core/session/logins'
import { type CachedPharmacy, saveCachedPharmacy } from '#/core/session/pharmacy'
import { dismissToasts } from '#/core/ui/toast'
import { rememberLogin } from './rememberedLogin'

/** Which of the three is wrong, nobody is told. */
export const WRONG_SIGN_IN = "Dorixona ID, login yoki parol noto'g'ri"
const UNREACHABLE = 'Server bilan ulanishda muammo'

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
    return error instanceof TimeoutError ? 'Server javob bermayapti. Internetni tekshiring.' : UNREACHABLE
  }
}

let newestAttempt = 0

/** The user tries to get in: what earlier attempts still bring does not count any more. */
export function beginSignIn() {
  const number = ++newestAttempt
  // A stored session that could not be read leads to the sign-in too, and may be replaced.
  const before = readStoredSessionUser()?.id
  return {
    isNewest: () => number === newestAttempt,
    isSomebodyElseIn: () => ![undefined, before].includes(readStoredSessionUser()?.id),
  }
}

/**
 * Starts the session that a server function answered with. Answers the text to show, or an empty one; null when the session comes
 * too late: it must not take the place of whoever has signed in since.
 */
export async function applySessionTokens({ access_token, refresh_token }: SessionTokens, attempt = beginSignIn()): Promise<string | null> {
  if (!access_token || !refresh_token) return 'Kirishda xatolik'
  if (!attempt.isNewest() || attempt.isSomebodyElseIn()) return null
  forgetSignedOutUser()
  dismissToasts() // before the session: with it come the messages that its user has not read yet
  const { data, error } = await backendClient.auth.setSession({ access_token, refresh_token })
  if (error || !data.session) return "Sessiyani o'rnatishda xatolik"
  if (!attempt.isNewest()) {
    // The client asked the backend first, and the user has tried again meanwhile.
    await endSession(data.session.access_token)
    return null
  }
  return ''
}

export type Credentials = { code: string; login: string; password: string; remember: boolean }

/** Answers the text to show, or an empty one when the user is signed in. Throws when the backend cannot be reached. */
export async function signInWithPharmacyCode({ password, remember, ...typed }: Credentials): Promise<string> {
  const attempt = beginSignIn()
  const code = normalizePharmacyCode(typed.code)
  const login = normalizeLogin(typed.login)
  const body = { code, login, password, device_id: getClientDeviceId() }
  const { data, error } = await backendClient.functions.invoke<SignInReply>('volmira-login', { body })
  if (error instanceof FunctionsFetchError) throw error
  // Where nobody looked at the password, nobody may call it wrong.
  const isRefusal = error instanceof FunctionsHttpError && error.context.status < 500 && error.context.status !== 429
  if (error) return readEdgeFunctionError(error, isRefusal ? WRONG_SIGN_IN : UNREACHABLE)
  if (data?.error) return String(data.error)
  const refusal = await applySessionTokens(data ?? {}, attempt)
  if (refusal !== '') return refusal ?? ''
  if (data?.pharmacy) saveCachedPharmacy(data.pharmacy)
  rememberLogin(remember, code, login)
  return ''
}
