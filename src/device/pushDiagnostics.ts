/*
 * Gathers what the native plugin and the registration record say about pushes into one report, and
 * turns that into entries or plain text. A report is either a lone error or a set of named parts,
 * and errorOf decides which, so the collector and the formatter both ask it first. A separate path
 * repeats the registration and listens to the push status until there is a final answer. If none
 * comes in time, it asks the backend and sums up the record instead.
 */
import { messageOf } from '#/core/backend/requests'
import { getDeviceInfo } from '#/core/lifecycle/deviceInfo'
import { isAndroidApp, isNativeShell } from './platform'
import { PushDiagnostics } from './push/pushPlugin'
import { isStored, onPushStatus, type PushStatusMessage, registration, within } from './push/pushState'
import { findRegisteredToken, getLastPushAction, getPushDiagnosticsState, setupPushNotifications } from './pushNotifications'

/** What was looked at, in its order; each entry says whether it is `ok`. Only an `error` when nothing could be. */
export type PushDiagnosticsReport = Record<string, unknown>

/**
 * Keys match the parts of the report. A part without a label here is still shown, under its own
 * key.
 */
export const PUSH_DIAG_STAGE_LABELS: Readonly<Record<string, string>> = {
  playServices: '1) Google Play xizmatlari',
  firebase: '2) Firebase',
  token: '3) FCM token (getToken)',
  installations: '4) Firebase Installations',
  network: '5) Tarmoq (firebaseinstallations.googleapis.com)',
  device: '6) Qurilma',
  registration: '7) Ro‘yxatdan o‘tish (JS)',
}

export async function runPushDiagnostics(): Promise<PushDiagnosticsReport> {
  if (!isNativeShell()) return { error: 'Faqat Android ilovada ishlaydi' }
  try {
    // A native call that never answers would leave the caller waiting for good; after 40 seconds
    // it becomes an ordinary error.
    return await within(PushDiagnostics.run(), 40_000, 'Diagnostika 40 soniyada tugamadi')
  } catch (error) {
    const message = messageOf(error)
    // Capacitor rejects a call to a plugin the installed application lacks with "not implemented".
    // That case gets advice to update, other failures keep their own text.
    return { error: /not implemented/i.test(message) ? 'Bu APK’da diagnostika moduli yo‘q — yangi APK o‘rnating' : message }
  }
}

const yesNo = (is: boolean) => (is ? 'ha' : 'yo‘q')

function describeRegistration(): Record<string, unknown> {
  const state = getPushDiagnosticsState()
  const action = getLastPushAction()
  // A finished stage reads like "2) Kanal yaratish: OK (35 ms)"; one without a measured time has
  // no brackets.
  const stages = state.stages.map(({ n, name, status, ms }) => `${n}) ${name}: ${status}${ms === undefined ? '' : ` (${ms} ms)`}`)
  return {
    ok: isStored(state.rpcResult),
    registrationEvent: yesNo(state.registrationEvent),
    fallbackUsed: yesNo(state.fallbackUsed),
    tokenPrefix: state.tokenPrefix || '—',
    rpcResult: state.rpcResult || 'hali chaqirilmagan',
    actionEvent: yesNo(state.actionEvent),
    launchLinkFallback: yesNo(state.launchLinkFallback),
    reachedStage: `${state.reachedStage}/6`,
    hung: state.hung.length > 0 ? `OSILDI: ${state.hung.join(', ')}` : 'yo‘q',
    stages: stages.join(' | ') || '—',
    independentFallback: yesNo(state.independentFallback),
    lastAction: action
      ? `${action.at} · ${action.source} · ochildi: ${action.opened || '—'} · data: ${JSON.stringify(action.data)}`
      : 'hali bosilmagan',
  }
}

/** What the phone says about its push services, and how far the application came with its registration. */
export async function collectPushDiagnostics(): Promise<PushDiagnosticsReport> {
  const report = await runPushDiagnostics()
  // An error is passed on alone, since the formatter would print nothing beside it. Otherwise the
  // registration goes last, after the parts from the plugin.
  return errorOf(report) ? report : { ...report, registration: describeRegistration() }
}

/**
 * Only text counts as an error. An error field of another type leaves the report to be listed part
 * by part.
 */
