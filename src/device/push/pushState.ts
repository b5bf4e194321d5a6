import { messageOf } from '#/core/backend/requests'
import { createListeners } from '#/core/listeners'
import { withinUnaskedTime } from '#/device/askUser'

export type PushSetupStage = {
  n: number
  name: string
  /** Unknown while it runs. */
  ms?: number
  status: string
}

/** How far this phone's registration has come, for the diagnostics. */
export type PushRegistrationState = {
  registrationEvent: boolean
  fallbackUsed: boolean
  tokenPrefix: string
  rpcResult: string
  actionEvent: boolean
  launchLinkFallback: boolean
  independentFallback: boolean
  reachedStage: number
  hung: string[]
  stages: PushSetupStage[]
}

/** A message with "✓" says that the backend knows the phone. */
export type PushStatusMessage = { ok: boolean; message: string }

export const STORED = 'Bazaga yozildi ✓'
export const isStored = (text: string): boolean => text.includes('✓')

const emptyState = (): PushRegistrationState => ({
  registrationEvent: false,
  fallbackUsed: false,
  tokenPrefix: '',
  rpcResult: '',
  actionEvent: false,
  launchLinkFallback: false,
  independentFallback: false,
  reachedStage: 0,
  hung: [],
  stages: [],
})

let state = emptyState()
let lastStatus: PushStatusMessage | null = null
const listeners = createListeners<PushStatusMessage>('push')

/** Of the signed-in user. Who writes to it later than he began holds on to the one of his beginning. */
export const registration = (): PushRegistrationState => state

/** The next user must not find what was true for the one before him. */
export function forgetRegistration(): void {
  state = emptyState()
  lastStatus = null
}

export const getPushDiagnosticsState = (): PushRegistrationState => ({ ...state })
export const getPushStatus = (): PushStatusMessage | null => lastStatus
export const onPushStatus = listeners.subscribe

export function setPushStatus(status: PushStatusMessage): void {
  lastStatus = status
  listeners.notify(status)
}

/** Rejects with this message when the limit passes first. It stands still while the phone asks its user something. */
export const within = <T>(work: PromiseLike<T>, ms: number, message: string): Promise<T> =>
  withinUnaskedTime(work, ms, () => new Error(message))

const HUNG = 'OSILDI'

/** Runs one step of the set-up and notes how it went. A phone's services can hang, so each has its time. Never fails. */
export async function runDiagStage<T>(n: number, name: string, step: () => Promise<T>, limitMs = 5000): Promise<T | undefined> {
  const own = state
  const startedAt = Date.now()
  const note = (status: string, ms?: number) => {
    own.stages = [...own.stages.filter((stage) => stage.n !== n), { n, name, ms, status }].sort((a, b) => a.n - b.n)
  }
  note('…')
  try {
    const result = await within(step(), limitMs, HUNG)
    note('OK', Date.now() - startedAt)
    own.reachedStage = Math.max(own.reachedStage, n)
    return result
  } catch (error) {
    const isHung = messageOf(error) === HUNG
    if (isHung) own.hung.push(name)
    note(isHung ? HUNG : `Xato: ${messageOf(error)}`, Date.now() - startedAt)
    return undefined
  }
}
