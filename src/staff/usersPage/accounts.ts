import { callFunction } from '#/core/backend/callFunction'
import { backendClient } from '#/core/backend/client'
import { correctBy } from '#/core/backend/correctRow'
import { NO_CONNECTION, toFriendlyError } from '#/core/backend/errors'
import { type Outcome, outcomeOf } from '#/core/backend/outcome'
import { withTimeout } from '#/core/backend/requests'
import type { StaffMember } from '../staffDirectory'
import { toAccountChange, toNewAccount, type UserFormValues } from './accountForm'

/** `wasFree`: the login belonged to nobody when the form asked for it. */
export async function createUser({ form, wasFree }: { form: UserFormValues; wasFree: boolean }): Promise<Outcome> {
  const account = toNewAccount(form)
  const result = await callFunction('create-user', account)
  if (result.ok || (wasFree && (await isStored(account)))) return { ok: true }
  return { ok: false, error: result.error || 'Foydalanuvchi yaratishda xatolik' }
}

/** The answer may have got lost on the way, after the account was made. */
async function isStored({ username, ism }: { username: string; ism: string }): Promise<boolean> {
  const { data } = await backendClient.from('profiles').select('ism').eq('username', username)
  return data?.[0]?.ism === ism
}

type AccountChange = {
  /** As he was when the form opened. */
  member: StaffMember
  form: UserFormValues
}

export const updateUser = ({ member, form }: AccountChange): Promise<Outcome> =>
  outcomeOf(correctBy(backendClient.rpc('admin_update_user', toAccountChange(member, form)).throwOnError()))

type HistoryCounts = Record<string, unknown>

/** How many records of each kind the account has. */
export async function checkUserHistory(userId: string): Promise<{ ok: true; counts: HistoryCounts } | { ok: false; error: string }> {
  try {
    const { data } = await withTimeout(backendClient.rpc('user_history_counts', { _user_id: userId }).throwOnError())
    return { ok: true, counts: data as HistoryCounts }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error) }
  }
}

/** "sales: 3, salary payments: 2"; the empty text when nothing would lose its author. */
export const describeHistory = (counts: HistoryCounts): string =>
  Object.entries(counts)
    .filter(([, count]) => Number(count) > 0)
    .map(([name, count]) => `${name.replace('_', ' ')}: ${count}`)
    .join(', ')

/** Removes account and profile. When the answer got lost, the profile is gone all the same. */
export async function deleteUserPermanently(userId: string): Promise<{ ok: boolean }> {
  const result = await callFunction('delete-user', { user_id: userId })
  if (result.ok) return result
  const { data } = await backendClient.from('profiles').select('id').eq('user_id', userId)
  return { ok: data?.length === 0 }
}

type CredentialChange =
  | { user_id: string; new_password: string; sign_out_all: true }
  | { user_id: string; sign_out_all: true }
  | { user_id: string; status: 'approved' | 'blocked' | 'disabled' }

export async function updateUserCredentials(change: CredentialChange): Promise<Outcome> {
  // Asked for, a session that is about to run out is renewed first.
  const { data, error } = await backendClient.auth.getSession()
  if (!data.session) return { ok: false, error: error ? NO_CONNECTION : 'Sessiya tugagan. Qaytadan kiring.' }
  const result = await callFunction('update-user-credentials', change)
  return result.ok ? { ok: true } : result
}

const newestFirst = (one: { at: string }, other: { at: string }) => Date.parse(other.at) - Date.parse(one.at)
const MOST_ENTRIES = 15

/** What was changed at an account, and the failed attempts to sign in to it, the newest first. */
export async function loadSecurityHistory(userId: string, email: string | null) {
  const [changes, attempts] = await Promise.all([
    backendClient
      .from('security_audit_log')
      .select('id, action, old_value, new_value, ip_address, user_agent, created_at')
      .eq('target_user_id', userId)
      .order('created_at', { ascending: false })
      .limit(10)
      .throwOnError(),
    backendClient
      .from('login_attempts')
      .select('identifier, ip_address, attempt_count, last_attempt_at, blocked_until')
      .order('last_attempt_at', { ascending: false })
      .limit(20)
      .throwOnError(),
  ])
  const own = attempts.data.filter(({ identifier }) => identifier.toLowerCase() === email?.toLowerCase())
  return [
    ...changes.data.map((change) => ({ ...change, kind: 'change' as const, at: change.created_at })),
    ...own.map((attempt) => ({ ...attempt, kind: 'attempt' as const, id: attempt.identifier, at: attempt.last_attempt_at })),
  ]
    .sort(newestFirst)
    .slice(0, MOST_ENTRIES)
}

export type SecurityHistoryEntry = Awaited<ReturnType<typeof loadSecurityHistory>>[number]
