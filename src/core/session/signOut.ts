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
const steps = new Set<Step>()
let mayLose = async (_unsentRecords: number) => false

/** Runs the step at every sign-out, while the session still stands. */
export function onSignOut(step: Step): () => void {
  steps.add(step)
  return () => void steps.delete(step)
}

/** The question that is put before records are lost that never reached the backend. Without it they are not lost: nobody signs out. */
export function askBeforeLosingRecords(ask: (unsentRecords: number) => Promise<boolean>): void {
  mayLose = ask
}

// The attendance queue outlives a sign-out, so the record that only says "send it" is no loss.
async function countUnsent(): Promise<number> {
  const records = await listOutboxRecords().catch(() => [])
  return records.filter((record) => record.operation_type !== 'CREATE_ATTENDANCE').length
}

async function countUnsendable(): Promise<number> {
  if ((await countUnsent()) === 0) return 0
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

/** Ends the session and clears what the user left on this device, whatever the backend answers. */
export async function signOut(forgetUser: () => void): Promise<SignOutResult> {
  const unsent = await countUnsendable()
  if (unsent > 0 && !(await mayLose(unsent))) return { signedOut: false }

  const failure = await tellBackend()
  // First of all: should the application be closed right now, the next start must not open this account.
  deleteStoredSession()
  await clearOfflineData()
  await clearQueryCache()
  forgetUser()
  return { signedOut: true, failure }
}
