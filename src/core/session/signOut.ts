import { backendClient } from '#/core/backend/client'
import { logFailure, withTimeout } from '#/core/backend/requests'
import { deleteStoredSession, markSignedOut, readStoredSessionUser } from '#/core/backend/storedSession'
import { countHalfDone, settleHalfDone } from '#/core/halfDone'
import { countWaitingSessions } from '#/core/offline/attendanceQueue'
import { clearOfflineData } from '#/core/offline/clearOfflineData'
import { listWaitingRecords } from '#/core/offline/outbox'
import { runOutboxSync } from '#/core/offline/syncEngine'
import { sendAllNow, untilSyncEnds } from '#/core/offline/syncTriggers'
import { dismissToasts } from '#/core/ui/toast'
import { clearDataOf } from './finishSignOut'
import { isNothing, mayLose, type Unfinished } from './lossQuestion'
import type { SignOutResult } from './useAuth'

const SEND_LIMIT_MS = 10_000
const STEP_LIMIT_MS = 4000

type Step = () => Promise<unknown>
const steps = new Set<Step>()

/** Runs the step at every sign-out, while the session still stands. */
export function onSignOut(step: Step): () => void {
  steps.add(step)
  return () => void steps.delete(step)
}

/** The attendance queue outlives a sign-out, so the record that only says "send it" is no loss. */
export async function countUnfinished(): Promise<Unfinished> {
  const records = await listWaitingRecords().catch(() => [])
  return {
    unsent: records.filter((record) => record.operation_type !== 'CREATE_ATTENDANCE').length,
    attendance: await countWaitingSessions(),
    halfDone: countHalfDone(),
  }
}

async function finishWhatWaits(): Promise<Unfinished> {
  const work = Promise.all([sendAllNow(), settleHalfDone()])
  await withTimeout(work, SEND_LIMIT_MS, 'finishWhatWaits').catch((error) => logFailure('signOut', error))
  return countUnfinished()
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

/** Ends the session and clears what the user left on this device, whatever the backend answers. */
export async function signOut(session: Leaving): Promise<SignOutResult> {
  if (!isNothing(await countUnfinished()) && !(await mayLose(finishWhatWaits()))) return { signedOut: false }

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