export const errorOf = ({ error }: PushDiagnosticsReport): string => (typeof error === 'string' ? error : '')

type DiagnosticsEntry = { key: string; label: string; ok: boolean; details: { name: string; value: string }[] }

/**
 * Nested values become JSON so that they do not print as "[object Object]"; null takes that way
 * too and prints as "null".
 */
const textOf = (value: unknown) => (typeof value === 'object' ? JSON.stringify(value) : String(value))

export function listDiagnostics(report: PushDiagnosticsReport): DiagnosticsEntry[] {
  return Object.entries(report).map(([key, entry]) => {
    // A part that is null or undefined still gets an entry: not ok, without details.
    const { ok, ...details } = (entry ?? {}) as Record<string, unknown>
    // Without the check for an own property, a key such as "toString" would find an inherited
    // function instead of a label.
    const label = (Object.hasOwn(PUSH_DIAG_STAGE_LABELS, key) && PUSH_DIAG_STAGE_LABELS[key]) || key
    // Only a real true counts; a missing ok, or a text such as "true", is shown as a problem.
    return { key, label, ok: ok === true, details: Object.entries(details).map(([name, value]) => ({ name, value: textOf(value) })) }
  })
}

/** For whoever helps from afar. */
export function formatPushDiagnosticsReport(report: PushDiagnosticsReport): string {
  const head = ['Volmira — Push diagnostika hisoboti', `Vaqt: ${new Date().toISOString()}`]
  const error = errorOf(report)
  if (error) return [...head, `Xato: ${error}`].join('\n')
  // The empty string gives a blank line before each part.
  const entries = listDiagnostics(report).flatMap(({ label, ok, details }) => [
    '',
    `${label}: ${ok ? 'OK' : 'MUAMMO'}`,
    ...details.map(({ name, value }) => `  ${name}: ${value}`),
  ])
  return [...head, ...entries].join('\n')
}

/**
 * The text in describeSilence names these 25 seconds too, so both must change together.
 */
const ANSWER_LIMIT_MS = 25_000

/** Registers the phone once more and answers what came of it. */
export function checkPushRegistration(): Promise<PushStatusMessage> {
  if (!isAndroidApp()) return Promise.resolve({ ok: false, message: 'Bu brauzer. Push faqat o‘rnatilgan Android ilovada ishlaydi.' })
  return new Promise((resolve) => {
    // Both ways to an end pass through here: whichever comes first stops the other, and the
    // listener does not outlive the answer.
    const finish = (answer: PushStatusMessage) => {
      stopListening()
      clearTimeout(timer)
      resolve(answer)
    }
    const stopListening = onPushStatus((status) => {
      // That the phone has a token is not the end of it.
      if (!status.ok || isStored(status.message)) finish(status)
    })
    // This ends the waiting, not the set-up, which may still run on and change the status later.
    const timer = setTimeout(() => void describeSilence().then(finish), ANSWER_LIMIT_MS)
    // Started last, so that the listener is in place before the first status can be set.
    void setupPushNotifications()
  })
}

/**
 * Silence is not yet a failure: the backend may already hold this phone's token as active, which
 * counts as success. Otherwise the answer collects what the record knows, to show how far the
 * attempt came.
 */
async function describeSilence(): Promise<PushStatusMessage> {
  // A failed lookup is treated like a token that was not found.
  const token = await findRegisteredToken().catch(() => null)
  if (token) return { ok: true, message: `Qurilma bazada ro‘yxatda ✓ (token ${token.slice(0, 10)}…)` }
  const { registrationEvent, fallbackUsed, rpcResult } = registration()
  const { appVersion, appBuild } = await getDeviceInfo()
  const version = appVersion === 'unknown' ? '?' : `${appVersion} (${appBuild})`
  // An rpcResult that is still empty is dropped, so no stray comma remains.
  const found = [`registration: ${yesNo(registrationEvent)}`, `zaxira: ${yesNo(fallbackUsed)}`, rpcResult].filter(Boolean).join(', ')
  const advice = 'Bu versiya Firebase sozlamasisiz yig‘ilgan bo‘lishi mumkin — GitHub’dagi eng yangi APK’ni o‘rnating.'
  return { ok: false, message: `Google’dan 25 soniyada javob kelmadi (${found}). Ilova versiyasi: ${version}. ${advice}` }
}
