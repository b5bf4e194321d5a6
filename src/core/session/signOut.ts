import { backendClient } from '#/core/backend/client'
import { logFailure, withTimeout } from '#/core/backend/requests'
import {
  deleteFormDrafts,
  deleteStoredSession,
  markSignedOut,
  readSignedOutUser,
  readStoredSessionUser,
} from '#/core/backend/storedSession'
import { clearOfflineData } from '#/core/offline/clearOfflineData'
import { listWaitingRecords } from '#/core/offline/outbox'
import { runOutboxSync } from '#/core/offline/syncEngine'
import { sendAllNow, untilSyncEnds } from '#/core/offline/syncTriggers'
import { clearQueryCache } from '#/core/query/persistence'
import { dismissToasts } from '#/core/ui/toast'
import type { SignOutResult } from './useAuth'

const SEND_LIMIT_MS = 10_000
const STEP_LIMIT_MS = 4000

type Step = () => Promise<unknown>
/** Gets the number of records that stay unsent as soon as it is known, and answers whether the user still signs out. */
export type LossQuestion = (unsentRecords: Promise<number>) => Promise<boolean>

const steps = new Set<Step>()
let mayLose: LossQuestion = async (left) => (await left) === 0

/** Runs the step at every sign-out, while the session still stands. */
export function onSignOut(step: Step): () => void {
  steps.add(step)
  return () => void steps.delete(step)
}

/** Registers the question that is put before records are lost which never reached the backend. */
export function askBeforeLosingRecords(ask: LossQuestion): void {
  mayLose = ask
}

/** What the signed-in user would lose. The attendance queue outlives a sign-out, so the record that only says "send it" is no loss. */
export async function countUnsent(): Promise<number> {
  const records = await listWaitingRecords().catch(() => [])
  return records.filter((record) => record.operation_type !== 'CREATE_ATTENDANCE').length
}

async function sendWhatWaits(): Promise<number> {
  await withTimeout(sendAllNow(), SEND_LIMIT_MS, 'sendAllNow').catch((error) => logFailure('signOut', error))
  return countUnsent()
}

/** Another account has signed in, and its records may have waited here for it. */
export async function sendRecordsOfAccount(): Promise<void> {
  await untilSyncEnds()
  await runOutboxSync()
}

/**
 * Ends this session at the backend; the account's other phones stay signed in. The client's own sign-out would also, with a late
 * answer, end the session of whoever has signed in here by then.
 */
async function endBackendSession() {
  const { data, error } = await backendClient.auth.getSession()
  const answer = data.session && (await backendClient.auth.admin.signOut(data.session.access_token, 'local'))
  const failure = error ?? answer?.error
  if (failure) throw failure
}

/** Answers the first failure. The user waits some seconds at most, however many steps there are. */
async function tellBackend(): Promise<unknown> {
  const failures: unknown[] = []
  const run = (step: Step) => withTimeout(step(), STEP_LIMIT_MS, 'signOut').catch((error) => failures.push(error))
  await Promise.all([...steps].map(run))
  await run(endBackendSession)
  return failures[0]
}

type Leaving = {
  /** Closes the screens: what would be entered from now on would be lost. */
  close: () => void
  forget: () => void
}

/** Nothing that the user has read or only begun to enter stays on this device. */
async function clearDataOf(userId: string): Promise<void> {
  await clearQueryCache()
  deleteFormDrafts(userId)
}

/**
 * For the start: the application may have been closed while somebody signed out. His records are left alone: a page that was still
 * open may have kept one since, about which nobody has asked him.
 */
export async function finishSignOut(): Promise<void> {
  const userId = readSignedOutUser()
  if (userId && !readStoredSessionUser()) await clearDataOf(userId)
}

/** Ends the session and clears what the user left on this device, whatever the backend answers. */
export async function signOut(session: Leaving): Promise<SignOutResult> {
  if ((await countUnsent()) > 0 && !(await mayLose(sendWhatWaits()))) return { signedOut: false }

  const userId = readStoredSessionUser()?.id ?? ''
  // First of all: should the application be closed from now on, the next start must not open this account.
  if (userId) markSignedOut(userId)
  session.close()
  dismissToasts() // they tell of this user's money
  // At once: what another page keeps from now on waits for its author.
  const clearing = clearOfflineData(userId).catch((error) => logFailure('signOut', error))
  const failure = await tellBackend()
  deleteStoredSession()
  await clearing
  await clearDataOf(userId)
  session.forget()
  // Without a stored session the client asks nobody: it only tells the other open pages, which must not go on without a user.
  void backendClient.auth.signOut({ scope: 'local' })
  return { signedOut: true, failure }
}
