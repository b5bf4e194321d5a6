import { backendClient } from '#/core/backend/client'
import { logFailure, withTimeout } from '#/core/backend/requests'
import { clearOfflineData } from '#/core/offline/clearOfflineData'
import { listOutboxRecords } from '#/core/offline/outbox'
import { syncNow } from '#/core/offline/syncTriggers'
import { clearQueryCache } from '#/core/query/persistence'
import { deleteStoredSession } from './storedSession'
import type { SignOutResult } from './useAuth'

const SEND_LIMIT_MS = 10_000
const STEP_LIMIT_MS = 5000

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

// The attendance queue outlives a sign-out, so the record that only says "send it" is no loss.
async function countUnsent(): Promise<number> {
  const records = await listOutboxRecords().catch(() => [])
  return records.filter((record) => record.operation_type !== 'CREATE_ATTENDANCE').length
}

async function sendWhatWaits(): Promise<number> {
  await withTimeout(syncNow(), SEND_LIMIT_MS, 'syncNow').catch((error) => logFailure('signOut', error))
  return countUnsent()
}

async function endBackendSession() {
  const { error } = await backendClient.auth.signOut()
  if (error) throw error
}

/** Answers the first failure: one step must not keep the next from running. */
async function tellBackend(): Promise<unknown> {
  let failure: unknown
  for (const step of [...steps, endBackendSession]) {
    await withTimeout(step(), STEP_LIMIT_MS, 'signOut').catch((error) => {
      failure ??= error
    })
  }
  return failure
}

type Leaving = {
  /** Closes the screens: what would be entered from now on would be lost. */
  close: () => void
  forget: () => void
}

/** Ends the session and clears what the user left on this device, whatever the backend answers. */
export async function signOut(session: Leaving): Promise<SignOutResult> {
  if ((await countUnsent()) > 0 && !(await mayLose(sendWhatWaits()))) return { signedOut: false }

  session.close()
  const failure = await tellBackend()
  // First of all: should the application be closed right now, the next start must not open this account.
  deleteStoredSession()
  await clearOfflineData().catch((error) => logFailure('signOut', error))
  await clearQueryCache()
  session.forget()
  return { signedOut: true, failure }
}
